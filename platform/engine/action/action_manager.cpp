/*
 * Holds the running actions twice: in one list that gives the order of stepping, and in lists by
 * node for lookup, pausing and removal. Both share the same entries. Removal empties an entry and
 * takes it out of the node's list, while its slot in the ordered list stays until the end of
 * update(), so indices hold when a step adds or removes actions.
 */
#include "platform/engine/action/action_manager.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

#include <unordered_map>
#include <vector>

namespace vestra {

struct ActionManager::Running {
    struct Entry {
        RefPtr<Action> action; // null once removed
        Weak<Node> node;
        bool paused;
        uint64_t startedIn; // steps from the next frame on
        bool resumed = false; // the first frame's time does not count
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    Entries entries; // in the order of running
    // Holds no empty lists and no entries without an action, so getActionByTag() can use the
    // action unchecked.
    std::unordered_map<const Node*, Entries> byNode;

    const Entries& of(const Node* node) const
    {
        static const Entries none;
        const auto found = byNode.find(node);
        return found == byNode.end() ? none : found->second;
    }

    void remove(const Node* node, const std::shared_ptr<Entry>& entry)
    {
        const RefPtr<Action> removed = std::exchange(entry->action, nullptr); // destroyed last: it may come back here
        const auto found = byNode.find(node);
        if (found == byNode.end())
            return;
        std::erase(found->second, entry);
        if (found->second.empty())
            byNode.erase(found);
    }

    void step(const std::shared_ptr<Entry>& entry, float dt)
    {
        // An action added or resumed during this frame waits for the next one.
        if (!entry->action || entry->paused || entry->startedIn == Director::getInstance()->getFrameCount())
            return;
        // Node and action are both held for the whole step, which may remove either of them.
        const RefPtr<Node> node = entry->node.get();
        if (!node)
            return;
        const RefPtr<Action> action = entry->action;
        action->step(std::exchange(entry->resumed, false) ? 0 : dt);
        // The step may have removed the action or run it again. Then this entry is empty, and the
        // new run, which has an entry of its own, must not be stopped here.
        if (entry->action && action->isDone()) {
            remove(node, entry);
            action->stop();
        }
    }
};

ActionManager::ActionManager() : running(std::make_unique<Running>()) { }

ActionManager::~ActionManager() = default;

void ActionManager::addAction(Action* action, Node* target, bool paused)
{
    removeAction(action); // running it again starts it anew
    const auto entry
        = std::make_shared<Running::Entry>(Running::Entry { action, target, paused, Director::getInstance()->getFrameCount() });
    running->entries.push_back(entry);
    running->byNode[target].push_back(entry);
    action->startWithTarget(target);
}

void ActionManager::removeAction(Action* action)
{
    if (!action)
        return;
    const Node* node = action->getTarget();
    for (const auto& entry : running->of(node)) {
        if (entry->action == action) {
            // Passes a copy of the pointer, because entry refers into the list that remove()
            // erases from. That list may be gone afterwards, hence the return. Unlike the natural
            // end in Running::step(), this does not call stop().
            running->remove(node, std::shared_ptr(entry));
            return;
        }
    }
}

void ActionManager::removeActionByTag(int tag, Node* target) { removeAction(getActionByTag(tag, target)); }

void ActionManager::removeAllActionsFromTarget(Node* target)
{
    // The list leaves the map first, and the actions are gathered so that none is released before
    // each entry is empty. A destructor that calls back here then finds nothing half removed.
    const auto removed = running->byNode.extract(target);
    if (removed.empty())
        return;
    RefVector<Action> actions;
    for (const auto& entry : removed.mapped())
        actions.push_back(std::exchange(entry->action, nullptr));
}

Action* ActionManager::getActionByTag(int tag, Node* target) const
{
    for (const auto& entry : running->of(target)) {
        if (entry->action->getTag() == tag)
            return entry->action;
    }
    return nullptr;
}

RefVector<Action> ActionManager::getActions(Node* target) const
{
    RefVector<Action> actions;
    for (const auto& entry : running->of(target))
        actions.push_back(entry->action);
    return actions;
}

RefVector<Action> ActionManager::getActions(Node* target, int tag) const
{
    RefVector<Action> actions = getActions(target);
    std::erase_if(actions, [tag](const auto& action) { return action->getTag() != tag; });
    return actions;
}

void ActionManager::pauseTarget(Node* target)
{
    for (const auto& entry : running->of(target))
        entry->paused = true;
}

void ActionManager::resumeTarget(Node* target)
{
    for (const auto& entry : running->of(target)) {
        // An entry that was not paused must not lose the time of a frame.
        if (!entry->paused)
            continue;
        entry->paused = false;
        entry->resumed = true;
        entry->startedIn = Director::getInstance()->getFrameCount();
    }
}

void ActionManager::update(float dt)
{
    // The count is taken once, so actions added meanwhile are left for the next frame. An index
    // and a copied pointer survive the growth of the list, which iterators and references would
    // not.
    for (size_t i = 0, count = running->entries.size(); i < count; ++i)
        running->step(std::shared_ptr(running->entries[i]), dt);
    std::erase_if(running->entries, [](const auto& entry) { return !entry->action; });
}

}
