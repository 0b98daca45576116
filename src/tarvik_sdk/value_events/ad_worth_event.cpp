/*
 * Builds value events from their JSON records, answers whether one may be sent now, and books each
 * send. The caller first asks checkEventSend() and then calls sendMsgToPlatform(), which does not
 * test the conditions again. The time of the last send, and the count of an event that has a name,
 * are stored, so both outlast the run. At creation and after each send the trigger may put the
 * "changed" settings in place of the record's.
 */
#include "src/tarvik_sdk/value_events/ad_worth_event.h"

#include "platform/base/clock.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad::event {

namespace {

const std::map<std::string, AWESendingTime> sendingTimeNames {
    { "update", AWESendingTime::update },
    { "dayFirstLogin", AWESendingTime::dayFirstLogin },
    { "gameStart", AWESendingTime::gameStart },
    { "interShow", AWESendingTime::interShow },
    { "interShouldShow", AWESendingTime::interShouldShow },
    { "adShow", AWESendingTime::adShow },
};

}

// The initializers rely on the order of the members: the send count is read under _eventName, and
// the key of the last send is made from _index.
AdWorthEvent::AdWorthEvent(const Parameters& record, int index)
    : _index(index)
    , _eventName(record.text("eventName", std::to_string(index), Parameters::Optional))
    , _sendCount(_eventName.empty() ? 0 : userDefaults().getIntegerForKey(_eventName))
    , _lastSendTimeStamp(TarvikPlatform::getIntForKey(getLastSendTimeStampKey(), 0))
    , _minContinuousSendingInterval(record["minContinuousSendingInterval"].int_value())
    , _changed(record.inner("changed"))
{
}

std::unique_ptr<AdWorthEvent> AdWorthEvent::create(const Parameters& record, int index)
{
    std::unique_ptr<AdWorthEvent> event(new AdWorthEvent(record, index));
    // The constructor has already loaded the stored count and time, so "init" can ask about
    // earlier sends.
    if (!allOf(record.inner("init"))(*event))
        return nullptr;
    if (record.has("trigger") && record.has("changed")) {
        event->_changeTrigger = allOf(record.inner("trigger"));
        event->_checkEventChange();
    }

    // Settings that _checkEventChange() has already replaced are kept; the record gives the others.
    if (!event->_conditions && record.has("conditions"))
        event->_conditions = allOf(record.inner("conditions"));
    if (!event->_sendPlatform && record.has("sendPlatform"))
        event->_sendPlatform.emplace(record.inner("sendPlatform"));
    if (event->_sendingTimes.empty())
        event->_setSendingTime(record);
    SDK_ASSERT(event->_conditions != nullptr, "【AWE】没有条件！");
    SDK_ASSERT(event->_sendPlatform.has_value(), "【AWE】没有发送平台！");
    return event;
}

int AdWorthEvent::lastSendTimeStamp() const { return _lastSendTimeStamp > os::clock::wholeSeconds() ? 0 : _lastSendTimeStamp; }

bool AdWorthEvent::checkEventSend(bool ignoreInterval) const
{
    // With an interval of 600, a last send 400 seconds ago refuses and one exactly 600 seconds ago
    // passes.
    const bool isTooEarly = !ignoreInterval && os::clock::wholeSeconds() - lastSendTimeStamp() < _minContinuousSendingInterval;
    if (isTooEarly || !_conditions || isBeingChecked)
        return false;
    // If a condition leads back to this event, the inner question gets false instead of recursing
    // without end.
    isBeingChecked = true;
    const bool holds = _conditions(*this);
    isBeingChecked = false;
    return holds;
}

void AdWorthEvent::sendMsgToPlatform()
{
    if (!_sendPlatform)
        return;
    _sendPlatform->sendMsgToPlatform();
    if (!_eventName.empty())
        userDefaults().setIntegerForKey(_eventName, ++_sendCount);
    // Count and time are updated before the trigger is tested, so the trigger already sees this
    // send.
    _lastSendTimeStamp = static_cast<int>(os::clock::wholeSeconds());
    TarvikPlatform::setIntForKey(getLastSendTimeStampKey(), _lastSendTimeStamp);
    if (!_changed.members().empty())
        _checkEventChange();
}

void AdWorthEvent::_checkEventChange()
{
    if (!_changeTrigger || !_changeTrigger(*this))
        return;
    // A change is made once in the life of the object, since a null trigger returns above.
    _changeTrigger = nullptr;
    if (_changed.has("conditions"))
        _conditions = allOf(_changed.inner("conditions"));
    if (_changed.has("sendPlatform"))
        _sendPlatform.emplace(_changed.inner("sendPlatform"));
    _setSendingTime(_changed);
}

void AdWorthEvent::_setSendingTime(const Parameters& settings)
{
    if (!settings.has("sendingTime")) {
        _sendingTimes.insert(AWESendingTime::update);
        return;
    }
    _sendingTimes.clear();
    // Names that are not in the table are dropped.
    for (const json11::Json& name : settings.list("sendingTime")) {
        if (const auto time = sendingTimeNames.find(name.string_value()); time != sendingTimeNames.end())
            _sendingTimes.insert(time->second);
    }
}

}
