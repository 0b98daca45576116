/*
 * Sends a JSON body by POST without blocking the caller: asyncPost builds the address and queues a
 * job, which runs postNow and hands its result to the callback.
 */
#include "src/tarvik_sdk/ads/server_bids/async_post.h"

#include "platform/engine/action/workers.h"
#include "platform/engine/net/transfer.h"

namespace ad {

namespace {

PostResult postNow(const std::string& url, const std::string& body)
{
    PostResult result;
    const vestra::Transfer transfer {
        .url = url,
        .method = "POST",
        .headers = { "Accept-Encoding: deflate, gzip", "Content-Type: application/json" },
        .body = body,
        .unpack = true,
        .connectSeconds = 30,
        .silentSeconds = 10,
        .allSeconds = 60,
        .receive = [&](int, std::string_view part, uint64_t) { return result.body += part, true; },
    };
    result.status = transfer.run().status;
    // A transfer that ends with status 0 may already have appended part of a body, so a fresh
    // empty result is returned and the caller does not mistake the fragment for an answer.
    return result.status ? result : PostResult();
}

}

void asyncPost(const std::string& host, const std::string& path, std::string body, std::function<void(PostResult)> callback)
{
    static vestra::Workers* const workers = vestra::Workers::create(2);
    const std::string url = (host.find("://") == std::string::npos ? "http://" : "") + host + path;
    workers->add([url, body = std::move(body), callback = std::move(callback)] { callback(postNow(url, body)); });
}

}
