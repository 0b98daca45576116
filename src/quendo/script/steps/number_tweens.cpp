/*
 * Builds the eased actions that move a bar or roll a number, and can run one on a node with a
 * callback placed behind it.
 */
#include "src/quendo/script/steps/number_tweens.h"

#include "platform/base/device.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/progress_actions.h"
#include "src/engine_ext/text/number_increase.h"
#include "src/quendo/timeline/eases.h"

namespace quendo {

vestra::FiniteTimeAction* NumberTweenManager::progress(const NumberTween& tween)
{
    return BTCurveActionFactory::createEaseAction(
        vestra::ProgressFromTo::create(tween.duration, tween.start, tween.end), tween.ease, 0);
}

vestra::FiniteTimeAction* NumberTweenManager::rollingNumber(const NumberTween& tween)
{
    // Both ends become integers here, while progress keeps them as floats.
    auto* roll = kivaction::LbNumberIncrease::create(tween.duration, os::toInt(tween.start), os::toInt(tween.end));
    return BTCurveActionFactory::createEaseAction(roll, tween.ease, 0);
}

void NumberTweenManager::runThenCall(vestra::Node* node, Action* action, std::function<void()> ended)
{
    // The sequence calls ended after the action has finished; if the node's actions are stopped
    // earlier, it is not called.
    node->runAction(vestra::Sequence::create(action, vestra::CallFunc::create(std::move(ended))));
}

}
