// Carries the events of events.h between the tabs and adapters. Listeners run inside the trigger, the latest connected first.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <typeindex>
#include <unordered_map>
#include <vector>

namespace z5 {

class EventBus {
public:
    static EventBus* getInstance();

    template <typename Event> vestra::Connection connect(std::function<void(const Event&)> listener)
    {
        return add(
            typeid(Event), [listener = std::move(listener)](const void* event) { listener(*static_cast<const Event*>(event)); });
    }

    // Takes a copy, since a listener may change what the event was made from.
    template <typename Event> void trigger(Event event) { deliver(typeid(Event), &event); }

private:
    using Listener = std::function<void(const void*)>;

    vestra::Connection add(std::type_index type, Listener listener);
    void deliver(std::type_index type, const void* event);

    std::unordered_map<std::type_index, std::vector<std::weak_ptr<Listener>>> listeners; // in the order of calling
};

}
