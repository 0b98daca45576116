/*
 * Wraps actions in eases, chosen by a keyframe's number or by a script's name. Both ways share one
 * table: getEaseAction uses the number as an index, createEaseAction searches for the name, and
 * easingCode turns a name into its number. Instant, linear and the Bezier curve have numbers but
 * no row. Parameters from scripts are brought into a usable range first, while a keyframe's
 * options are passed on as stored, apart from a missing period.
 */
#include "src/quendo/timeline/eases.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/object/log.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

namespace quendo {

// --- The two eases of its own -----------------------------------------------------------------------------------------

Action* EaseBezierByTimeAction::clone() const
{
    // The clone comes back as a plain Action, but an ease needs an interval action, hence the cast
    // and the check. The curve is copied afterwards, as create leaves its points at zero.
    auto* copy = create(dynamic_cast<ActionInterval*>(inner->clone()));
    if (copy)
        copy->points = points;
    return copy;
}

Action* EaseBezierByTimeAction::reverse() const
{
    auto* reversed = create(dynamic_cast<ActionInterval*>(inner->reverse()));
    if (reversed)
        reversed->setBezierParamer(points[3], points[2], points[1], points[0]);
    return reversed;
}

void EaseBezierByTimeAction::update(float t) { inner->update(ease::bezierByTime(points[0], points[1], points[2], points[3], t)); }

namespace {

// --- The engine's, by number and name ---------------------------------------------------------------------------------

enum class Parameter { None, Rate, Period };

struct NamedEase {
    const char* scriptName;
    Parameter parameter;
    ActionInterval* (*wrap)(ActionInterval*, float);
};

// Takes and ignores the number, so that eases with and without a parameter fit the same function
// pointer in the table.
template <typename Ease> ActionInterval* wrapped(ActionInterval* action, float) { return Ease::create(action); }
template <typename Ease> ActionInterval* wrappedWith(ActionInterval* action, float value) { return Ease::create(action, value); }

// Row i of the table has the code firstNamed + i: "EaseIn" is 2, "EaseSineOut" in row 13 is 15,
// and the last row is 34, just below bezier.
constexpr int instant = 0, linear = 1, firstNamed = 2, bezier = 35;

// The order of the rows gives the codes that keyframes store. Moving or inserting a row would
// change the ease of existing timelines.
constexpr NamedEase named[] = {
    { "EaseIn", Parameter::Rate, wrappedWith<EaseIn> },
    { "EaseOut", Parameter::Rate, wrappedWith<EaseOut> },
    { "EaseInOut", Parameter::Rate, wrappedWith<EaseInOut> },
    { "EasingElasticIn", Parameter::Period, wrappedWith<EaseElasticIn> },
    { "EasingElasticOut", Parameter::Period, wrappedWith<EaseElasticOut> },
    { "EasingElasticInOut", Parameter::Period, wrappedWith<EaseElasticInOut> },
    { "EasingBounceIn", Parameter::None, wrapped<EaseBounceIn> },
    { "EasingBounceOut", Parameter::None, wrapped<EaseBounceOut> },
    { "EasingBounceInOut", Parameter::None, wrapped<EaseBounceInOut> },
    { "EasingBackIn", Parameter::None, wrapped<EaseBackIn> },
    { "EasingBackOut", Parameter::None, wrapped<EaseBackOut> },
    { "EasingBackInOut", Parameter::None, wrapped<EaseBackInOut> },
    { "EaseSineIn", Parameter::None, wrapped<EaseSineIn> },
    { "EaseSineOut", Parameter::None, wrapped<EaseSineOut> },
    { "EaseSineInOut", Parameter::None, wrapped<EaseSineInOut> },
    { "EaseExponentialIn", Parameter::None, wrapped<EaseExponentialIn> },
    { "EaseExponentialOut", Parameter::None, wrapped<EaseExponentialOut> },
    { "EaseExponentialInOut", Parameter::None, wrapped<EaseExponentialInOut> },
    { "EaseCircleActionIn", Parameter::None, wrapped<EaseCircleActionIn> },
    { "EaseCircleActionOut", Parameter::None, wrapped<EaseCircleActionOut> },
    { "EaseCircleActionInOut", Parameter::None, wrapped<EaseCircleActionInOut> },
    { "EaseQuadraticActionIn", Parameter::None, wrapped<EaseQuadraticActionIn> },
    { "EaseQuadraticActionOut", Parameter::None, wrapped<EaseQuadraticActionOut> },
    { "EaseQuadraticActionInOut", Parameter::None, wrapped<EaseQuadraticActionInOut> },
    { "EaseCubicActionIn", Parameter::None, wrapped<EaseCubicActionIn> },
    { "EaseCubicActionOut", Parameter::None, wrapped<EaseCubicActionOut> },
    { "EaseCubicActionInOut", Parameter::None, wrapped<EaseCubicActionInOut> },
    { "EaseQuarticActionIn", Parameter::None, wrapped<EaseQuarticActionIn> },
    { "EaseQuarticActionOut", Parameter::None, wrapped<EaseQuarticActionOut> },
    { "EaseQuarticActionInOut", Parameter::None, wrapped<EaseQuarticActionInOut> },
    { "EaseQuinticActionIn", Parameter::None, wrapped<EaseQuinticActionIn> },
    { "EaseQuinticActionOut", Parameter::None, wrapped<EaseQuinticActionOut> },
    { "EaseQuinticActionInOut", Parameter::None, wrapped<EaseQuinticActionInOut> },
};
// Stops the build when rows are added or removed without moving bezier, which keeps the index in
// getEaseAction within the table. Two swapped rows would pass unnoticed.
static_assert(std::size(named) == bezier - firstNamed);

// Zero, negative and non-finite values take the default, a rate of 2 or a period of 0.3; the rest
// is clamped. A rate of 25 becomes 10 and 0.05 becomes 0.1, but infinity becomes 2, because it is
// set to 0 before the clamp.
float scriptParameter(Parameter kind, float value)
{
    if (!std::isfinite(value))
        value = 0;
    switch (kind) {
    case Parameter::Rate: return std::clamp(value > 0 ? value : 2.0f, 0.1f, 10.0f);
    case Parameter::Period: return std::clamp(value > 0 ? value : 0.3f, 0.01f, 5.0f);
    default: return 0;
    }
}

}

int easingCode(const std::string& scriptName)
{
    for (size_t i = 0; i < std::size(named); ++i) {
        if (scriptName == named[i].scriptName)
            return firstNamed + static_cast<int>(i);
    }
    // Names without a row end here too, so the result is never instant or bezier.
    return linear;
}

ActionInterval* getEaseAction(ActionInterval* action, int code, const std::array<float, 4>& options)
{
    if (code == linear || dynamic_cast<Sequence*>(action))
        return action;
    if (code == instant)
        return KIVEaseInstant::create(action);
    if (code == bezier) {
        auto* ease = EaseBezierByTimeAction::create(action);
        ease->setBezierParamer(options[0], options[1], options[2], options[3]);
        return ease;
    }
    // Must come before the table is indexed. Bezier has returned already, so the codes that pass
    // are 2 to 34, rows 0 to 32.
    if (code < firstNamed || code > bezier) {
        log("KIVReader: Unknown easing type %d", code);
        return action;
    }
    const NamedEase& ease = named[code - firstNamed];
    // A keyframe without options has a period of 0, which no wave can have.
    const bool lacksPeriod = ease.parameter == Parameter::Period && options[0] == 0;
    // Only a missing period is replaced, by 0.3. A rate goes in unclamped: 25 stays 25 here, while
    // a script's 25 would become 10.
    return ease.wrap(action, lacksPeriod ? scriptParameter(ease.parameter, 0) : options[0]);
}

}

// Searches the table itself instead of going through the code, so that the parameter passes
// scriptParameter. Unlike getEaseAction, it also wraps a sequence.
ActionInterval* BTCurveActionFactory::createEaseAction(ActionInterval* action, const std::string& name, float parameter)
{
    if (!action)
        return nullptr;
    for (const auto& ease : quendo::named) {
        if (name == ease.scriptName)
            return ease.wrap(action, quendo::scriptParameter(ease.parameter, parameter));
    }
    return action;
}
