// Wrappers that let an action run along one of the curves of `ease`.
#pragma once

#include "platform/engine/action/action.h"
#include "platform/engine/action/ease_functions.h"

namespace vestra {

// Wraps the action in an ease of type T. Returns null when the action is null.
template <typename T> T* makeEase(ActionInterval* action)
{
    // Handed to the autorelease pool before the check, so the object is also freed when a null
    // action makes initWithAction() fail.
    auto* ease = new T;
    ease->autorelease();
    return ease->initWithAction(action) ? ease : nullptr;
}

// The curve is part of the type, so it takes no field. Only the progress is bent, not the
// duration: a quadraticIn over 4 seconds has t = 0.25 after one second and passes 0.0625 to the
// inner action.
template <ease::Curve* curve> class EaseAlong : public ActionEase {
public:
    static EaseAlong* create(ActionInterval* action) { return makeEase<EaseAlong>(action); }

    // A null from the inner clone(), or an action that is no interval, comes out of the cast as
    // null, and create() answers null.
    Action* clone() const override { return create(dynamic_cast<ActionInterval*>(inner->clone())); }
    // Turns round the inner action but keeps the curve, so a slow start stays a slow start on the
    // way back.
    Action* reverse() const override { return create(dynamic_cast<ActionInterval*>(inner->reverse())); }
    // The result may leave the range from 0 to 1: backIn gives about -0.088 at 0.5. Inner actions
    // have to bear that.
    void update(float t) override { inner->update(curve(t)); }
};

using EaseQuadraticActionIn = EaseAlong<ease::quadraticIn>;
using EaseQuadraticActionOut = EaseAlong<ease::quadraticOut>;
using EaseQuadraticActionInOut = EaseAlong<ease::quadraticInOut>;
using EaseCubicActionIn = EaseAlong<ease::cubicIn>;
using EaseCubicActionOut = EaseAlong<ease::cubicOut>;
using EaseCubicActionInOut = EaseAlong<ease::cubicInOut>;
using EaseQuarticActionIn = EaseAlong<ease::quarticIn>;
using EaseQuarticActionOut = EaseAlong<ease::quarticOut>;
using EaseQuarticActionInOut = EaseAlong<ease::quarticInOut>;
using EaseQuinticActionIn = EaseAlong<ease::quinticIn>;
using EaseQuinticActionOut = EaseAlong<ease::quinticOut>;
using EaseQuinticActionInOut = EaseAlong<ease::quinticInOut>;
using EaseSineIn = EaseAlong<ease::sineIn>;
using EaseSineOut = EaseAlong<ease::sineOut>;
using EaseSineInOut = EaseAlong<ease::sineInOut>;
using EaseExponentialIn = EaseAlong<ease::exponentialIn>;
using EaseExponentialOut = EaseAlong<ease::exponentialOut>;
using EaseExponentialInOut = EaseAlong<ease::exponentialInOut>;
using EaseCircleActionIn = EaseAlong<ease::circleIn>;
using EaseCircleActionOut = EaseAlong<ease::circleOut>;
using EaseCircleActionInOut = EaseAlong<ease::circleInOut>;
using EaseBackIn = EaseAlong<ease::backIn>;
using EaseBackOut = EaseAlong<ease::backOut>;
using EaseBackInOut = EaseAlong<ease::backInOut>;
using EaseBounceIn = EaseAlong<ease::bounceIn>;
using EaseBounceOut = EaseAlong<ease::bounceOut>;
using EaseBounceInOut = EaseAlong<ease::bounceInOut>;

// The same with a number to choose: a rate, or the period of a swing, which is usually 0.3.
template <ease::ParameterCurve* curve> class EaseWith : public ActionEase {
public:
    // The curve decides what the parameter means: an exponent for the rate curves, a period as a
    // share of the whole duration for the elastic ones.
    static EaseWith* create(ActionInterval* action, float parameter = 0.3f)
    {
        // makeEase() knows nothing of the parameter, so it is set afterwards, unless a null action
        // left no ease to set it on.
        auto* ease = makeEase<EaseWith>(action);
        if (ease)
            ease->parameter = parameter;
        return ease;
    }

    Action* clone() const override { return create(dynamic_cast<ActionInterval*>(inner->clone()), parameter); }
    Action* reverse() const override { return create(dynamic_cast<ActionInterval*>(inner->reverse()), parameter); }
    // EaseIn with a rate of 2 passes on 0.25 at t = 0.5.
    void update(float t) override { inner->update(curve(t, parameter)); }

private:
    // Set by create() before any step; rateOut and the elastic curves divide by it.
    float parameter = 0;
};

using EaseIn = EaseWith<ease::rateIn>;
using EaseOut = EaseWith<ease::rateOut>;
using EaseInOut = EaseWith<ease::rateInOut>;
using EaseElasticIn = EaseWith<ease::elasticIn>;
using EaseElasticOut = EaseWith<ease::elasticOut>;
using EaseElasticInOut = EaseWith<ease::elasticInOut>;

}
