/*
 * Turns an HttpCall into a request for the engine's HTTP client and reduces the response to a
 * status and a text. The check for an accepted report works on such a text alone.
 */
#include "src/tarvik_sdk/report/http_call.h"

#include "platform/base/json.h"
#include "platform/engine/net/http_client.h"
#include "src/kiv_core/json/json_values.h"

namespace tarvik {

void HttpCall::send(std::function<void(int status, const std::string& body)> done, std::function<void(int status)> onAnswer) const
{
    using vestra::HttpRequest;
    const auto request = vestra::makeRef<HttpRequest>();
    // Having a body is what counts, not its length: an empty one still makes a POST.
    request->type = body ? HttpRequest::Type::POST : HttpRequest::Type::GET;
    request->url = url;
    request->headers = headers;
    request->body = body.value_or("");
    request->onAnswer = std::move(onAnswer);
    request->callback = [done = std::move(done)](vestra::HttpClient*, vestra::HttpResponse* response) {
        if (done)
            done(response->getStatus(), std::string(response->getData().text()));
    };
    vestra::HttpClient::getInstance()->send(request);
}

bool isAcceptedAnswer(const std::string& text) { return kivcore::parseJson(text)["status"].int_value() == 1; }

}
