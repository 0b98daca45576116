/*
 * Collects events in a queue and moves them to the logging service in numbered batches. A tracked
 * event gets its number from the storage and joins the queue; a flush fetches the stored events,
 * uploads the whole queue, and settle() then either drops the batch or gives the queue back to the
 * storage. isFlushing spans all of this, from the read to the answer, so a second flush cannot
 * send the same events meanwhile. The uploads report themselves as events, which feed the same
 * queue.
 */
#include "src/tarvik_sdk/cloud_log/event_logger.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/report/report_basics.h"

#include <algorithm>
#include <fmt/core.h>

namespace kivlog {

namespace {

constexpr size_t flushThreshold = 20;
constexpr float flushSeconds = 60;
constexpr int statusMalformed = 400, statusUnauthorized = 401;

// A batch that the service calls malformed would never be accepted, so it is dropped too.
bool isSettled(int status) { return status == tarvik::statusOk || status == statusMalformed; }

void reportUpload(const std::string& stage, const kivAnalytics::TextProperties& figures)
{
    kivAnalytics::KivGoogleAnalytics::getInstance()->_onKivANACustomEvent("KGL_SendToServer_" + stage, figures);
}

}

KivEventLogger::KivEventLogger(const TarvikAppConfig& config)
    : projectId(config.getLoggingProjectId())
    , uploadUrl(config.getHost("cloud_log") + "/v2/entries:write")
    , storage(vestra::FileUtils::getInstance()->getWritablePath())
    , token(config, [this] { forcedFlush(); })
{
    SDK_ASSERT(!projectId.empty(), "projectId不可以为空! 请检查app.txt");
    // A '#' means that a comment shares the line of the id in app.txt and was read as part of it.
    SDK_ASSERT(projectId.find('#') == std::string::npos, "projectId有误,注释和代码不可以写在同一行");
    flushTimer.every(flushSeconds, [this] { postFlush(); });
}

// --- The queue --------------------------------------------------------------------------------------------------------

void KivEventLogger::trackEvent(const std::string& name, const kivAnalytics::TextProperties& parameters)
{
    add(KivLogEvent::makeEvent(storage.nextEventNumber(), name, parameters));
}

void KivEventLogger::trackFirebaseEvent(const std::string& name, const kivAnalytics::Properties& parameters)
{
    add(KivLogEvent::makeEventFromFirebase(storage.nextEventNumber(), name, parameters));
}

void KivEventLogger::add(KivLogEvent event)
{
    queue.push_back(std::move(event));
    // While a flush is under way the queue may stay above the threshold, and each further event
    // posts again. forcedFlush() then returns at once.
    if (queue.size() >= flushThreshold)
        postFlush();
    token.updateToken();
}

void KivEventLogger::merge(const Events& stored)
{
    // Events may have been tracked during the read, so the order has to be restored: a queue of
    // 41, 42 and stored events 38, 39 give 38, 39, 41, 42.
    queue.insert(queue.end(), stored.begin(), stored.end());
    std::ranges::stable_sort(queue, {}, &KivLogEvent::number);
}

// --- Flushes ----------------------------------------------------------------------------------------------------------

void KivEventLogger::postFlush()
{
    vestra::runOnEngineThread(lifetime.guard([this] { forcedFlush(); }));
}

void KivEventLogger::forcedFlush()
{
    if (isFlushing)
        return;
    // When only the token is missing, this check also asks for one. Its arrival calls
    // forcedFlush() again, which reads back what is stored here.
    if (!_checkIsCanSend())
        return saveEventsToFile();
    isFlushing = true;
    storage.readFromFile({}, lifetime.guard([this](const Events& stored) {
        merge(stored);
        upload();
    }));
}

// The application may be ended at any moment from now on, so the queue is stored at once, whether it can be sent or not.
void KivEventLogger::onPause()
{
    storage.onPausePersistAndRead(queue);
    // The queue is in the storage by now, so clearing it loses nothing. If a batch is on its way,
    // its success removes the events there by number, and its refusal leaves them for a later
    // flush.
    if (isFlushing || !_checkIsCanSend())
        return queue.clear();
    upload(true);
}

void KivEventLogger::onResume()
{
    token.updateToken();
    forcedFlush();
}

bool KivEventLogger::_checkIsCanSend()
{
    return !projectId.empty() && TarvikPlatform::isNetworkAvailable() && !token.getToken().empty();
}

// --- Uploads ----------------------------------------------------------------------------------------------------------

void KivEventLogger::upload(bool isPausing)
{
    // forcedFlush() sets the flag before it knows whether there is anything to send, so an empty
    // queue must clear it here. The upload at a pause comes without it and sets it here.
    isFlushing = !queue.empty();
    if (!isFlushing)
        return;
    const int number = storage.nextUploadNumber();
    // This report is an event too. It joins the queue, and is counted in its own "size".
    reportUpload("Start", { { "size", std::to_string(queue.size() + 1) }, { "idx", std::to_string(number) } });
    if (isPausing)
        storage.onPausePersistAndRead(queue); // with the report
    const tarvik::HttpCall call {
        .url = uploadUrl,
        .body = uploadBody(),
        .headers = { "Authorization: Bearer " + token.getToken(), "Content-Type: application/json" },
    };
    // The player may leave for good before the engine thread hears of the answer. The next start must not send the batch again.
    const EventNumbers batch = numbersOf(queue);
    // The batch was taken after the report had joined the queue, so it matches the body. Events
    // tracked from now on are not in it and stay queued.
    call.send(lifetime.guard([this, number, batch](int status, const std::string&) { settle(number, batch, status); }),
        [forgetBatch = storage.confirmation(batch)](int status) {
            if (isSettled(status))
                forgetBatch();
        });
}

std::string KivEventLogger::uploadBody() const
{
    std::string entries;
    // A damaged event is left out of the body, but its number is in the batch, so it disappears
    // with the others once the batch is settled.
    for (const KivLogEvent& event : queue) {
        if (!event.document.empty())
            entries += (entries.empty() ? "" : ",") + event.toEntry();
    }
    return fmt::format(R"({{"resource":{{"type":"generic_node","labels":{{"project_id":{}}}}},"entries":[{}],"logName":{}}})",
        json11::Json(projectId).dump(), entries, json11::Json("projects/" + projectId + "/logs/events").dump());
}

void KivEventLogger::settle(int uploadNumber, const EventNumbers& batch, int status)
{
    if (isSettled(status)) {
        std::erase_if(queue, [&](const KivLogEvent& event) { return batch.contains(event.number); });
        // Confirms the batch in the storage and fetches what was stored while it was on its way,
        // for example at a pause. Those events wait in the queue for the next flush.
        storage.readFromFile(batch, lifetime.guard([this](const Events& stored) { merge(stored); }));
    } else {
        if (status == statusUnauthorized)
            token.updateToken();
        saveEventsToFile();
    }
    // Reported only after the queue has been dealt with, so this new event is neither erased nor
    // stored with the batch but waits for the next flush.
    reportUpload(status == tarvik::statusOk ? "Succeed" : "Failed",
        { { "idx", std::to_string(uploadNumber) }, { "code", std::to_string(status) },
            { "size", std::to_string(batch.size()) } });
    // Cleared last: a flush that the steps above might set off returns early instead of starting
    // in the middle of them.
    isFlushing = false;
}

}
