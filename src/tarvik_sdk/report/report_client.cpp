/*
 * Sends requests to addresses looked up by act, and repeats those that fail. The four public ways
 * of sending build a Request, send() puts it on the network, and receive() judges the answer: it
 * either passes the request to sendLater() with one resend fewer or calls back. Downloads go their
 * own way, through a map that holds their callbacks by address until the downloader reports the
 * end.
 */
#include "src/tarvik_sdk/report/report_client.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/tools/payload_codec.h"

#include <algorithm>

namespace tarvik {

// The span only refers to the table, so the array has to outlive the client.
ReportClient::ReportClient(std::span<const Endpoint> endpoints) : endpoints(endpoints)
{
    using Task = const vestra::DownloadTask&;
    downloader.onProgress
        = [this](Task task, int64_t, int64_t soFar, int64_t expected) { tellProgress(task.url, soFar, expected); };
    downloader.onSuccess = [this](Task task) { endDownload(task.url, downloadSuccess); };
    downloader.onError = [this](Task task, int, int, const std::string&) { endDownload(task.url, downloadFail); };
}

// The waiting timers hold a bare pointer to this client and must go with it. Requests already on
// the network are held off by the lifetime guard instead.
ReportClient::~ReportClient() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

// --- The table ------------------------------------------------------------------------------------------------------

std::string ReportClient::getUrl(NET_ACT act) const
{
    const Endpoint* endpoint = find(act);
    const std::string host = endpoint ? TarvikAppConfig::getInstance()->getHost(endpoint->host) : "";
    return host.empty() ? "" : host + endpoint->target;
}

bool ReportClient::checkResponeDataStatus(NET_ACT act, const std::string& answer) const
{
    // An act that is not marked StatusTested, or is not in the table, passes with any answer.
    return !answers(act, Endpoint::StatusTested) || isAcceptedAnswer(answer);
}

const Endpoint* ReportClient::find(NET_ACT act) const
{
    const auto found = std::ranges::find(endpoints, act, &Endpoint::act);
    return found == endpoints.end() ? nullptr : &*found;
}

bool ReportClient::answers(NET_ACT act, Endpoint::Answer kind) const
{
    const Endpoint* endpoint = find(act);
    // The kinds are bits: Gzipped and StatusTested together are 3, and each can be tested alone.
    // Plain is 0, so asking for it gives false.
    return endpoint && (endpoint->answer & kind);
}

// --- Requests -------------------------------------------------------------------------------------------------------

void ReportClient::sendHttp(NET_ACT act, const std::string& payload, Callback callback, int resends, int delaySeconds)
{
    send({ act, getCall(act, payload), std::move(callback), resends, delaySeconds });
}

void ReportClient::post(NET_ACT act, const std::string& body, Callback callback, int resends, int delaySeconds)
{
    send({ act, postCall(act, body), std::move(callback), resends, delaySeconds });
}

void ReportClient::sendHttpDyTime(NET_ACT act, const std::string& payload, Callback callback, int resends, int delaySeconds)
{
    sendLater({ act, getCall(act, payload), std::move(callback), resends, delaySeconds });
}

void ReportClient::postDelayTime(NET_ACT act, const std::string& body, Callback callback, int resends, int delaySeconds)
{
    sendLater({ act, postCall(act, body), std::move(callback), resends, delaySeconds });
}

// Without an address the request fails, whatever its payload looks like.
HttpCall ReportClient::getCall(NET_ACT act, const std::string& payload) const
{
    const std::string url = getUrl(act);
    return { .url = url.empty() ? url : url + payload };
}

HttpCall ReportClient::postCall(NET_ACT act, const std::string& body) const
{
    // Without a zero byte find() gives npos and the whole body is kept. The body is set even when
    // it is empty, so the call remains a POST.
    return { .url = getUrl(act), .body = body.substr(0, body.find('\0')) };
}

void ReportClient::send(const Request& request)
{
    // The lambda keeps its own copy of the request, because the answer comes after this function
    // has returned.
    request.call.send(lifetime.guard([this, request](int status, const std::string& body) { receive(request, status, body); }));
}

void ReportClient::sendLater(Request request)
{
    const float delay = static_cast<float>(request.delaySeconds);
    // The timer is bound to this client, so the destructor can cancel it. The counter gives every
    // waiting request a new key, as several may wait at once.
    vestra::Director::getInstance()->getScheduler()->schedule(
        [this, request = std::move(request)](float) { send(request); }, this, 0, 0, delay, false, std::to_string(++delayedSends));
}

void ReportClient::receive(Request request, int status, const std::string& body)
{
    constexpr int httpOk = 200;
    // Unpacking comes first, because the status test reads the JSON inside. A damaged body becomes
    // "", which fails that test where the act has one.
    const std::string answer = answers(request.act, Endpoint::Gzipped) ? unzip(body) : body;
    const bool accepted = status == httpOk && checkResponeDataStatus(request.act, answer);
    // With two resends, a request that keeps failing is sent three times, with 2, 1 and 0 left,
    // and the third failure calls back. A missing address or a refused report counts as a failure
    // just like a lost connection.
    if (!accepted && request.resends > 0) {
        --request.resends;
        sendLater(std::move(request));
    } else if (request.callback) {
        request.callback(accepted ? answer : networkFail);
    }
}

// --- Downloads ------------------------------------------------------------------------------------------------------

bool ReportClient::download(
    const std::string& url, const std::string& storagePath, Callback onEnd, std::function<void(float percent)> onProgress)
{
    // The entry is made before the task, so that the task's events find it. When the address is
    // already in the map, the running download keeps its own callbacks.
    if (!downloads.try_emplace(url, Download { std::move(onEnd), std::move(onProgress) }).second)
        return false;
    downloader.createFileTask(url, storagePath);
    return true;
}

void ReportClient::tellProgress(const std::string& url, int64_t soFar, int64_t expected)
{
    const auto running = downloads.find(url);
    // 256 of 1024 bytes gives 25. Without a positive expected size there is no percentage to tell,
    // and a division by zero is avoided.
    if (running != downloads.end() && running->second.onProgress && expected > 0)
        running->second.onProgress(static_cast<float>(soFar) * 100 / static_cast<float>(expected));
}

// The entry goes first, so that the callback may ask for the same address again.
void ReportClient::endDownload(const std::string& url, const char* outcome)
{
    // extract() takes the entry out of the map but keeps it alive here for the call. An address
    // without an entry gives an empty handle, so a second end of the same download is ignored.
    const auto ended = downloads.extract(url);
    if (ended && ended.mapped().onEnd)
        ended.mapped().onEnd(outcome);
}

}
