/*
 * Connects the percentage of a ProgressTimer to the shared interpolation; on any other node read()
 * gives 0 and write() does nothing, so the action passes its time without effect.
 */
#include "platform/engine/action/progress_actions.h"

#include "platform/engine/draw/progress_timer.h"

namespace vestra {

ProgressTo* ProgressTo::create(float duration, float percentage) { return makeAction<ProgressTo>(duration, percentage); }

float ProgressTo::read(Node* node) const
{
    const auto* timer = dynamic_cast<ProgressTimer*>(node);
    return timer ? timer->getPercentage() : 0;
}

void ProgressTo::write(Node* node, const float& percentage) const
{
    if (auto* timer = dynamic_cast<ProgressTimer*>(node))
        timer->setPercentage(percentage);
}

ProgressFromTo* ProgressFromTo::create(float duration, float fromPercentage, float toPercentage)
{
    auto* action = makeAction<ProgressFromTo>(duration, toPercentage);
    // Has to be set before the action starts, when read() hands it out as the starting value.
    action->start = fromPercentage;
    return action;
}

}
