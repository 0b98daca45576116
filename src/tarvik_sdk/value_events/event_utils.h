// The value-event engine. It turns the player's ad worth and play history into conversion events for analytics and for
// advertising platforms, as "ad_worth_event.json" describes them. Engine thread only.
//
// The file is read again on each new UTC day, and when a hot update brings it. Without a network nothing is sent.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/tarvik_sdk/core/timer.h"
#include "src/tarvik_sdk/value_events/ad_worth_event.h"
#include "src/tarvik_sdk/value_events/facebook_queue.h"

namespace ad::event {

class AdWorthEventUtils {
public:
    static AdWorthEventUtils* getInstance();

    void sendTotalWorthForEventByGame(); // At the start of the game.
    void sendEventsInTimePoint(AWESendingTime time);
    void _sendEvent(AWESendingTime time); // The same without asking for a network.
    void _reinitializeEvent();

    // --- For conditions and senders. Unknown events answer false --------------------------------------------------
    bool getEventResult(int index) const;
    bool getEventHasBeSent(int index) const;
    FacebookQueue& facebookQueue() { return queue; }
    std::string getAdjustEventTokenWithName(const std::string& name) const { return tarvik::valueOr(_adjustNameTokenMap, name); }

private:
    void _init();
    void _read();
    void _initEvents(const json11::Json& records);
    void _readAdJustConfigFromFile();
    void tick();

    bool isStarted = false;
    ReadSets named;
    std::map<int, std::unique_ptr<AdWorthEvent>> events;
    FacebookQueue queue;
    std::map<std::string, std::string> _adjustNameTokenMap;
    std::optional<int> dayOfLastTick;
    tarvik::Timer ticks { "AdWorthDataUtils_ScheduleCountTimeInGameForEvent" };
    vestra::Connection fileUpdates;
};

inline AdWorthEventUtils& engine() { return *AdWorthEventUtils::getInstance(); }

bool isFirstLoginOfToday(); // Whether the previous run last went to the background on another UTC day.

}
