/*
 * Turns keyed curves into cubic pieces and finds their first and second integrals, with the ranges
 * of both. Each piece counts time from its own start. Its integral is stored as a cubic again,
 * with a factor x, or x² for the second integral, taken out and multiplied back on evaluation. The
 * general form caches what has built up before each piece, while the fast form needs only
 * integralAtSplit. Some of these sums need the plain coefficients and others the integrated ones,
 * so the order of steps inside the integrating methods matters.
 */
#include "src/engine_ext/particles/values/polynomial_curve.h"

namespace RRP {

namespace {

// An integral turns where the curve itself is 0, so its extremes lie there or at the segment's end.
template <typename Form> void addTurningPoints(Range& range, const Form& form, const Cubic& integrated, float start, float end)
{
    // Integrating divided the coefficients by 4, 3, 2 and 1, so these factors restore the plain
    // curve, whose roots are wanted.
    for (const float root : CubicPolynomialRootsGeneric(4 * integrated.a, 3 * integrated.b, 2 * integrated.c, integrated.d)) {
        // Roots count from the segment's start. Those outside the segment belong to the cubic's
        // continuation, which the curve does not follow.
        if (start + root >= start && start + root < end)
            CalculateMinMax(range, form.EvaluateIntegrated(start + root));
    }
    CalculateMinMax(range, form.EvaluateIntegrated(end));
}

// Probes the times 0.05, 0.1 and so on up to about 1 instead of solving for the turns, so an
// extreme between two samples is only approximated.
template <typename Form> Range sampleDoubleIntegrated(const Form& form)
{
    Range range;
    float t = 0;
    for (int sample = 0; sample < 20; ++sample)
        CalculateMinMax(range, form.EvaluateDoubleIntegrated(t += 0.05f));
    return range;
}

}

// --- The fast form ----------------------------------------------------------------------------------------------------

bool OptimizedPolynomialCurve::BuildOptimizedCurve(const AnimationCurve& curve, float scale)
{
    if (!IsValidPolynomialCurve(curve))
        return false;
    const std::vector<Keyframe>& keys = curve.keys();
    *this = {};
    // A curve without keys passes the check too and keeps the zero segments of the reset, so it
    // evaluates to 0.
    if (keys.size() == 1)
        segments.fill({ .d = keys[0].value * scale });
    // With two keys splitTime stays 1, so the first segment covers all times up to 1.
    if (keys.size() >= 2)
        segments.fill(segmentOf(curve, 0) * scale);
    if (keys.size() == 3) {
        // This segment's cubic starts at the middle key, which is why evaluation subtracts
        // splitTime from the time.
        segments[1] = segmentOf(curve, 1) * scale;
        splitTime = keys[1].time;
    }
    return true;
}

void OptimizedPolynomialCurve::Integrate() { segments = { segments[0].integrated(), segments[1].integrated() }; }

float OptimizedPolynomialCurve::EvaluateIntegrated(float t) const
{
    // u is the time spent in the first segment and v that in the second. With a constant 2, a
    // split at 0.5 and t = 0.75, they are 0.5 and 0.25, and the result is 1 + 0.5 = 1.5.
    const float u = std::min(t, splitTime), v = std::max(t - splitTime, 0.f);
    return u * segments[0](u) + v * segments[1](v);
}

Range OptimizedPolynomialCurve::FindMinMaxIntegrated() const
{
    Range range;
    addTurningPoints(range, *this, segments[0], 0, splitTime);
    addTurningPoints(range, *this, segments[1], splitTime, 1);
    return range;
}

void OptimizedPolynomialCurve::DoubleIntegrate()
{
    // This must come before the segments are replaced, because it integrates the plain first
    // segment.
    integralAtSplit = splitTime * segments[0].integrated()(splitTime);
    segments = { segments[0].doubleIntegrated(), segments[1].doubleIntegrated() };
}

float OptimizedPolynomialCurve::EvaluateDoubleIntegrated(float t) const
{
    const float u = std::min(t, splitTime), v = std::max(t - splitTime, 0.f);
    // The last term carries on the first integral reached at the split. With a constant 2, a split
    // at 0.5 and t = 1, the sum is 0.25 + 0.25 + 0.5 = 1.
    return u * u * segments[0](u) + v * v * segments[1](v) + v * integralAtSplit;
}

Range OptimizedPolynomialCurve::FindMinMaxDoubleIntegrated() const { return sampleDoubleIntegrated(*this); }

bool IsValidPolynomialCurve(const AnimationCurve& curve)
{
    const size_t count = curve.keys().size();
    const auto [first, last] = curve.GetRange();
    // Fewer than two keys fit at whatever time they have, because they make a constant.
    return count < 2 || (count <= 3 && std::abs(first) < 0.0001f && std::abs(last - 1) < 0.0001f);
}

void ConstrainToPolynomialCurve(AnimationCurve& curve)
{
    std::vector<Keyframe> keys = curve.keys();
    // Keys after the third are dropped, then the last one left moves to 1: keys at 0, 0.2, 0.6 and
    // 1 become 0, 0.2 and 1.
    keys.resize(std::min<size_t>(keys.size(), 3));
    if (keys.size() > 1) {
        keys.front().time = 0;
        keys.back().time = 1;
    }
    curve.Assign(std::move(keys));
}

void SetPolynomialCurveToValue(AnimationCurve& curve, OptimizedPolynomialCurve& fast, float value)
{
    curve.Assign({ { 0, value }, { 1, value } });
    fast.BuildOptimizedCurve(curve, 1);
}

void SetPolynomialCurveToLinear(AnimationCurve& curve, OptimizedPolynomialCurve& fast)
{
    // Slopes of 1 at both ends make the cubic a straight line. The default flat slopes would ease
    // in and out.
    curve.Assign({ { .time = 0, .value = 0, .outSlope = 1 }, { .time = 1, .value = 1, .inSlope = 1 } });
    fast.BuildOptimizedCurve(curve, 1);
}

// --- The general form -------------------------------------------------------------------------------------------------

bool PolynomialCurve::IsValidCurve(const AnimationCurve& curve)
{
    const size_t count = curve.keys().size();
    // A first key after 0 or a last key before 1 costs one more constant segment. Seven keys from
    // 0.1 to 0.9 need 6 + 2 = 8 and fit, eight need 9 and do not.
    return count < 2 || count - 1 + (curve.GetRange().min != 0) + (curve.GetRange().max != 1) <= mostSegments;
}

void PolynomialCurve::BuildCurve(const AnimationCurve& curve, float scale)
{
    *this = {};
    // Each of the three ways appends at least one segment, so the index segmentCount - 1 below is
    // valid.
    if (curve.keys().size() < 2)
        append({ .d = curve.Evaluate(0) }, 1);
    else if (IsValidCurve(curve))
        appendKeys(curve);
    else
        appendSamples(curve);
    times[segmentCount - 1] = 1.01f; // A time that rounding took past 1 still finds a segment.
    for (Cubic& segment : segments)
        segment = segment * scale;
}

// Nothing checks for room here: callers stay within mostSegments and append in ascending time, as
// a segment starts where the one before it ends.
void PolynomialCurve::append(const Cubic& segment, float end)
{
    segments[segmentCount] = segment;
    times[segmentCount++] = end;
}

void PolynomialCurve::appendKeys(const AnimationCurve& curve)
{
    const std::vector<Keyframe>& keys = curve.keys();
    if (keys.front().time != 0)
        append({ .d = keys.front().value }, keys.front().time);
    for (size_t i = 0; i + 1 < keys.size(); ++i)
        append(segmentOf(curve, i), keys[i + 1].time);
    if (keys.back().time != 1)
        append({ .d = keys.back().value }, 1);
}

void PolynomialCurve::appendSamples(const AnimationCurve& curve)
{
    constexpr float width = 1.f / mostSegments;
    for (float start = 0; segmentCount < mostSegments; start += width) {
        // Straight lines join the samples at steps of 0.125. EvaluateClamp is needed because a
        // repeating curve could wrap at the time 1 and give its start value.
        const float value = curve.EvaluateClamp(start);
        append({ .c = (curve.EvaluateClamp(start + width) - value) / width, .d = value }, start + width);
    }
}

size_t PolynomialCurve::segmentAt(float t) const
{
    size_t segment = 0;
    // An end time belongs to the segment that it closes: with the ends 0.5 and 1.01, 0.5 gives 0,
    // 0.6 gives 1 and 1.2 gives 2, which is segmentCount.
    while (segment < segmentCount && times[segment] < t)
        ++segment;
    return segment;
}

void PolynomialCurve::GenerateIntegrationCache()
{
    for (size_t k = 0; k + 1 < segmentCount; ++k) {
        const float length = times[k] - startOf(k);
        // Reads the plain coefficients, so it has to run before they are integrated. Entry 0 stays
        // 0, as nothing has built up there.
        integrationCache[k + 1] = integrationCache[k] + length * segments[k].integrated()(length);
    }
}

void PolynomialCurve::Integrate()
{
    GenerateIntegrationCache();
    for (Cubic& segment : segments)
        segment = segment.integrated();
}

float PolynomialCurve::EvaluateIntegrated(float t) const
{
    const size_t k = segmentAt(t);
    const float x = t - startOf(k);
    // Beyond the last segment the result is a fixed 1. For a curve that is 2 up to 0.5 and 4 after
    // it, t = 0.75 gives 1 + 0.25 * 4 = 2.
    return k < segmentCount ? integrationCache[k] + x * segments[k](x) : 1;
}

Range PolynomialCurve::FindMinMaxIntegrated() const
{
    Range range;
    for (size_t k = 0; k < segmentCount; ++k)
        addTurningPoints(range, *this, segments[k], startOf(k), times[k]);
    return range;
}

void PolynomialCurve::GenerateDoubleIntegrationCache()
{
    float sum = 0;
    for (size_t k = 0; k < segmentCount; ++k) {
        doubleIntegrationCache[k] = sum;
        const float length = atLeastZero(times[k] - startOf(k));
        // Unlike the first cache, this one needs the segments already integrated twice, and
        // integrationCache filled.
        sum += length * length * segments[k](length) + length * integrationCache[k];
    }
}

void PolynomialCurve::DoubleIntegrate()
{
    GenerateIntegrationCache();
    for (Cubic& segment : segments)
        segment = segment.doubleIntegrated();
    GenerateDoubleIntegrationCache();
}

float PolynomialCurve::EvaluateDoubleIntegrated(float t) const
{
    const size_t k = segmentAt(t);
    const float x = t - startOf(k);
    // For the curve that is 2 up to 0.5 and 4 after it, t = 1 gives 0.25 + 0.5 * 1 + 0.25 * 2 =
    // 1.25.
    return k < segmentCount ? doubleIntegrationCache[k] + x * integrationCache[k] + x * x * segments[k](x) : 1;
}

Range PolynomialCurve::FindMinMaxDoubleIntegrated() const { return sampleDoubleIntegrated(*this); }

}
