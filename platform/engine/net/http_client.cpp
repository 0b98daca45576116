#include "platform/engine/net/http_client.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/action/workers.h"
#include "platform/engine/net/transfer.h"

namespace vestra {

HttpClient* HttpClient::getInstance()
{
    static auto* instance = new HttpClient;
    return instance;
}

void HttpClient::setTimeouts(double connect, double all)
{
    connectSeconds = connect;
    allSeconds = all;
}

void HttpClient::send(HttpRequest* request)
{
    static Workers* const workers = Workers::create(4);

    Transfer transfer;
    transfer.url = request->url;
    transfer.method = request->type == HttpRequest::Type::POST ? "POST" : "GET";
    transfer.headers = request->headers;
    transfer.body = request->body;
    transfer.connectSeconds = connectSeconds;
    transfer.silentSeconds = transfer.allSeconds = allSeconds;

    // The response goes back by moving: what the callback holds must be released on the engine thread.
    workers->add([this, transfer = std::move(transfer), response = makeRef<HttpResponse>(request)]() mutable {
        std::vector<uint8_t> body;
        transfer.receive = [&](int, std::string_view part, uint64_t) {
            body.insert(body.end(), part.begin(), part.end());
            return true;
        };
        response->status = transfer.run().status;
        if (response->status)
            response->data = Data(std::move(body));
        if (response->request->onAnswer)
            response->request->onAnswer(response->status);
        runOnEngineThread([this, response = std::move(response)] {
            if (response->request->callback)
                response->request->callback(this, response);
        });
    });
}

}
