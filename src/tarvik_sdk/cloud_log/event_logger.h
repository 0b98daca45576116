// Queues the cloud log's events and uploads them in batches: at twenty events, every minute, and at a pause and a resume.
//
// A flush merges the stored events into the queue and uploads all of it. What cannot be sent goes to the storage.
#pragma once

#include "src/tarvik_sdk/cloud_log/event_storage.h"
#include "src/tarvik_sdk/cloud_log/token_handle.h"
#include "src/tarvik_sdk/core/timer.h"

namespace kivlog {

class KivEventLogger {
public:
    explicit KivEventLogger(const TarvikAppConfig& config);

    void trackEvent(const std::string& name, const kivAnalytics::TextProperties& parameters);
    void trackFirebaseEvent(const std::string& name, const kivAnalytics::Properties& parameters);
    void forcedFlush(); // does nothing while a flush is under way
    void onPause();
    void onResume();

private:
    void add(KivLogEvent event);
    void merge(const Events& stored);
    void postFlush();
    bool _checkIsCanSend();
    void upload(bool isPausing = false);
    std::string uploadBody() const;
    void settle(int uploadNumber, const EventNumbers& batch, int status);
    void saveEventsToFile() { storage.persist(std::exchange(queue, {})); }

    std::string projectId, uploadUrl;
    Events queue; // in the order of their numbers
    bool isFlushing = false;
    KivEventStorage storage;
    KivLogTokenHandle token;
    tarvik::Timer flushTimer { "kivGoogleLogSchedulerName" };
    vestra::Lifetime lifetime;
};

}
