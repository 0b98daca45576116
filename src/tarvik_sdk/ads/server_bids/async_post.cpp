#include "src/tarvik_sdk/ads/server_bids/async_post.h"

#include "platform/base/route.h"
#include "platform/engine/action/workers.h"

#include <httplib.h>

namespace ad {

namespace {

constexpr int secondsToConnect = 30, secondsToStall = 10;

PostResult postNow(const std::string& url, const std::string& body)
try {
    const auto address = os::Address::parse(os::route(url).value_or(""));
    if (!address || address->scheme != "http")
        return {};
    httplib::Client client(address->host, address->port ? address->port : 80);
    client.set_connection_timeout(secondsToConnect);
    client.set_read_timeout(secondsToStall);
    client.set_write_timeout(secondsToStall);
    const auto response = client.Post(address->rest, { { "Accept-Encoding", "deflate, gzip" } }, body, "application/json");
    return response ? PostResult { response->status, response->body } : PostResult();
} catch (const std::exception&) {
    return {};
}

}

void asyncPost(const std::string& host, const std::string& path, std::string body, std::function<void(PostResult)> callback)
{
    static vestra::Workers* const workers = vestra::Workers::create(2);
    const std::string url = (host.find("://") == std::string::npos ? "http://" : "") + host + path;
    workers->add([url, body = std::move(body), callback = std::move(callback)] { callback(postNow(url, body)); });
}

}
