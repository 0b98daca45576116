/*
 * Turns particles by curves over their age or their speed. The Update methods add to
 * rotationalSpeed, and only if the particles use it, while UpdateProcedural adds a finished angle
 * to rotation straight from the age. Both add to what is there, so the start values must be in
 * place before.
 */
#include "src/engine_ext/particles/modules/rotation_modules.h"

#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

namespace {

template <typename Times> void addSpin(const ParticleRange& range, const MinMaxCurve& curve, RandomOffset offset, Times timesOf)
{
    if (!range.particles.usesRotationalSpeed)
        return;
    forEachBlock(range.particles, range.first, range.last, [&](const ParticleBlock block) {
        const ParticleBlock::Values speeds = block.sample(curve, timesOf, offset);
        for (size_t i = 0; i < block.count; ++i)
            range.particles.rotationalSpeed[block.first + i] += speeds[i];
    });
}

}

std::vector<Field> RotationModule::fields()
{
    return {
        { &enabled, "enabled", "RotationModuleEnabled" },
        { &curve, "curve", "RotationModuleRate" },
    };
}

RRP_VECTORS void RotationModule::Update(const ParticleRange& range) const
{
    addSpin(range, curve, RandomOffset::Rotation, byAge);
}

void RotationModule::UpdateProcedural(const ParticleRange& range) const
{
    const CurveIntegrals integrals(curve);
    ParticleSystemParticles& particles = range.particles;
    // The same seed and offset give a particle the same random number at each call, so its angle
    // follows one curve throughout.
    for (size_t i = range.first; i < range.last; ++i) {
        const float t = normalizedAge(particles.lifetime[i], particles.startLifetime[i]);
        const float random = randomOf(particles.randomSeed[i], RandomOffset::Rotation).nextFloat();
        // The integral runs over the normalized age, so the lifetime turns it into degrees. A
        // constant 90 with a lifetime of 4 at half its age gives 45 * 4 = 180.
        particles.rotation[i] += particles.startLifetime[i] * integrals.once(t, random);
    }
}

std::vector<Field> RotationBySpeedModule::fields()
{
    return {
        { &enabled, "enabled", "RotationBySpeedModuleEnabled" },
        { &curve, "curve", "RotationBySpeedModuleCurve" },
        { &range, "range", "RotationBySpeedModuleRange" },
    };
}

void RotationBySpeedModule::Update(const ParticleRange& particleRange) const
{
    const SpeedParameter parameter(particleRange.settings, range);
    addSpin(
        particleRange, curve, RandomOffset::RotationBySpeed, [&](const ParticleBlock& block) { return block.speeds(parameter); });
}

}
