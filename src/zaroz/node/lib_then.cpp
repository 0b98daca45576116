/*
 * Collects steps in a shared Chain and works through them in order. run() takes steps from the
 * front until one needs time, then leaves a callback with the node that calls run() again. Those
 * callbacks hold the chain, while the chain holds the node only weakly, so the LibThen object can
 * go once exe() has been called. Whether the node still exists is asked when a step has to wait,
 * not between steps that take no time.
 */
#include "src/zaroz/node/lib_then.h"

#include "platform/engine/draw/draw_node.h"
#include "platform/engine/object/log.h"
#include "platform/engine/widget/control_button.h"
#include "src/zaroz/node/compo_event.h"
#include "src/zaroz/node/node_animation.h"

namespace zaroz {

using vestra::Node;

namespace {

std::function<void(const std::string&)> logFunc;

void logKey(const std::string& key)
{
    if (logFunc)
        logFunc(key);
}

}

void LibThen::setLogFunc(std::function<void(const std::string&)> function) { logFunc = std::move(function); }

// --- Building ---------------------------------------------------------------------------------------------------------

LibThen::LibThen(Node* node, const std::string& name) : self(std::make_shared<Chain>())
{
    self->node = node;
    self->name = name;
}

LibThen& LibThen::add(Task task)
{
    // Set here even for ready-made tasks, so that the numbers are unique within the chain, as the
    // keys need.
    task.index = static_cast<int>(self->tasks.size()) + 1;
    self->tasks.push_back(std::move(task));
    return *this;
}

LibThen& LibThen::then(float seconds) { return add({ .delay = seconds }); }

LibThen& LibThen::then(std::function<float()> function) { return add({ .delayFunc = std::move(function) }); }

LibThen& LibThen::then(const std::string& animation, int track, bool loop)
{
    return add({ .aniName = animation, .aniTrack = track, .aniLoop = loop });
}

LibThen& LibThen::then(std::function<bool()> condition, std::function<float()> seconds)
{
    return add({ .loopCond = std::move(condition), .loopDelay = std::move(seconds) });
}

LibThen& LibThen::then(Action action) { return add({ .action = action }); }

LibThen& LibThen::then(std::vector<Task> tasks)
{
    for (Task& task : tasks)
        add(std::move(task));
    return *this;
}

std::vector<std::string> LibThen::exe()
{
    std::vector<std::string> keys;
    // The keys must be gathered before run(), which takes the tasks out of the queue.
    for (const Task& task : self->tasks)
        keys.push_back(self->keyOf(task));
    self->run();
    return keys;
}

// --- Running ----------------------------------------------------------------------------------------------------------

std::string LibThen::Chain::keyOf(const Task& task) const
{
    // The address keeps two chains of the same name on one node apart, as in CompoLoad runs that
    // follow each other closely.
    return vestra::format("%p_%s_LibThen::task%d", static_cast<const void*>(this), name.c_str(), task.index);
}

void LibThen::Chain::run()
{
    // Copied into the scheduled callback, which then owns the chain until it has run.
    const auto alive = shared_from_this();
    while (!tasks.empty()) {
        const Task task = std::move(tasks.front());
        tasks.pop_front();
        const std::string key = keyOf(task);
        if (task.waitCond) {
            logKey(key);
            return waitForCondition(task, key);
        }
        bool again = false;
        const float seconds = work(task, again);
        logKey(key);
        // The task goes back with its index, so its key stays the same. It passes through the
        // scheduler even when its delay is 0; a condition that stays true therefore cannot spin in
        // this loop.
        if (again)
            tasks.push_front(task);
        else if (seconds == 0)
            continue;
        // The step itself may have removed the node, and then the rest of the chain is dropped.
        if (!node)
            return logKey(key + "_break");
        if (!node->isScheduled(key))
            node->scheduleOnce([alive](float) { alive->run(); }, seconds, key);
        return;
    }
}

// Asks through the node's helper until the condition gives the value in waitFor, which may be
// false.
void LibThen::Chain::waitForCondition(const Task& task, const std::string& key)
{
    if (!node)
        return logKey(key + "_break");
    // Weak because the callback is handed to this very helper: a strong reference in it could keep
    // the helper alive through itself.
    const vestra::Weak<CompoThenHelper> helper(CompoThenHelper::GetOrCreateFrom(node.get()));
    const auto ask = [alive = shared_from_this(), helper, task, key] {
        if (task.waitCond() != task.waitFor)
            return;
        // The condition has just run and may have taken the helper away. The event is removed
        // before the chain goes on, so that a step passes only once.
        if (helper)
            helper->removePerFrameEvent(key);
        alive->run();
    };
    helper->addPerFrameEvent(key, ask, false);
}

// Runs one task, and returns the seconds to wait after it.
float LibThen::Chain::work(const Task& task, bool& again)
{
    if (!task.aniName.empty()) {
        // The length has to be asked first: on a skeleton that starts the animation on track 0
        // without a loop. playAni() then sets it with the task's own track and loop, which the
        // other order would undo on track 0.
        const float seconds = getAniTime(node.get(), task.aniName);
        playAni(node.get(), task.aniName, task.aniTrack, task.aniLoop);
        return seconds;
    }
    if (task.delayFunc)
        return task.delayFunc();
    if (task.delay > 0)
        return task.delay;
    // When the condition no longer holds, control falls through to act() with None and returns 0,
    // and the chain moves on at once.
    if (task.action == Action::None && task.loopCond && task.loopCond()) {
        again = true;
        return task.loopDelay();
    }
    if (node)
        act(task.action);
    return 0;
}

void LibThen::Chain::act(Action action)
{
    auto* button = dynamic_cast<vestra::ControlButton*>(node.get());
    switch (action) {
    case Action::None: break;
    case Action::Show: node->setVisible(true); break;
    case Action::Hide: node->setVisible(false); break;
    case Action::DrawDebug: debugDrawLayer(node.get(), { 1, 0, 0, 1 }, DrawName); break;
    case Action::ClearDebug: node->removeChildByName(DrawName); break;
    case Action::SwallowOn:
    case Action::SwallowOff:
        if (button)
            button->setControlSwallowTouches(action == Action::SwallowOn);
    }
}

void LibThen::debugDrawLayer(Node* node, const vestra::Color4F& color, const std::string& name)
{
    const vestra::Size size = node->getContentSize();
    node->setCascadeOpacityEnabled(true);
    // Drops the frame of an earlier call, so that repeated calls do not pile up.
    node->removeChildByName(name);
    vestra::DrawNode* frame = vestra::DrawNode::create(2);
    frame->rect({ 0, 0 }, { size.width, size.height }, color);
    frame->dot(node->getAnchorPointInPoints(), 2, color);
    node->addChild(frame, 0, name);
}

}
