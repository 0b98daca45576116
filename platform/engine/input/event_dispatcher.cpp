/*
 * Delivers custom events, keys and touches to their listeners before the dispatching call returns.
 * For each event the matching list is filtered and sorted into a snapshot, and the walk over it
 * asks again before a call whether the listener still hears, so callbacks may add and remove
 * listeners freely. A new touch is offered in that order, and those that claim it are kept under
 * its id; later phases go to these claimers alone, until the touch ends or is cancelled.
 */
#include "platform/engine/input/event_dispatcher.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace vestra {

namespace {

// Where a node is drawn: compares greater than that of every node drawn before it.
struct DrawPlace {
    // The order of the members is the order of comparison: being on stage outweighs global Z, and
    // that outweighs the path.
    bool onStage = false;
    float globalZ = 0;
    std::vector<int> path; // from the root: the place among the children, below 0 for those behind their parent

    auto operator<=>(const DrawPlace&) const = default;
};

// The node must have a parent. Places run from the back to the front, with the parent itself at 0.
// Of three children, the first with a negative Z gets 0 - 3 - 1 = -4 and the third, if negative
// too, -2; a first child in front gets 2. That leaves -1 and 1 for parts outside the list, nearer
// to the parent than its children.
int placeBelowParent(Node* node)
{
    Node* parent = node->getParent();
    // The index counts as draw order below, so the list must be sorted before it is searched.
    parent->sortAllChildren();
    const auto& children = parent->getChildren();
    const auto found = std::find(children.begin(), children.end(), node);
    if (found == children.end()) // a part of the parent that is not among its children
        return node->getLocalZOrder() < 0 ? -1 : 1;
    const int index = static_cast<int>(found - children.begin());
    return node->getLocalZOrder() < 0 ? index - static_cast<int>(children.size()) - 1 : index + 2;
}

// Climbs to the root: a node in a tree that does not hang under the running scene is off stage,
// even if it is running.
bool isOnStage(const Node* node)
{
    while (node->getParent())
        node = node->getParent();
    return node == Director::getInstance()->getRunningScene();
}

DrawPlace drawPlace(Node* node)
{
    // The path is gathered from the node upwards and then reversed, so this 0 ends up last and
    // stands for the node itself. With a node at {2, 0}, a child behind it has {2, -2, 0} and one
    // in front {2, 2, 0}, which compare as smaller and greater.
    DrawPlace place { isOnStage(node), node->getGlobalZOrder(), { 0 } };
    for (; node->getParent(); node = node->getParent())
        place.path.push_back(placeBelowParent(node));
    std::reverse(place.path.begin(), place.path.end());
    return place;
}

}

// The dispatcher's tables. An entry is shared by its list, the table of all listeners, running
// snapshots and claimed touches, so it stays valid for those still holding it after its removal.
struct EventDispatcher::Listeners {
    struct Entry {
        RefPtr<EventListener> listener;
        // Used as a key and to tell the two kinds apart, even after the node has died, so it must
        // not be followed; the weak reference leads to the node.
        const Node* node; // null: fixed priority
        Weak<Node> alive;
        int priority;
        // Tells snapshots and claimers from before the removal to skip this entry.
        bool removed = false;

        bool hears() const
        {
            if (removed || !listener->isEnabled())
                return false;
            return !node || (alive && alive->isRunning() && !alive->isPaused());
        }
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    // A touch that is down, with the listeners that claimed it in the order in which they were
    // asked.
    struct ActiveTouch {
        RefPtr<Touch> touch;
        Entries claimers;
    };

    std::unordered_map<std::string, Entries> custom; // by event name
    Entries touch, keyboard;
    std::unordered_map<const EventListener*, std::shared_ptr<Entry>> all;
    std::unordered_map<const Node*, RefVector<EventListener>> byNode;
    // Sorted by id, so the last key shows whether a finger is among them: fingers have ids from 0
    // up.
    std::map<int64_t, std::shared_ptr<ActiveTouch>> touches;
    bool multiTouch = true;

    // What is neither a custom nor a touch listener counts as a keyboard listener. A list for a
    // new event name is created here; remove drops it when it is empty.
    Entries& listFor(EventListener* listener)
    {
        if (auto* customListener = dynamic_cast<CustomEventListener*>(listener))
            return custom[customListener->eventName];
        return dynamic_cast<TouchListener*>(listener) ? touch : keyboard;
    }

    void add(EventListener* listener, Node* node, int priority)
    {
        if (!listener)
            return;
        // Adding a listener again replaces its earlier registration, so it is not called twice,
        // and it goes behind others of the same rank.
        remove(listener);
        const auto entry = std::make_shared<Entry>(Entry { listener, node, node, priority });
        all[listener] = entry;
        listFor(listener).push_back(entry);
        if (node)
            byNode[node].push_back(listener);
    }

    void remove(EventListener* listener)
    {
        // Extracting instead of erasing keeps the entry, and with it the listener, usable until
        // the end, even if the tables held the last references. An unknown listener yields
        // nothing.
        const auto removed = all.extract(listener);
        if (removed.empty())
            return;
        const std::shared_ptr<Entry> entry = removed.mapped();
        entry->removed = true;
        Entries& entries = listFor(listener);
        std::erase(entries, entry);
        if (auto* customListener = dynamic_cast<CustomEventListener*>(listener); customListener && entries.empty())
            custom.erase(customListener->eventName);
        // Fixed listeners have a null node, which add does not enter here, so none is found for
        // them.
        if (const auto found = byNode.find(entry->node); found != byNode.end()) {
            std::erase_if(found->second, [listener](const auto& other) { return other == listener; });
            if (found->second.empty())
                byNode.erase(found);
        }
    }

    // The listeners that an event would reach now, in the order in which they get it.
    static Entries inOrder(const Entries& entries)
    {
        struct Placed {
            std::shared_ptr<Entry> entry;
            DrawPlace place;
        };
        std::vector<Placed> before, nodes, after;
        for (const auto& entry : entries) {
            if (!entry->hears())
                continue;
            // A fixed priority of 0 falls into the last group. Priorities -5 and 1 with one node
            // listener give -5, the node, 1.
            auto& group = entry->node ? nodes : entry->priority < 0 ? before : after;
            group.push_back({ entry, {} });
        }
        const auto byPriority = [](const auto& a, const auto& b) { return a.entry->priority < b.entry->priority; };
        // Stable, so equal priorities keep the order in which they were added.
        std::stable_sort(before.begin(), before.end(), byPriority);
        std::stable_sort(after.begin(), after.end(), byPriority);
        // Finding a place means a walk to the root, so a single node is spared it. The places are
        // worked out once, before the sort compares them repeatedly.
        if (nodes.size() > 1) {
            for (auto& [entry, place] : nodes)
                place = drawPlace(entry->alive.get());
            std::stable_sort(nodes.begin(), nodes.end(), [](const auto& a, const auto& b) { return a.place > b.place; });
        }
        Entries result;
        for (const auto* group : { &before, &nodes, &after }) {
            for (const auto& placed : *group)
                result.push_back(placed.entry);
        }
        return result;
    }

    // Calls each listener that is still active, until the event is stopped or a call returns true.
    template <typename Call> static void deliver(const Entries& entries, Event* event, const Call& call)
    {
        for (const auto& entry : entries) {
            if (event->isStopped())
                return;
            // An earlier callback may have removed or disabled this listener, or paused its node,
            // since the snapshot was taken.
            if (!entry->hears())
                continue;
            // Keeps the node alive through the call, even if the callback takes it out of the
            // scene. Null for a fixed priority.
            const RefPtr<Node> node = entry->alive.get();
            event->currentTarget = node;
            if (call(entry))
                return;
        }
    }
};

EventDispatcher::EventDispatcher() : listeners(std::make_unique<Listeners>()) { }

EventDispatcher::~EventDispatcher() = default;

// --- Listeners --------------------------------------------------------------------------------------------------------

CustomEventListener* EventDispatcher::addCustomEventListener(const std::string& name, CustomEventListener::Callback callback)
{
    auto* listener = CustomEventListener::create(name, std::move(callback));
    addListener(listener, 1);
    return listener;
}

void EventDispatcher::addListener(EventListener* listener, Node* node) { listeners->add(listener, node, 0); }

void EventDispatcher::addListener(EventListener* listener, int priority) { listeners->add(listener, nullptr, priority); }

void EventDispatcher::removeEventListener(EventListener* listener) { listeners->remove(listener); }

void EventDispatcher::removeListenersOf(Node* node)
{
    const auto found = listeners->byNode.find(node);
    if (found == listeners->byNode.end())
        return;
    // Walks a copy, since remove shrinks the node's list and finally erases it.
    for (const auto& listener : RefVector<EventListener>(found->second))
        listeners->remove(listener);
}

// --- Events -----------------------------------------------------------------------------------------------------------

void EventDispatcher::dispatchEvent(CustomEvent* event)
{
    const auto found = listeners->custom.find(event->getEventName());
    if (found == listeners->custom.end())
        return;
    // The snapshot is complete before the first callback, which may remove the last listener of
    // this name and so the list behind `found`.
    Listeners::deliver(Listeners::inOrder(found->second), event, [event](const auto& entry) {
        const auto callback = static_cast<CustomEventListener*>(entry->listener.get())->callback; // it may be replaced meanwhile
        if (callback)
            callback(event);
        return false;
    });
}

void EventDispatcher::dispatchCustomEvent(const std::string& name, void* userData)
{
    const auto event = makeRef<CustomEvent>(name);
    event->setUserData(userData);
    dispatchEvent(event);
}

void EventDispatcher::dispatchKey(KeyCode code, bool pressed)
{
    const auto event = makeRef<Event>();
    Listeners::deliver(Listeners::inOrder(listeners->keyboard), event, [&](const auto& entry) {
        const auto* listener = static_cast<KeyboardListener*>(entry->listener.get());
        const auto callback = pressed ? listener->onKeyPressed : listener->onKeyReleased;
        if (callback)
            callback(code, event);
        return false;
    });
}

// --- Touches ----------------------------------------------------------------------------------------------------------

void EventDispatcher::dispatchTouches(TouchPhase phase, int count, const int64_t ids[], const Vec2 points[])
{
    // Points are handled one by one with an event of their own, so stopping one touch does not
    // affect the next.
    for (int i = 0; i < count; ++i) {
        if (phase == TouchPhase::Began)
            beginTouch(ids[i], points[i]);
        else
            continueTouch(phase, ids[i], points[i]);
    }
}

void EventDispatcher::beginTouch(int64_t id, Vec2 point)
{
    if (const auto found = listeners->touches.find(id); found != listeners->touches.end())
        continueTouch(TouchPhase::Cancelled, id, found->second->touch->getLocation()); // its end was lost
    const bool isFinger = id >= 0; // touches that the game makes up come while a finger is down
    // Without multi-touch a second finger is dropped, and its later phases are ignored as its id
    // is not stored. A made-up touch neither is blocked nor blocks: with -1 down finger 0 may
    // begin, but then finger 1 may not.
    if (!listeners->multiTouch && isFinger && !listeners->touches.empty() && listeners->touches.rbegin()->first >= 0)
        return;

    const auto active = std::make_shared<Listeners::ActiveTouch>();
    active->touch = makeRef<Touch>(id, point);
    // Stored before the listeners are asked, so that cancelTouches called by one of them finds
    // this touch too.
    listeners->touches[id] = active;
    const auto event = makeRef<Event>();
    Listeners::deliver(Listeners::inOrder(listeners->touch), event, [&](const auto& entry) {
        // Tested for new touches only: a claim made earlier goes on when its scene is no longer
        // the running one.
        if (entry->node && !isOnStage(entry->alive.get()))
            return false;
        auto* listener = static_cast<TouchListener*>(entry->listener.get());
        const auto callback = listener->onTouchBegan;
        if (!callback || !callback(active->touch, event))
            return false;
        active->claimers.push_back(entry);
        // Read after the callback, which may still change it. A claim without swallowing lets
        // listeners further down claim the touch as well.
        return listener->isSwallowTouches();
    });
}

void EventDispatcher::continueTouch(TouchPhase phase, int64_t id, Vec2 point)
{
    const auto found = listeners->touches.find(id);
    if (found == listeners->touches.end())
        return;
    const auto active = found->second;
    // Removed before the callbacks, so that cancelTouches called by one of them does not end this
    // touch twice.
    if (phase != TouchPhase::Moved)
        listeners->touches.erase(found);
    // When a touch is cancelled at its own location, this makes its delta zero.
    active->touch->moveTo(point);

    const auto event = makeRef<Event>();
    std::erase_if(active->claimers, [](const auto& entry) { return !entry->hears(); }); // they get nothing more
    // Delivers from a copy, since a callback may dispatch the same touch again and thin out the
    // claimers.
    Listeners::deliver(Listeners::Entries(active->claimers), event, [&](const auto& entry) {
        const auto* listener = static_cast<TouchListener*>(entry->listener.get());
        const auto callback = phase == TouchPhase::Moved ? listener->onTouchMoved
            : phase == TouchPhase::Ended                 ? listener->onTouchEnded
                                                         : listener->onTouchCancelled;
        if (callback)
            callback(active->touch, event);
        return false;
    });
}

// Uses the order and the stage test of beginTouch; a change to one must be made in the other. The
// pointers are not retained.
std::vector<EventDispatcher::TouchReceiver> EventDispatcher::getTouchReceivers() const
{
    std::vector<TouchReceiver> receivers;
    for (const auto& entry : Listeners::inOrder(listeners->touch)) {
        if (!entry->node || isOnStage(entry->alive.get()))
            receivers.push_back({ static_cast<TouchListener*>(entry->listener.get()), entry->alive.get() });
    }
    return receivers;
}

void EventDispatcher::cancelTouches()
{
    // Starts from the front again after each touch, because callbacks may change the map. It comes
    // to an end as continueTouch erases the touch before calling anyone.
    while (!listeners->touches.empty()) {
        const auto& [id, active] = *listeners->touches.begin();
        continueTouch(TouchPhase::Cancelled, id, active->touch->getLocation());
    }
}

// Touches already down go on; the setting counts when the next one begins.
void EventDispatcher::setMultiTouchEnabled(bool on) { listeners->multiTouch = on; }

}
