// The modules work on blocks of neighbouring particles. Each input and each curve is worked out for a whole block by a
// loop without branches, which the compiler turns into vector instructions, and the results stay in the fastest cache.
#pragma once

#include "src/engine_ext/particles/math/random.h"
#include "src/engine_ext/particles/state/particles.h"
#include "src/engine_ext/particles/state/system_state.h"

namespace RRP {

// How a curve is evaluated. It is chosen once for all particles.
enum class ParticleSystemCurveEvalMode { Constant, FastForm, RandomFastForms, Keyed };
ParticleSystemCurveEvalMode evalModeOf(const MinMaxCurve& curve);
float evaluateAs(ParticleSystemCurveEvalMode mode, const MinMaxCurve& curve, float t, float random);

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

    // The curve's value for each particle. The three axes of a module take the draws 0, 1 and 2 of one offset.
    Values sample(
        const MinMaxCurve& curve, ParticleSystemCurveEvalMode mode, const Values& times, RandomOffset offset, int draw = 0) const;
    Values sample(const MinMaxCurve& curve, const Values& times, RandomOffset offset) const
    {
        return sample(curve, evalModeOf(curve), times, offset);
    }

    const ParticleSystemParticles& particles;
    size_t first, count;
};

template <typename Function>
void forEachBlock(const ParticleSystemParticles& particles, size_t first, size_t last, Function function)
{
    for (; first < last; first += ParticleBlock::capacity)
        function(ParticleBlock { particles, first, std::min(last - first, ParticleBlock::capacity) });
}

}
