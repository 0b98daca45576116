// Hands events to listeners: fixed priorities below 0 first, then listeners bound to nodes (the node drawn last comes
// first), then fixed priorities above 0. Everything is synchronous, and listeners may do what they like meanwhile.
#pragma once

#include "platform/engine/input/event.h"

#include <memory>

namespace vestra {

class EventDispatcher {
public:
    enum class TouchPhase { Began, Moved, Ended, Cancelled };

    EventDispatcher();
    ~EventDispatcher();

    CustomEventListener* addCustomEventListener(const std::string& name, CustomEventListener::Callback callback); // priority 1
    // The listener is active while the node is running, and is removed with it.
    void addListener(EventListener* listener, Node* node);
    void addListener(EventListener* listener, int priority);
    void removeEventListener(EventListener* listener);
    void removeListenersOf(Node* node); // called by the dying node

    void dispatchEvent(CustomEvent* event);
    void dispatchCustomEvent(const std::string& name, void* userData = nullptr);

    // Points in world space. An unknown id in a later phase is ignored.
    void dispatchTouches(TouchPhase phase, int count, const int64_t ids[], const Vec2 points[]);
    void cancelTouches();
    void setMultiTouchEnabled(bool on);
    void dispatchKey(KeyCode code, bool pressed);

    // For tools: the listeners to which a new touch would be offered, in their order.
    struct TouchReceiver {
        TouchListener* listener;
        Node* node; // null for a fixed priority
    };
    std::vector<TouchReceiver> getTouchReceivers() const;

private:
    void beginTouch(int64_t id, Vec2 point);
    void continueTouch(TouchPhase phase, int64_t id, Vec2 point);

    struct Listeners;
    std::unique_ptr<Listeners> listeners;
};

}
