#include "platform/engine/net/transfer.h"

#include "platform/base/route.h"
#include "platform/engine/net/transfer_guard.h"
#include "platform/engine/net/url.h"

#include <csignal>
#include <httplib.h>

namespace vestra {

namespace {

constexpr int mostRedirects = 20;

httplib::Headers toHeaders(const std::vector<std::string>& lines)
{
    httplib::Headers headers;
    for (const std::string& line : lines) {
        const size_t colon = line.find(':');
        if (colon != line.npos)
            headers.emplace(line.substr(0, colon), line.substr(std::min(line.find_first_not_of(" \t", colon + 1), line.size())));
    }
    return headers;
}

bool isRedirect(const httplib::Response& response)
{
    constexpr int codes[] = { 301, 302, 303, 307, 308 };
    return std::ranges::count(codes, response.status) && response.has_header("Location");
}

std::chrono::microseconds toTime(double seconds) { return std::chrono::microseconds(static_cast<int64_t>(seconds * 1e6)); }

// `received` counts the bytes of all bodies.
httplib::Result ask(const Transfer& transfer, const Url& url, const std::string& method, TransferGuard& guard, uint64_t& received)
{
    std::signal(SIGPIPE, SIG_IGN); // a server that hangs up must not end the process
    httplib::Client client(url.host);
    client.set_connection_timeout(toTime(transfer.connectSeconds));
    client.set_read_timeout(toTime(transfer.silentSeconds));
    client.set_write_timeout(toTime(transfer.silentSeconds));
    client.set_url_encode(false);
    client.set_decompress(transfer.unpack);
    client.set_socket_options([&](int socket) { guard.watch(socket); });

    httplib::Request request;
    request.method = method;
    request.path = url.target;
    request.headers = toHeaders(transfer.headers);
    if (method == "POST") {
        request.body = transfer.body;
        if (!request.has_header("Content-Type"))
            request.set_header("Content-Type", "application/x-www-form-urlencoded");
    }
    int status = 0; // 0 while the body is of no interest
    request.response_handler = [&](const httplib::Response& response) {
        status = isRedirect(response) ? 0 : response.status;
        return true;
    };
    request.content_receiver = [&](const char* bytes, size_t length, uint64_t, uint64_t expected) {
        received += length;
        return received <= transfer.mostBytes && (!status || transfer.receive(status, { bytes, length }, expected));
    };
    return client.send(request);
}

}

Transfer::Result Transfer::run() const
{
    TransferGuard guard(allSeconds, cancelled);
    uint64_t received = 0;
    std::string verb = method;
    auto address = Url::parse(url);
    for (int i = 0; address && i <= mostRedirects; ++i) {
        const auto server = os::route(address->host);
        if (!server)
            return { 0, static_cast<int>(httplib::Error::Connection), "no route to " + address->host };
        const httplib::Result answer = ask(*this, { *server, address->target }, verb, guard, received);
        const bool isOverLimit = received > mostBytes || guard.isLate();
        if (!answer)
            return { 0, static_cast<int>(answer.error()), httplib::to_string(answer.error()), isOverLimit };
        if (!isRedirect(*answer))
            return { answer->status, 0, answer->reason };
        address = address->follow(answer->get_header_value("Location"));
        if (answer->status <= 303) // as browsers do: only 307 and 308 send the body again
            verb = "GET";
    }
    return { 0, -1, address ? "too many redirects" : "not an address: " + url };
}

}
