/*
 * Evaluates, bounds and integrates a value that is a scalar times a constant, a curve or a random
 * blend of two. BuildCurves bakes the scalar into the fast polynomials and records in isOptimized
 * whether they can be used. Evaluate reads them if so, and otherwise goes through evaluateKeys,
 * which applies the scalar itself. The ranges of the integrals come from the same fast forms, or
 * from general ones built for the call.
 */
#include "src/engine_ext/particles/values/min_max_curve.h"

namespace RRP {

namespace {

float constantOf(const AnimationCurve& curve) { return curve.keys().empty() ? 0 : curve.keys().front().value; }

// Without a second curve the upper one also serves as the lower, so a blend between the two gives
// the same value for every random factor.
const AnimationCurve& lowerCurveOf(const MinMaxCurve& curve) { return curve.isRandom() ? curve.minCurve : curve.maxCurve; }

Range unionOf(Range a, Range b) { return { std::min(a.min, b.min), std::max(a.max, b.max) }; }

void addValuesOf(Range& range, const AnimationCurve& curve)
{
    const std::vector<Keyframe>& keys = curve.keys();
    if (!keys.empty())
        CalculateMinMax(range, keys.front().value);
    for (size_t i = 0; i + 1 < keys.size(); ++i) {
        const Cubic segment = segmentOf(curve, i);
        // The curve turns where its derivative, 3a x² + 2b x + c, is 0. Roots count from the left
        // key: 0.2 in a segment that starts at 0.5 is the time 0.7.
        for (const float turn : quadraticRoots(3 * segment.a, 2 * segment.b, segment.c)) {
            if (turn >= 0 && keys[i].time + turn < keys[i + 1].time)
                CalculateMinMax(range, segment(turn));
        }
        CalculateMinMax(range, segment(keys[i + 1].time - keys[i].time));
    }
}

}

MinMaxCurve::MinMaxCurve()
{
    SetPolynomialCurveToValue(maxCurve, polyCurves.max, 1);
    SetPolynomialCurveToValue(minCurve, polyCurves.min, 0);
}

void MinMaxCurve::BuildCurves()
{
    // When the upper curve does not fit, && skips the lower one and polyCurves keep older forms.
    // isOptimized is then false, which keeps Evaluate away from them.
    isOptimized
        = polyCurves.max.BuildOptimizedCurve(maxCurve, scalar) && polyCurves.min.BuildOptimizedCurve(lowerCurveOf(*this), scalar);
}

float MinMaxCurve::evaluateKeys(float t, float random) const
{
    const float upper = maxCurve.Evaluate(t) * scalar;
    // With the scalar 2, curve values 1 and 3 and a random factor of 0.25, this blends 2 and 6 to
    // 3.
    return minMaxState == MinMaxCurveState::TwoCurves ? lerp(minCurve.Evaluate(t) * scalar, upper, random) : upper;
}

MinMaxPolyCurves MinMaxCurve::generalForms() const
{
    MinMaxPolyCurves forms;
    forms.max.BuildCurve(maxCurve, scalar);
    forms.min.BuildCurve(lowerCurveOf(*this), scalar);
    return forms;
}

Range MinMaxCurve::FindMinMax() const
{
    // The range starts inverted, so the first value sets both ends. If it is still inverted below,
    // no curve had a key.
    Range range { infinity, -infinity };
    addValuesOf(range, maxCurve);
    if (isRandom())
        addValuesOf(range, minCurve);
    if (range.min > range.max) // Files may store a constant without any keys.
        return minMaxState == MinMaxCurveState::Constant ? Range { scalar, scalar } : Range {};
    return { range.min * scalar, range.max * scalar };
}

Range MinMaxCurve::FindMinMaxIntegrated() const
{
    // The lambda is generic because the two kinds of forms differ in type. integrated() changes a
    // copy, so polyCurves stay usable by Evaluate.
    const auto find
        = [](const auto& forms) { return unionOf(forms.max.FindMinMaxIntegrated(), forms.min.FindMinMaxIntegrated()); };
    return isOptimized ? find(polyCurves.integrated()) : find(generalForms().integrated());
}

Range MinMaxCurve::FindMinMaxDoubleIntegrated() const
{
    const auto find = [](const auto& forms) {
        return unionOf(forms.max.FindMinMaxDoubleIntegrated(), forms.min.FindMinMaxDoubleIntegrated());
    };
    return isOptimized ? find(polyCurves.doubleIntegrated()) : find(generalForms().doubleIntegrated());
}

float Evaluate(const MinMaxCurve& curve, float t, float random)
{
    if (curve.minMaxState == MinMaxCurveState::Constant)
        return curve.scalar;
    if (curve.minMaxState == MinMaxCurveState::TwoConstants)
        return lerp(curve.scalar * constantOf(curve.minCurve), curve.scalar * constantOf(curve.maxCurve), random);
    // The scalar is already part of these forms and must not be applied again.
    if (curve.isOptimized)
        return lerp(curve.polyCurves.min.Evaluate(t), curve.polyCurves.max.Evaluate(t), random);
    return curve.evaluateKeys(t, random);
}

float CurveGetMaxValue(const MinMaxCurve& curve)
{
    if (curve.minMaxState != MinMaxCurveState::TwoConstants)
        return curve.scalar;
    // Both products are compared, since a negative scalar swaps the order: -2 with the constants 1
    // and 3 gives -2, not -6.
    return std::max(curve.scalar * constantOf(curve.maxCurve), curve.scalar * constantOf(curve.minCurve));
}

bool CurvesSupportProcedural(const MinMaxCurve& curve)
{
    return PolynomialCurve::IsValidCurve(curve.maxCurve) && PolynomialCurve::IsValidCurve(lowerCurveOf(curve));
}

// The general forms are built twice because integrating overwrites their coefficients, and each
// integral has to start from the plain curve.
CurveIntegrals::CurveIntegrals(const MinMaxCurve& curve)
    : integrated(curve.generalForms().integrated())
    , doubleIntegrated(curve.generalForms().doubleIntegrated())
{
}

float CurveIntegrals::once(float t, float random) const
{
    return lerp(integrated.min.EvaluateIntegrated(t), integrated.max.EvaluateIntegrated(t), random);
}

// For a constant 2 at the time 0.5, once gives 1 and twice gives 0.25.
float CurveIntegrals::twice(float t, float random) const
{
    return lerp(doubleIntegrated.min.EvaluateDoubleIntegrated(t), doubleIntegrated.max.EvaluateDoubleIntegrated(t), random);
}

}
