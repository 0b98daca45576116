// Game parameters, switches, states and volumes.
#include "src/audio/kiv_wise.h"

#include "platform/engine/object/log.h"

#include <algorithm>

namespace {

constexpr bool withOwner = true, withoutForce = false; // for `postOwner` and `isForce`

}

// Sets the value on the default object. The empty event name keeps the general form from posting
// anything, despite withOwner.
RWReturn KivWise::setParameter(const std::string& parameter, float value)
{
    return setParameter("", noInstance, parameter, withOwner, withoutForce, value);
}

// The event posted for postOwner is the one that the tables name as the parameter's owner;
// eventName only has to be non-empty for it. The result is that of this post, or a default one if
// nothing was posted.
RWReturn KivWise::setParameter(
    const std::string& eventName, uint32_t playingID, const std::string& parameter, bool postOwner, bool isForce, float value)
{
    RWReturn result;
    if (parameter.empty())
        return result;
    if (postOwner && !eventName.empty())
        result = postEvent(searchParameter(parameter).value_or(Owner()).event, isForce);
    // With a real playing ID the value applies to that one instance, otherwise to the whole
    // default object.
    if (playingID == noInstance)
        sound::setRTPCValue(parameter, value, defaultObject);
    else
        sound::setRTPCValueByPlayingID(parameter, value, playingID);
    return result;
}

// Reaches only instances that sound at the moment; with none, nothing is set and no error is
// logged. The result is that of the last instance.
RWReturn KivWise::setParameterByEvent(const std::string& eventName, const std::string& parameter, float value)
{
    RWReturn result;
    const RWEventInfo* event = findEvent(eventName);
    if (!event) {
        logs.error(vestra::format("Error:事件`%s`不存在", eventName.c_str()));
        return result;
    }
    for (uint32_t playingID : events.getPlayIDsByEvent(event->id)) {
        // Without force, an owner event that already sounds is not started a second time by
        // setting a value.
        if (playingID != noInstance)
            result = setParameter(eventName, playingID, parameter, withOwner, withoutForce, value);
    }
    return result;
}

int KivWise::setSwitch(const std::string& group, const std::string& value, uint64_t gameObject)
{
    sound::setSwitch(group, value, gameObject);
    return 1;
}

int KivWise::setState(const std::string& group, const std::string& value)
{
    sound::setState(group, value);
    return 1;
}

RWReturn KivWise::postEventBySwitch(
    const std::string& eventName, const std::string& group, const std::string& value, bool isForce, EndCallback onEnd)
{
    logs.clear();
    // The switch comes before the post because an event can choose its sound by it at the moment
    // it starts.
    setSwitch(group, value, defaultObject);
    RWReturn result = postEvent(eventName, isForce, std::move(onEnd));
    logs.moveTo(result);
    return result;
}

RWReturn KivWise::postEventByState(
    const std::string& eventName, const std::string& group, const std::string& value, bool isForce, EndCallback onEnd)
{
    logs.clear();
    setState(group, value);
    RWReturn result = postEvent(eventName, isForce, std::move(onEnd));
    logs.moveTo(result);
    return result;
}

// Finds group and event from the switch value alone. True means that the switch was known and set,
// not that the event sounded: the result of the post is dropped, and its messages stay in the log.
bool KivWise::postEventBySwitch(const std::string& value, bool isForce, EndCallback onEnd)
{
    auto owner = value.empty() ? std::nullopt : searchSwitch(value);
    if (!owner)
        return false;
    setSwitch(owner->group, value, defaultObject);
    postEvent(owner->event, isForce, std::move(onEnd));
    return true;
}

// Differs from the switch form in that an unknown state also returns true; only an empty value
// gives false.
bool KivWise::postEventByState(const std::string& value, bool isForce, EndCallback onEnd)
{
    if (value.empty())
        return false;
    const Owner owner = searchState(value).value_or(Owner()); // of an unknown state: the post reports the missing event
    loadedBanks.cacheBank(owner.bank);
    setState(owner.group, value);
    postEvent(owner.event, isForce, std::move(onEnd));
    return true;
}

// 50 becomes 0.5 and -20 becomes 0. There is no upper limit: 150 gives 1.5.
void KivWise::setVolume(int percent) { sound::setGameObjectOutputBusVolume(defaultObject, std::max(percent, 0) / 100.f); }

// Only makes the bank known, without loading it, and stores the percentage in the event's info.
// Instances that already sound are not touched here; the next post by name picks the game object
// for the new volume.
RWReturn KivWise::setEventVolume(const std::string& bankFile, const std::string& eventName, int percent)
{
    RWReturn result;
    result.code = RWReturn::VolumeNotSet;
    if (bankFile.empty() || eventName.empty())
        return result;
    if (!makeBankKnown(bankFile)) {
        logs.moveTo(result);
        return result;
    }
    if (RWEventInfo* event = findEvent(eventName)) {
        event->volume = percent;
        // Prepares the volume now, before a post asks for its game object.
        volumes.cacheVolume(percent);
        result.posted = true;
        result.code = RWReturn::VolumeSet;
    } else {
        logs.error(vestra::format("Error:事件`%s`不存在", eventName.c_str()));
    }
    return result;
}
