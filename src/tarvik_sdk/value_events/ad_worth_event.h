// One value event: when it is considered, under which conditions it is sent, and where to.
#pragma once

#include "src/tarvik_sdk/value_events/conditions/condition.h"
#include "src/tarvik_sdk/value_events/send_platform.h"

namespace ad::event {

enum class AWESendingTime { update, dayFirstLogin, gameStart, interShow, interShouldShow, adShow };

class AdWorthEvent {
public:
    static std::unique_ptr<AdWorthEvent> create(const Parameters& record, int index); // Null when its "init" does not hold.

    bool isSendAtThisTime(AWESendingTime time) const { return _sendingTimes.contains(time); }
    bool checkEventSend(bool ignoreInterval) const; // Some conditions change stored values when they are asked.
    void sendMsgToPlatform();

    int index() const { return _index; }
    int sendCount() const { return _sendCount; }
    int lastSendTimeStamp() const; // 0 for one that lies ahead, which was made while the phone's date was wrong.
    bool isEventHasBeenSent() const { return _sendCount > 0; }

private:
    AdWorthEvent(const Parameters& record, int index);

    void _setSendingTime(const Parameters& settings);
    void _checkEventChange();
    std::string getLastSendTimeStampKey() const { return "sdk_awe_lastsendtime_" + std::to_string(_index); }

    int _index;
    std::string _eventName; // Also the key of the send count.
    int _sendCount;
    int _lastSendTimeStamp;
    int _minContinuousSendingInterval;

    AWECondition _conditions;
    std::optional<AWESendPlatform> _sendPlatform;
    std::set<AWESendingTime> _sendingTimes;

    // The settings in `_changed` replace those above once the trigger holds. It is tested at creation and after each send.
    AWECondition _changeTrigger;
    Parameters _changed;

    mutable bool isBeingChecked = false; // Conditions may ask for other events, and so lead back here.
};

}
