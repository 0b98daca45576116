// Custom events, per-frame functions and the death of a node, bound to that node: what is left goes with it.
#pragma once

#include "platform/engine/input/event.h"
#include "src/zaroz/node/node_component.h"

#include <functional>
#include <map>
#include <string>

namespace zaroz {

using vestra::CustomEvent;
using vestra::CustomEventListener;

// The events carry the component's name in front of their own.
class NodeWatch : public vestra::Component {
public:
    using EventCallback = std::function<void(Node* owner, CustomEvent* event)>;

    void addOneListener(const std::string& eventName, const EventCallback& callback, bool callNow);
    // Direct: calls the callback last added here for the event, without an event. Else the event goes to everybody.
    void dispatchEventInstant(const std::string& eventName, bool direct);

    // Hears so many times that the owner is destroyed.
    CustomEventListener* addDeleteListener(std::function<void(CustomEvent*)> callback, int priority, int count);
    void removeListener(CustomEventListener* listener);
    void dispatchDeleteEvent(); // nothing while the owner lives

    void addPerFrameEvent(const std::string& key, std::function<void()> function, bool callNow);
    void removePerFrameEvent(const std::string& key); // after one more call; "": all
    void run();
    bool isStop() const; // somebody has ended the owner's timers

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
};

class CompoThenHelper : public NodeComponent<CompoThenHelper, NodeWatch> {
public:
    static constexpr const char* Name = "CompoThenHelper_";
    static constexpr const char* ToDeleteEvent = "CompoThenHelper_ToDeleteEvent_";

    using NodeComponent::GetOrCreateFrom;
    static CompoThenHelper* GetOrCreateFrom(Node* node, const std::string&) { return GetOrCreateFrom(node); }
    static void DispatchEvent(const std::string& eventName, void* userData = nullptr) { dispatch(Name + eventName, userData); }
};

// Takes a listener away as soon as one of several nodes is destroyed. Keeps itself until then.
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
