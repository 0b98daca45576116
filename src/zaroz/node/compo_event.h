// Custom events, per-frame functions and destruction callbacks that belong to a node and are removed with it.
#pragma once

#include "platform/engine/input/event.h"
#include "src/zaroz/node/node_component.h"

#include <functional>
#include <map>
#include <string>

namespace zaroz {

using vestra::CustomEvent;
using vestra::CustomEventListener;

// Event names are prefixed with the component's name.
class NodeWatch : public vestra::Component {
public:
    using EventCallback = std::function<void(Node* owner, CustomEvent* event)>;

    void addOneListener(const std::string& eventName, const EventCallback& callback, bool callNow);
    // A direct call runs only the callback last added here for that name. Otherwise the event is dispatched to all listeners.
    void dispatchEventInstant(const std::string& eventName, bool direct);

    // Listens for the owner's destruction, at most the given number of times.
    CustomEventListener* addDeleteListener(std::function<void(CustomEvent*)> callback, int priority, int count);
    void removeListener(CustomEventListener* listener);
    void dispatchDeleteEvent(); // Does nothing while the owner is alive.

    void addPerFrameEvent(const std::string& key, std::function<void()> function, bool callNow);
    void removePerFrameEvent(const std::string& key); // It still runs once more. An empty key removes all.
    void run();
    bool isStop() const; // True if the owner's timers have been stopped.

    void update(float) override;
    void onRemove() override;
    ~NodeWatch() override;

protected:
    static void dispatch(const std::string& fullName, void* userData = nullptr);

private:
    using Listener = vestra::RefPtr<CustomEventListener>;
    std::string runKey() const;

    std::map<Listener, EventCallback> callbacks;
    std::map<std::string, Listener> listenersByName; // the last one of each name
    std::map<Listener, int> deleteListeners; // how many deaths they still hear of
    std::map<std::string, std::function<void()>> perFrameEvents;
    std::set<std::string> perFrameToRemove;
};

class CompoEvent : public NodeComponent<CompoEvent, NodeWatch> {
public:
    static constexpr const char* Name = "CompoEvent_";
    static constexpr const char* ToForegroundEvent = "CompoEvent_ToForegroundEvent_";
    static constexpr const char* ToBackgroundEvent = "CompoEvent_ToBackgroundEvent_";
    static constexpr const char* ToPerFrameEvent = "CompoEvent_ToPerFrameEvent_";
    static constexpr const char* ToDeleteEvent = "CompoEvent_ToDeleteEvent_";
    static constexpr const char* ToRefreshEvent = "CompoEvent_ToRefreshEvent_";

    using NodeComponent::GetOrCreateFrom;
    static CompoEvent* GetOrCreateFrom(Node* node, const std::string&) { return GetOrCreateFrom(node); }

    // To every callback that was added for the event, on any node.
    static void DispatchEvent(const std::string& eventName, void* userData = nullptr) { dispatch(Name + eventName, userData); }

    void ReadMe(); // An example of its use, in usage_examples.cpp.
};

class CompoThenHelper : public NodeComponent<CompoThenHelper, NodeWatch> {
public:
    static constexpr const char* Name = "CompoThenHelper_";
    static constexpr const char* ToDeleteEvent = "CompoThenHelper_ToDeleteEvent_";

    using NodeComponent::GetOrCreateFrom;
    static CompoThenHelper* GetOrCreateFrom(Node* node, const std::string&) { return GetOrCreateFrom(node); }
    static void DispatchEvent(const std::string& eventName, void* userData = nullptr) { dispatch(Name + eventName, userData); }
};

// Removes a listener as soon as any of several nodes is destroyed, and keeps itself alive until then.
class Event2CMPT : public vestra::Ref {
public:
    bool init(std::set<Node*> nodes, Node* mainNode, vestra::EventListener* listener);
    bool isValid() const { return !isOver; }

private:
    void end();

    bool isOver = false;
    vestra::RefPtr<vestra::EventListener> boundListener;
    std::map<CustomEventListener*, vestra::Weak<CompoEvent>> watches; // by the listener that tells of a death
};

}
