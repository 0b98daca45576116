/*
 * Combines actions by driving their members. Sequence and Spawn turn their own progress back into
 * seconds and hand each member its share through update(), so the members' own clocks stay unused;
 * RunOn passes the progress on as it is. Speed goes through the inner step() instead and leaves
 * the clock to the inner action. Starting a Sequence or Spawn counts up its run, by which update()
 * notices that a member has started the whole anew.
 */
#include "platform/engine/action/composite_actions.h"

#include "platform/base/log.h"
#include "platform/engine/scene/node.h"

#include <algorithm>

namespace vestra {

namespace {

// In seconds. A member counts as ended this much early, so that rounding does not hold it back a
// frame.
constexpr float stepTolerance = 1e-6f;

bool isUsable(const std::vector<FiniteTimeAction*>& actions)
{
    if (std::find(actions.begin(), actions.end(), nullptr) == actions.end())
        return !actions.empty();
    os::log(os::LogError, "action", "a null among the actions to combine");
    return false;
}

// Null when the member cannot be cloned; create() then refuses, and the clone of the whole is null
// too.
template <typename T> T* cloneAs(const RefPtr<T>& action) { return dynamic_cast<T*>(action->clone()); }

}

// --- Sequence ---------------------------------------------------------------------------------------------------------

Sequence* Sequence::create(const std::vector<FiniteTimeAction*>& actions)
{
    if (!isUsable(actions))
        return nullptr;
    float duration = 0;
    for (const auto* action : actions)
        duration += action->getDuration();
    auto* sequence = makeAction<Sequence>(duration);
    sequence->actions.assign(actions.begin(), actions.end());
    return sequence;
}

Action* Sequence::clone() const
{
    std::vector<FiniteTimeAction*> copies;
    for (const auto& action : actions)
        copies.push_back(cloneAs(action));
    return create(copies);
}

void Sequence::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    current = 0;
    currentStarted = false;
    currentBegin = 0;
    ++run;
}

void Sequence::update(float t)
{
    // With members of 1 and 2 seconds, t = 0.5 gives 1.5 seconds: the first member gets 1 and is
    // stopped, the second starts and gets (1.5 - 1) / 2 = 0.25.
    const float elapsed = t * getDuration();
    const unsigned thisRun = run;
    while (current < actions.size() && getTarget() && run == thisRun) { // a member may start the sequence anew
        const RefPtr<FiniteTimeAction> action = actions[current];
        if (!std::exchange(currentStarted, true))
            action->startWithTarget(getTarget());

        const float end = currentBegin + action->getDuration();
        // At t = 1 the rest of the members are run to their end, whatever the rounded sums say.
        if (t < 1 && elapsed + stepTolerance < end) {
            action->update((elapsed - currentBegin) / action->getDuration());
            return;
        }
        // Moves on before the member's last update(), which may stop or restart the sequence.
        // Afterwards this would overwrite the fresh state of a restart, and stop() would stop the
        // member a second time.
        ++current;
        currentStarted = false;
        currentBegin = end;
        action->update(1);
        action->stop();
    }
}

void Sequence::stop()
{
    if (std::exchange(currentStarted, false))
        actions[current]->stop();
    ActionInterval::stop();
}

// --- Spawn ------------------------------------------------------------------------------------------------------------

Spawn* Spawn::create(const std::vector<FiniteTimeAction*>& actions)
{
    if (!isUsable(actions))
        return nullptr;
    float duration = 0;
    for (const auto* action : actions)
        duration = std::max(duration, action->getDuration());
    auto* spawn = makeAction<Spawn>(duration);
    for (auto* action : actions)
        spawn->members.push_back({ action });
    return spawn;
}

Action* Spawn::clone() const
{
    std::vector<FiniteTimeAction*> copies;
    for (const auto& member : members)
        copies.push_back(cloneAs(member.action));
    return create(copies);
}

void Spawn::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    ++run;
    for (auto& [action, finished] : members) {
        action->startWithTarget(node);
        finished = false;
    }
}

void Spawn::update(float t)
{
    // With members of 1 and 2 seconds, t = 0.75 gives 1.5 seconds: the first member gets 1 and is
    // stopped, the second gets 0.75.
    const float elapsed = t * getDuration();
    const unsigned thisRun = run;
    for (auto& [action, finished] : members) {
        if (finished)
            continue;
        if (t < 1 && elapsed + stepTolerance < action->getDuration()) {
            action->update(elapsed / action->getDuration());
        } else {
            // Set first, so that a stop() from inside update() passes over this member, which is
            // stopped below.
            finished = true;
            action->update(1);
            // After a restart the member is already running again, and stopping it would take away
            // its new target.
            if (run == thisRun)
                action->stop();
        }
        if (run != thisRun)
            return;
    }
}

void Spawn::stop()
{
    for (auto& [action, finished] : members) {
        if (!std::exchange(finished, true))
            action->stop();
    }
    ActionInterval::stop();
}

// --- RunOn, Speed -----------------------------------------------------------------------------------------------------

RunOn* RunOn::create(Node* node, FiniteTimeAction* action)
{
    if (!node || !action)
        return nullptr;
    auto* result = makeAction<RunOn>(action->getDuration());
    result->other = node;
    result->inner = action;
    return result;
}

// Null as well once the other node is gone.
Action* RunOn::clone() const { return create(other.get(), cloneAs(inner)); }

void RunOn::startWithTarget(Node* node)
{
    ActionInterval::startWithTarget(node);
    if (other)
        inner->startWithTarget(other.get());
}

void RunOn::update(float t)
{
    // Holds the node while the inner action works on it.
    const RefPtr<Node> alive = other.get();
    if (alive)
        inner->update(t);
}

void RunOn::stop()
{
    inner->stop();
    ActionInterval::stop();
}

Speed* Speed::create(ActionInterval* action, float factor)
{
    if (!action)
        return nullptr;
    // Has no duration of its own: a factor of 2 turns a step of 0.1 seconds into 0.2 for the inner
    // action, whose isDone() decides the end. A new factor counts from the next step on.
    auto* speed = makeAction<Speed>();
    speed->inner = action;
    speed->factor = factor;
    return speed;
}

Action* Speed::clone() const { return create(cloneAs(inner), factor); }

void Speed::startWithTarget(Node* node)
{
    Action::startWithTarget(node);
    inner->startWithTarget(node);
}

void Speed::stop()
{
    inner->stop();
    Action::stop();
}

}
