#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

namespace {

using EvalMode = ParticleSystemCurveEvalMode;

template <int draw> void drawRandoms(const ParticleBlock& block, RandomOffset offset, ParticleBlock::Values& out)
{
    const uint32_t* seeds = &block.particles.randomSeed[block.first];
    for (size_t i = 0; i < block.count; ++i) {
        Xorshift128 random = randomOf(seeds[i], offset);
        for (int skipped = 0; skipped < draw; ++skipped)
            random.next();
        out[i] = random.nextFloat();
    }
}

}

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

SpeedParameter::SpeedParameter(const ParticleSystemReadOnlyState& settings, Vec2 range)
    : divisors(settings.scaleDivisors())
    , scale(1 / (range.y - range.x))
    , offset(-(range.x * scale))
{
}

ParticleBlock::Values ParticleBlock::ages() const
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

ParticleBlock::Values ParticleBlock::sample(
    const MinMaxCurve& curve, ParticleSystemCurveEvalMode mode, const Values& times, RandomOffset offset, int draw) const
{
    Values values; // first the random factors, where the mode needs them
    if (mode == EvalMode::RandomFastForms || mode == EvalMode::Keyed)
        (draw == 0 ? drawRandoms<0> : draw == 1 ? drawRandoms<1> : drawRandoms<2>)(*this, offset, values);

    const auto [upper, lower] = curve.polyCurves;
    if (mode == EvalMode::Constant) {
        std::fill_n(values.begin(), count, curve.scalar);
    } else if (mode == EvalMode::FastForm) {
        for (size_t i = 0; i < count; ++i)
            values[i] = upper.Evaluate(times[i]);
    } else if (mode == EvalMode::Keyed) {
        for (size_t i = 0; i < count; ++i)
            values[i] = curve.evaluateKeys(times[i], values[i]);
    } else if (curve.minMaxState == MinMaxCurveState::TwoConstants && curve.maxCurve.keys().size() == 1
        && curve.minCurve.keys().size() == 1) {
        for (size_t i = 0; i < count; ++i)
            values[i] = lerp(lower.segments[0].d, upper.segments[0].d, values[i]);
    } else {
        for (size_t i = 0; i < count; ++i)
            values[i] = lerp(lower.Evaluate(times[i]), upper.Evaluate(times[i]), values[i]);
    }
    return values;
}

}
