/*
 * Gives new particles their start values and applies gravity in each step. Start() fills the slots
 * of a range and leaves a direction in the velocity, which ApplyStartSpeed() afterwards turns into
 * a real velocity. GenerateProcedural() instead recreates particles from a record of an emission
 * and appends those still alive. Both draw from the module's one generator, so a change in the
 * number or order of draws changes the look of a given seed.
 */
#include "src/engine_ext/particles/modules/initial_module.h"

#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

std::vector<Field> InitialModule::fields()
{
    return {
        { &enabled, "enabled" },
        { &startLifetime, "startLifetime", "InitialModuleLifetime", 0.05f, 100000 },
        { &startSpeed, "startSpeed", "InitialModuleSpeed" },
        { &startColor, "startColor", "InitialModuleColor" },
        { &startSize, "startSize", "InitialModuleSize", 0 },
        { &startRotation, "startRotation", "InitialModuleRotation" },
        { &gravityModifier, "gravityModifier", "InitialModuleGravityModifier" },
        { &inheritVelocity, "inheritVelocity", "InitialModuleInheritVelocity" },
        { &maxNumParticles, "maxNumParticles", "InitialModuleMaxNumParticles", 0 },
    };
}

// One draw decides the colour, size, lifetime and rotation together.
ParticleSystemParticle InitialModule::drawParticle(const Mat4& spawnMatrix, float t, float renderScale)
{
    const uint32_t draw = random.next();
    // The draw keeps 23 bits, so the factor runs from 0 to just below 1.
    const float factor = Xorshift128::mantissaOf(draw) * 0x1p-23f;
    const float lifetime = atLeastZero(Evaluate(startLifetime, t, factor));
    return {
        .position = translationOf(spawnMatrix),
        .velocity = Matrix3x3f(spawnMatrix).columns[2],
        .rotation = Evaluate(startRotation, t, factor),
        .size = atLeastZero(Evaluate(startSize, t, factor)) * renderScale,
        .color = startColor.Evaluate(t, Xorshift128::byteOf(draw)),
        .lifetime = lifetime,
        .startLifetime = lifetime,
    };
}

void InitialModule::Start(
    const ParticleRange& range, const Mat4& spawnMatrix, float cycleTime, const SubEmitterInheritValues& inherited)
{
    // Infinity marks a time that was not inherited. The position in the system's own cycle is used
    // then: 2 seconds into a cycle of 5 give 0.4.
    const float t
        = inherited.normalizedTime != infinity ? inherited.normalizedTime : shareOf(cycleTime, range.settings.lengthInSec);
    const float renderScale = range.settings.GetRenderScale();
    for (size_t i = range.first; i < range.last; ++i) {
        ParticleSystemParticle particle = drawParticle(spawnMatrix, t, renderScale);
        // Both fields take the scaled value, because a new particle has its full lifetime left.
        particle.lifetime = particle.startLifetime *= inherited.lifetime;
        particle.size *= inherited.size;
        particle.rotation += inherited.rotation;
        particle.color = tinted(particle.color, inherited.color);
        // This second draw is stored so that other modules can derive their own repeatable values
        // from it.
        particle.randomSeed = random.next();
        range.particles.set(i, particle);
    }
}

void InitialModule::ApplyStartSpeed(const ParticleRange& range, float cycleTime, Vec3 emitterVelocity) const
{
    const auto& [settings, state, particles, first, last] = range;
    const float t = shareOf(cycleTime, settings.lengthInSec);
    for (size_t i = first; i < last; ++i) {
        // The speed comes from the particle's stored seed and not from the module's generator,
        // whose sequence therefore stays as it was.
        const float speed = Evaluate(startSpeed, t, randomOf(particles.randomSeed[i], RandomOffset::StartSpeed).nextFloat());
        // The global scale applies to the particle's own speed, while the emitter's share is added
        // unscaled.
        particles.velocity[i] = scaled(particles.velocity[i] * speed, settings.globalScale) + emitterVelocity * inheritVelocity;
    }
}

RRP_VECTORS void InitialModule::Update(const ParticleRange& range, float dt) const
{
    const auto [settings, state, particles, first, last] = range;
    // A change in speed below about 0.0001 in this step is skipped, which saves the loop when
    // there is no gravity.
    if (const Vec3 pull = GetGravity(settings, state) * dt; pull.dot(pull) >= 9.99999905e-9f) {
        for (size_t i = first; i < last; ++i)
            particles.velocity[i] += pull;
    }
    // These sums start from zero in each step, so this must run before the modules that add to
    // them.
    std::fill_n(particles.animatedVelocity.data() + first, last - first, Vec3());
    if (particles.usesRotationalSpeed)
        std::fill_n(particles.rotationalSpeed.data() + first, last - first, 0.f);
}

Vec3 InitialModule::GetGravity(const ParticleSystemReadOnlyState& settings, const ParticleSystemState& state) const
{
    const Vec3 gravity = Vec3 { 0, -9.8f * settings.globalScale.y, 0 } * gravityModifier;
    // Particles that move with the node are held in its space, so the downward pull of the world
    // is turned into that space.
    return settings.moveWithTransform ? state.worldToNode.transformDirection(gravity) : gravity;
}

void InitialModule::GenerateProcedural(const ParticleSystemReadOnlyState& settings, ParticleSystemParticles& particles,
    const Mat4& spawnMatrix, const ParticleSystemEmitReplay& replay)
{
    const float t = shareOf(replay.time, settings.lengthInSec);
    for (size_t i = 0; i < replay.count.total; ++i) {
        ParticleSystemParticle particle = drawParticle(spawnMatrix, t, settings.GetRenderScale());
        // The start lifetime stays whole: 5 seconds at an age of 2 leave 3 of 5. At an age of 6
        // the particle is dropped, having used one draw where a kept one uses two.
        particle.lifetime -= replay.ageOf(i);
        if (particle.lifetime < 0)
            continue;
        particle.randomSeed = random.next();
        particles.AddParticle(particle);
    }
}

}
