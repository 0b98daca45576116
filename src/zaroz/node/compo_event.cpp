/*
 * Ties listeners and per-frame functions to the life of a node. NodeWatch registers with the
 * engine's event dispatcher under names that start with the component's own, remembers what it
 * registered, and takes it all off when it leaves its node or is destroyed. Per-frame functions
 * run from update, which works on copies so that they may change the lists. Event2CMPT builds on
 * the delete listeners: it puts one on each of several nodes, and the first death ends them all.
 */
#include "src/zaroz/node/compo_event.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"

#include <limits>

namespace zaroz {

namespace {

vestra::EventDispatcher& dispatcher() { return *vestra::Director::getInstance()->getEventDispatcher(); }

template <typename Map> void stopListening(Map& listeners)
{
    // The map is emptied before its listeners are taken off, so a second call, from the destructor
    // after onRemove, finds nothing to do.
    for (const auto& [listener, value] : std::exchange(listeners, {}))
        dispatcher().removeEventListener(listener);
}

}

void NodeWatch::dispatch(const std::string& fullName, void* userData) { dispatcher().dispatchCustomEvent(fullName, userData); }

// --- Events -----------------------------------------------------------------------------------------------------------

void NodeWatch::addOneListener(const std::string& eventName, const EventCallback& callback, bool callNow)
{
    const std::string fullName = getName() + eventName;
    // Holds the watch by plain pointer, so the listener must not outlive it; onRemove and the
    // destructor see to that.
    const Listener listener = dispatcher().addCustomEventListener(fullName, [this, callback](CustomEvent* event) {
        if (callback)
            callback(getOwner(), event);
    });
    callbacks[listener] = callback;
    listenersByName[fullName] = listener;
    if (callNow)
        dispatchEventInstant(eventName, true);
}

void NodeWatch::dispatchEventInstant(const std::string& eventName, bool direct)
{
    const std::string fullName = getName() + eventName;
    if (!direct)
        return dispatch(fullName);
    const auto found = listenersByName.find(fullName);
    if (found == listenersByName.end())
        return;
    // Runs from a copy, in case the callback changes the listeners. There is no event on this
    // path, so callbacks have to cope with null.
    if (const EventCallback callback = callbacks[found->second])
        callback(getOwner(), nullptr);
}

// --- The owner's end --------------------------------------------------------------------------------------------------

CustomEventListener* NodeWatch::addDeleteListener(std::function<void(CustomEvent*)> callback, int priority, int count)
{
    // The owner's address is part of the name, so each node has a death event of its own.
    const std::string eventName = vestra::format("%sToDeleteEvent_%p", getName().c_str(), static_cast<void*>(getOwner()));
    const Listener listener = CustomEventListener::create(eventName, std::move(callback));
    dispatcher().addListener(listener, priority);
    deleteListeners[listener] = count;
    return listener;
}

void NodeWatch::removeListener(CustomEventListener* listener)
{
    // Keeps the listener alive past the erase, which may drop the last other reference to it.
    const Listener kept(listener);
    deleteListeners.erase(kept);
    dispatcher().removeEventListener(kept);
}

void NodeWatch::dispatchDeleteEvent()
{
    if (!getOwner() || !getOwner()->isBeingDestroyed())
        return;
    dispatch(vestra::format("%sToDeleteEvent_%p", getName().c_str(), static_cast<void*>(getOwner())));
    // Walks a copy, because removeListener shrinks the map. A count of 2 drops to 1 at the first
    // dispatch, and the second one removes the listener.
    for (const auto& [listener, count] : std::map(deleteListeners)) {
        if (count <= 1)
            removeListener(listener);
        else if (const auto left = deleteListeners.find(listener); left != deleteListeners.end())
            --left->second;
    }
}

void NodeWatch::onRemove()
{
    // The order matters: ordinary listeners go first, then the death is announced while the delete
    // listeners can still hear it, and only then are they taken off.
    stopListening(callbacks);
    listenersByName.clear();
    dispatchDeleteEvent();
    stopListening(deleteListeners);
}

// A component that no node has taken listens, too.
NodeWatch::~NodeWatch()
{
    stopListening(callbacks);
    stopListening(deleteListeners);
}

// --- Every frame ------------------------------------------------------------------------------------------------------

std::string NodeWatch::runKey() const { return getName().substr(0, getName().size() - 1) + "::addPerFrameEvent_isRun"; }

void NodeWatch::addPerFrameEvent(const std::string& key, std::function<void()> function, bool callNow)
{
    if (!function)
        return;
    if (callNow)
        function();
    perFrameEvents[key] = std::move(function);
    run();
}

void NodeWatch::removePerFrameEvent(const std::string& key)
{
    for (const auto& [known, function] : perFrameEvents) {
        if (key.empty() || known == key)
            perFrameToRemove.insert(known);
    }
}

void NodeWatch::run()
{
    if (!getOwner())
        return;
    getOwner()->scheduleUpdate();
    getOwner()->schedule([](float) {}, 100, runKey()); // shows that the owner's timers still run
}

// The marker timer set by run is gone although functions are waiting. Calling run again brings
// both it and the updates back.
bool NodeWatch::isStop() const { return !perFrameEvents.empty() && !getOwner()->isScheduled(runKey()); }

void NodeWatch::update(float)
{
    // A function may destroy the owner and with it the last reference to this watch, which the
    // lines below still need.
    const vestra::RefPtr<NodeWatch> alive(this);
    for (const auto& [key, function] : std::map(perFrameEvents)) {
        if (getOwner()) // the one before may have destroyed it
            function();
    }
    for (const std::string& key : std::exchange(perFrameToRemove, {}))
        perFrameEvents.erase(key);
}

// --- One listener for several nodes -------------------------------------------------------------------------------------

bool Event2CMPT::init(std::set<Node*> nodes, Node* mainNode, vestra::EventListener* listener)
{
    boundListener = listener;
    nodes.insert(mainNode);
    const vestra::RefPtr<Event2CMPT> self(this); // kept by the delete listeners
    for (Node* node : nodes) {
        CompoEvent* watch = CompoEvent::GetOrCreateFrom(node);
        // The largest possible count keeps a listener from being used up, so taking it off is left
        // to end.
        watches[watch->addDeleteListener([self](CustomEvent*) { self->end(); }, -1, std::numeric_limits<int>::max())] = watch;
    }
    return true;
}

void Event2CMPT::end()
{
    // Several of the nodes may die, and each death leads here; the first does the work.
    if (std::exchange(isOver, true))
        return;
    dispatcher().removeEventListener(boundListener);
    // The map is moved out first, since removing the listeners lets go of the references that keep
    // this object alive.
    for (const auto& [deleteListener, watch] : std::exchange(watches, {})) {
        if (watch) // else it has taken its listeners along
            watch->removeListener(deleteListener);
    }
}

}
