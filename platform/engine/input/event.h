// Events and their listeners.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"

#include <functional>
#include <string>
#include <vector>

namespace vestra {

class Node;

class Event : public Ref {
public:
    void stopPropagation() { stopped = true; } // nobody after the present listener gets it
    bool isStopped() const { return stopped; }
    Node* getCurrentTarget() const { return currentTarget.get(); } // the node of the listener being called

private:
    friend class EventDispatcher;
    bool stopped = false;
    Weak<Node> currentTarget;
};

class CustomEvent : public Event {
public:
    explicit CustomEvent(std::string name) : name(std::move(name)) { }
    const std::string& getEventName() const { return name; }
    void* getUserData() const { return userData; } // valid during the dispatch only, may be null
    void setUserData(void* data) { userData = data; }

private:
    std::string name;
    void* userData = nullptr;
};

class Touch : public Ref {
public:
    Touch(int64_t id, Vec2 start) : id(id), start(start), previous(start), location(start) { }
    int64_t getId() const { return id; }
    Vec2 getLocation() const { return location; } // world space, all three
    Vec2 getPreviousLocation() const { return previous; }
    Vec2 getStartLocation() const { return start; }
    Vec2 getDelta() const { return location - previous; }
    void moveTo(Vec2 point)
    {
        previous = location;
        location = point;
    }

private:
    int64_t id;
    Vec2 start, previous, location;
};

enum class KeyCode {
    None = 0,
    Back = 6,
    Escape = 7,
    Return = 10,
    LeftShift = 12,
    LeftAlt = 16,
    Menu = 18,
    LeftArrow = 26,
    RightArrow = 27,
    UpArrow = 28,
    DownArrow = 29,
    Minus = 73,
    Equal = 89,
    A = 124, // the letters follow in order: D 127, T 143
    D = 127,
    T = 143,
    Z = 149,
};

class EventListener : public Ref {
public:
    bool isEnabled() const { return enabled; }
    void setEnabled(bool on) { enabled = on; }

private:
    bool enabled = true;
};

class CustomEventListener : public EventListener {
public:
    using Callback = std::function<void(CustomEvent*)>;
    static CustomEventListener* create(const std::string& eventName, Callback callback);

    std::string eventName;
    Callback callback;
};

// A listener for single touches. Its callbacks and its swallow flag may be changed at any time.
class TouchListener : public EventListener {
public:
    static TouchListener* create();

    std::function<bool(Touch*, Event*)> onTouchBegan; // true claims the touch
    std::function<void(Touch*, Event*)> onTouchMoved;
    std::function<void(Touch*, Event*)> onTouchEnded;
    std::function<void(Touch*, Event*)> onTouchCancelled;

    void setSwallowTouches(bool on) { swallow = on; } // a claimed touch is offered to nobody below
    bool isSwallowTouches() const { return swallow; }

private:
    bool swallow = false;
};

class KeyboardListener : public EventListener {
public:
    static KeyboardListener* create();

    std::function<void(KeyCode, Event*)> onKeyPressed;
    std::function<void(KeyCode, Event*)> onKeyReleased;
};

}
