/*
 * Registers callbacks for custom events with the director's dispatcher and keeps the listeners, so
 * that clear(), which the destructor also calls, can remove them. onSuccess() builds on onResult()
 * and drops the failed results.
 */
#include "src/guild/core/result_listeners.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

namespace guild {

void ResultListeners::onResult(const std::string& event, std::function<void(const NetWorkEndData&)> listener)
{
    // The cast is unchecked, so the event must carry a NetWorkEndData. Other events belong to
    // onEvent().
    add(event, [listener](vestra::CustomEvent* heard) { listener(*static_cast<NetWorkEndData*>(heard->getUserData())); });
}

void ResultListeners::onSuccess(const std::string& event, std::function<void()> listener)
{
    onResult(event, [listener](const NetWorkEndData& result) {
        if (result.isSuccess)
            listener();
    });
}

void ResultListeners::onEvent(const std::string& event, std::function<void()> listener)
{
    add(event, [listener](vestra::CustomEvent*) { listener(); });
}

void ResultListeners::clear()
{
    // The member is emptied first, while the temporary keeps the listeners referenced until the
    // loop ends.
    for (vestra::CustomEventListener* listener : std::exchange(listeners, {}))
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(listener);
}

void ResultListeners::add(const std::string& event, vestra::CustomEventListener::Callback callback)
{
    listeners.push_back(
        vestra::Director::getInstance()->getEventDispatcher()->addCustomEventListener(event, std::move(callback)));
}

}
