// The modules work on blocks of neighbouring particles. Each input and each curve is worked out for a whole block by a
// loop without branches, which the compiler turns into vector instructions, and the results stay in the fastest cache.
#pragma once

#include "src/engine_ext/particles/math/random.h"
#include "src/engine_ext/particles/state/particles.h"
#include "src/engine_ext/particles/state/system_state.h"

// Compiles a loop over particles twice, also for processors with 256 bit vectors; each takes the one that suits it. Those
// instructions fuse nothing, so the results are the same to the bit.
#if defined(__x86_64__) && !defined(__clang__)
#define RRP_VECTORS [[gnu::target_clones("avx2", "default"), gnu::flatten]]
#else
#define RRP_VECTORS
#endif

namespace RRP {

// How a curve is evaluated. It is chosen once for all particles.
enum class ParticleSystemCurveEvalMode { Constant, FastForm, RandomFastForms, Keyed };
ParticleSystemCurveEvalMode evalModeOf(const MinMaxCurve& curve);
float evaluateAs(ParticleSystemCurveEvalMode mode, const MinMaxCurve& curve, float t, float random);
bool needsRandom(ParticleSystemCurveEvalMode mode);
bool dependsOnTime(const MinMaxCurve& curve, ParticleSystemCurveEvalMode mode);

// Maps the speeds of a range to the times from 0 to 1 of a curve or gradient.
class SpeedParameter {
public:
    SpeedParameter(const ParticleSystemReadOnlyState& settings, Vec2 range);
    float operator()(Vec3 velocity) const { return clamp01(divided(velocity, divisors).length() * scale + offset); }

private:
    Vec3 divisors;
    float scale, offset;
};

struct ParticleBlock {
    static constexpr size_t capacity = 256;
    using Values = std::array<float, capacity>; // Only the first `count` are set.

    Values ages() const;
    Values speeds(SpeedParameter parameter) const;

    // The curve's value for each particle. `timesOf` gives, for a block, where on the curve its particles are; a curve that is
    // the same everywhere does not ask it.
    template <typename Times> Values sample(const MinMaxCurve& curve, Times timesOf, RandomOffset offset) const;

    // The same in parts, for the curves of three axes, which take three draws of one offset.
    void draw(RandomOffset offset, Values& values) const;
    void drawTriples(RandomOffset offset, Values& x, Values& y, Values& z) const;
    // Takes the random factors out of `values`, where the mode needs them, and puts the curve's values there.
    void evaluate(const MinMaxCurve& curve, ParticleSystemCurveEvalMode mode, const Values& times, Values& values) const;

    const ParticleSystemParticles& particles;
    size_t first, count;
};

inline ParticleBlock::Values byAge(const ParticleBlock& block) { return block.ages(); }

template <typename Times>
ParticleBlock::Values ParticleBlock::sample(const MinMaxCurve& curve, Times timesOf, RandomOffset offset) const
{
    const ParticleSystemCurveEvalMode mode = evalModeOf(curve);
    Values values;
    if (needsRandom(mode))
        draw(offset, values);
    evaluate(curve, mode, dependsOnTime(curve, mode) ? timesOf(*this) : Values(), values);
    return values;
}

template <typename Function>
void forEachBlock(const ParticleSystemParticles& particles, size_t first, size_t last, Function function)
{
    for (; first < last; first += ParticleBlock::capacity)
        function(ParticleBlock { particles, first, std::min(last - first, ParticleBlock::capacity) });
}

}
