/*
 * Passes events on to the profile's observers and brings each server answer to the callbacks that
 * wait for it. await() fills the slot of a request's kind, and onCallback() or onFail() takes the
 * callbacks out through take() and runs the fitting one.
 */
#include "src/guild/profile/personal_delegate_center.h"

namespace guild {

void PersonalDelegateCenter::removeDelegate(PersonalTrigger* trigger)
{
    std::erase_if(triggers, [&](const auto& listed) { return listed.get() == trigger; });
}

void PersonalDelegateCenter::tell(void (PersonalTrigger::*event)()) const
{
    // Looping over a copy lets an observer add or remove observers while it is being told.
    for (const auto& trigger : std::vector(triggers)) {
        if (trigger)
            (trigger.get()->*event)();
    }
}

void PersonalDelegateCenter::await(const PersonalSystemDataCallback& request, PersonalCallbacks callbacks)
{
    slots.at(request.type) = { std::move(callbacks), request.userId };
}

void PersonalDelegateCenter::onCallback(const PersonalSystemDataCallback& request)
{
    if (const auto onSuccess = take(request).onSuccess)
        onSuccess();
}

void PersonalDelegateCenter::onFail(const PersonalSystemDataCallback& request, int code)
{
    if (const auto onFailure = take(request).onFail)
        onFailure(code);
}

// The callbacks leave their slot before they run, so that they can make the next request of their kind.
PersonalCallbacks PersonalDelegateCenter::take(const PersonalSystemDataCallback& request)
{
    // After a request for user A is replaced by one for user B, a late answer for A finds the
    // wrong id and is dropped.
    if (request.type < 0 || request.type >= std::ssize(slots) || slots[request.type].userId != request.userId)
        return {};
    PersonalCallbacks& waiting = slots[request.type].callbacks;
    return waiting.once ? std::exchange(waiting, {}) : waiting;
}

}
