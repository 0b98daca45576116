/*
 * Stores listeners by event type and calls them synchronously.
 */
#include "src/marbo_proj/features/event_bus.h"

#include "platform/base/singleton.h"

namespace z5 {

EventBus* EventBus::getInstance() { return os::singleton<EventBus>(); }

vestra::Connection EventBus::add(std::type_index type, Listener listener)
{
    const auto kept = std::make_shared<Listener>(std::move(listener));
    auto& list = listeners[type];
    list.insert(list.begin(), kept);
    return vestra::Connection(kept);
}

void EventBus::deliver(std::type_index type, const void* event)
{
    // Iterates over a copy, since a listener may connect another during the call; the new one
    // first hears the next event.
    for (const auto& connected : std::vector(listeners[type])) {
        if (const auto listener = connected.lock())
            (*listener)(event);
    }
}

}
