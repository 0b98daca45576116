/*
 * Works out ages, speeds and curve values for a block of up to 256 particles, one value for each
 * particle. evalModeOf first classes a curve, and the mode then tells whether random factors and
 * times are needed. The factors lie in the same array that evaluate overwrites with its results,
 * so drawing has to come first and the factors are gone afterwards.
 */
#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

using EvalMode = ParticleSystemCurveEvalMode;

// A constant is tested first because it needs neither fast forms nor keys. Without isOptimized the
// keys are evaluated, whether the curve is random or not.
ParticleSystemCurveEvalMode evalModeOf(const MinMaxCurve& curve)
{
    if (curve.minMaxState == MinMaxCurveState::Constant)
        return EvalMode::Constant;
    if (!curve.isOptimized)
        return EvalMode::Keyed;
    return curve.isRandom() ? EvalMode::RandomFastForms : EvalMode::FastForm;
}

float evaluateAs(ParticleSystemCurveEvalMode mode, const MinMaxCurve& curve, float t, float random)
{
    switch (mode) {
    case EvalMode::Constant: return curve.scalar;
    case EvalMode::FastForm: return curve.polyCurves.max.Evaluate(t);
    case EvalMode::RandomFastForms: return lerp(curve.polyCurves.min.Evaluate(t), curve.polyCurves.max.Evaluate(t), random);
    default: return curve.evaluateKeys(t, random);
    }
}

// Keyed is included because evaluateKeys is handed a factor in any case.
bool needsRandom(ParticleSystemCurveEvalMode mode) { return mode == EvalMode::RandomFastForms || mode == EvalMode::Keyed; }

static bool isBetweenConstants(const MinMaxCurve& curve)
{
    return curve.minMaxState == MinMaxCurveState::TwoConstants && curve.maxCurve.keys().size() == 1
        && curve.minCurve.keys().size() == 1;
}

bool dependsOnTime(const MinMaxCurve& curve, ParticleSystemCurveEvalMode mode)
{
    return mode != EvalMode::Constant && !(mode == EvalMode::RandomFastForms && isBetweenConstants(curve));
}

// For a range from 2 to 6, scale is 0.25 and offset is -0.5, so speed 4 gives 4 * 0.25 - 0.5 =
// 0.5. offset is computed from scale, which must stay declared before it.
SpeedParameter::SpeedParameter(const ParticleSystemReadOnlyState& settings, Vec2 range)
    : divisors(settings.scaleDivisors())
    , scale(1 / (range.y - range.x))
    , offset(-(range.x * scale))
{
}

RRP_VECTORS ParticleBlock::Values ParticleBlock::ages() const
{
    Values values;
    const float *lifetime = &particles.lifetime[first], *startLifetime = &particles.startLifetime[first];
    for (size_t i = 0; i < count; ++i)
        values[i] = normalizedAge(lifetime[i], startLifetime[i]);
    return values;
}

ParticleBlock::Values ParticleBlock::speeds(SpeedParameter parameter) const
{
    Values values;
    for (size_t i = 0; i < count; ++i)
        values[i] = parameter(particles.totalVelocity(first + i));
    return values;
}

RRP_VECTORS void ParticleBlock::draw(RandomOffset offset, Values& values) const
{
    const uint32_t* seeds = &particles.randomSeed[first];
    for (size_t i = 0; i < count; ++i)
        values[i] = randomOf(seeds[i], offset).nextFloat();
}

RRP_VECTORS void ParticleBlock::drawTriples(RandomOffset offset, Values& x, Values& y, Values& z) const
{
    const uint32_t* seeds = &particles.randomSeed[first];
    for (size_t i = 0; i < count; ++i) {
        // One generator gives all three axes, so the order of the draws decides which axis gets
        // which number.
        Xorshift128 random = randomOf(seeds[i], offset);
        x[i] = random.nextFloat();
        y[i] = random.nextFloat();
        z[i] = random.nextFloat();
    }
}

RRP_VECTORS void ParticleBlock::evaluate(const MinMaxCurve& curve, EvalMode mode, const Values& times, Values& values) const
{
    // This binds in the declaration order of polyCurves, so the max form has to come first there
    // to agree with evaluateAs.
    const auto [upper, lower] = curve.polyCurves;
    if (mode == EvalMode::Constant) {
        std::fill_n(values.begin(), count, curve.scalar);
    } else if (mode == EvalMode::FastForm) {
        for (size_t i = 0; i < count; ++i)
            values[i] = upper.Evaluate(times[i]);
    } else if (mode == EvalMode::Keyed) {
        for (size_t i = 0; i < count; ++i)
            values[i] = curve.evaluateKeys(times[i], values[i]);
    } else if (isBetweenConstants(curve)) {
        // times is not read here, which is why dependsOnTime lets sample pass zeros instead of
        // working them out.
        for (size_t i = 0; i < count; ++i)
            values[i] = lerp(lower.segments[0].d, upper.segments[0].d, values[i]);
    } else {
        for (size_t i = 0; i < count; ++i)
            values[i] = lerp(lower.Evaluate(times[i]), upper.Evaluate(times[i]), values[i]);
    }
}

}
