/*
 * Gives actions their clock: starting stores the target and resets the time, each step turns
 * elapsed seconds into a progress for update(), and stopping clears the target. An ease borrows
 * the duration of the action it wraps and starts and stops it along with itself.
 */
#include "platform/engine/action/action.h"

#include "platform/engine/scene/node.h"

namespace vestra {

void Action::startWithTarget(Node* node) { target = node; }

void Action::stop() { target = nullptr; }

namespace {

constexpr double endTolerance = 1e-6; // as early as a timer is due

}

bool ActionInterval::initWithDuration(float seconds)
{
    setDuration(seconds);
    return true;
}

void ActionInterval::startWithTarget(Node* node)
{
    FiniteTimeAction::startWithTarget(node);
    elapsed = 0;
    first = true;
    done = false;
}

void ActionInterval::step(float dt)
{
    // The first step adds no time, so a run begins at progress 0 however long that frame was.
    if (!std::exchange(first, false))
        elapsed += dt;
    // Settled before update(), so a restart from inside it keeps its own reset. A duration of 0 is
    // done here and is not divided by.
    done = elapsed + endTolerance >= getDuration();
    update(done ? 1 : static_cast<float>(elapsed / getDuration()));
}

void ActionInstant::startWithTarget(Node* node)
{
    FiniteTimeAction::startWithTarget(node);
    done = false;
}

void ActionInstant::step(float)
{
    if (!std::exchange(done, true))
        update(1);
}

bool ActionEase::initWithAction(ActionInterval* action)
{
    if (!action)
        return false;
    inner = action;
    return initWithDuration(action->getDuration());
}

void ActionEase::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    inner->startWithTarget(node);
}

void ActionEase::stop()
{
    inner->stop();
    ActionInterval::stop();
}

}
