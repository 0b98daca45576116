/*
 * Works out how many particles are due in one step, from a continuous rate and from timed bursts.
 * Emit() turns the rate into an amount, takeWholeParticles() releases the whole particles and
 * carries the remainder to the next step, and burstsBetween() adds the bursts reached. The
 * remainder lives in the caller's state, so each caller must pass the same state again.
 */
#include "src/engine_ext/particles/modules/emission_module.h"

namespace RRP {

namespace {

size_t takeWholeParticles(ParticleSystemEmissionState& carried, float amount)
{
    // NaN and negative amounts become 0, and the upper limit keeps the conversion to an integer in
    // range.
    amount = std::min(atLeastZero(amount), static_cast<float>(ParticleSystemParticles::mostParticles));
    // With 0.7 carried and an amount of 1.6, due is 2.3: two particles are released, 0.3 is
    // carried on, and the interval is 0.625.
    const float due = carried.fraction + amount, whole = std::trunc(due);
    carried = { .interval = amount < 0.0001f ? 1 : 1 / amount, .fraction = due - whole };
    return static_cast<size_t>(whole);
}

}

std::vector<Field> EmissionModule::fields()
{
    auto& slots = bursts.slots;
    return {
        { &enabled, "enabled", "EmissionModuleEnabled" },
        { &m_Type, "m_Type", "EmissionModuleType" },
        { &rate, "rate", "EmissionModuleRate", 0 },
        { &bursts, nullptr, "EmissionModuleBurst" },
        { &slots[0].count, "cnt0" },
        { &slots[1].count, "cnt1" },
        { &slots[2].count, "cnt2" },
        { &slots[3].count, "cnt3" },
        { &slots[0].time, "time0", nullptr, 0 },
        { &slots[1].time, "time1", nullptr, 0 },
        { &slots[2].time, "time2", nullptr, 0 },
        { &slots[3].time, "time3", nullptr, 0 },
        { &bursts.m_BurstCount, "m_BurstCount", nullptr, 0, 4 },
    };
}

EmitCount EmissionModule::Emit(
    const ParticleSystemReadOnlyState& settings, ParticleSystemEmissionState& carried, const Step& step) const
{
    if (m_Type != OverTime) {
        // The rate counts per unit of distance here, so it is multiplied by the distance covered,
        // dt * speed. Bursts play no part in this mode.
        const float speed = divided(step.velocity, settings.scaleDivisors()).length();
        const size_t count = takeWholeParticles(carried, rateAt(shareOf(step.to, step.length)) * step.dt * speed);
        return { count, count };
    }

    const float from = atLeastZero(step.from), to = atLeastZero(step.to), rateAtEnd = rateAt(shareOf(to, step.length));
    // The cycle has wrapped. In a cycle of 5, a step from 4.9 to 0.1 adds 0.1 at the final rate
    // and 0.1 at the new one. The small excess over the length lets a burst at exactly 5 count.
    if (to < from) {
        const size_t count = takeWholeParticles(carried, to * rateAtEnd + (step.length - from) * rateAt(1));
        return { count + burstsBetween(0, to) + burstsBetween(from, step.length + 0.0002f), count };
    }
    const size_t count = takeWholeParticles(carried, (to - from) * rateAtEnd);
    return { count + burstsBetween(from, to), count };
}

// A burst on the boundary of two steps belongs to the later one only, even when rounding has moved the boundary a little.
size_t EmissionModule::burstsBetween(float from, float to) const
{
    size_t count = 0;
    for (const Burst& burst : bursts.inUse()) {
        // For a burst at 1.0, the step from 0.9 to 1.0 still finds it ahead at its end and skips
        // it; the step from 1.0 to 1.1 counts it.
        const auto isAhead = [&](float time) { return burst.time - time > -0.0001f; };
        if (isAhead(from) && !isAhead(to))
            count += burst.count;
    }
    return count;
}

}
