// What can be worked out from the curves without taking steps: all particles in procedural mode, and the bounds.

#include "src/engine_ext/particles/r_particle_system.h"

namespace RRP {

// Without the component, only the blocked flag decides; Play and AwakeFromLoad clear that flag.
bool RParticleSystem::CheckSupportsProcedural() const
{
    const auto* component = getComponent<ProceduralSwitch>(ProceduralSwitch::componentName);
    return !(component && component->getState() == 1) && !state.proceduralBlocked;
}

// Stores no particles, only a record of the emission from which UpdateProcedural can create them
// again at any later age.
void RParticleSystem::StartParticlesProcedural(const Emission& emission)
{
    size_t recorded = 0;
    for (const ParticleSystemEmitReplay& replay : state.emitReplays)
        recorded += replay.count.total;
    // The limit applies to all records together. With 95 recorded and 10 wanted, a limit of 100
    // leaves 5 for the new record; if nothing is left, no record is made.
    const size_t allowed = LimitParticleCount(recorded + emission.count.total);
    if (allowed <= recorded)
        return;
    state.emitReplays.push_back({
        .time = emission.cycleTime,
        .carry = emission.carried.fraction,
        .spacing = emission.carried.interval * emission.step,
        .count = { allowed - recorded, emission.count.continuous },
    });
}

// Builds all particles anew from the records, so nothing carries over from the particles of the
// previous call.
void RParticleSystem::UpdateProcedural()
{
    particles.array_resize(0);
    const Mat4 spawnMatrix = ownSpawnMatrix();
    const Vec3 gravity = initialModule.GetGravity(readOnlyState, state);
    for (size_t k = 0; k < state.emitReplays.size();) {
        ParticleSystemEmitReplay& replay = state.emitReplays[k];
        const size_t first = GetParticleCount();
        initialModule.GenerateProcedural(readOnlyState, particles, spawnMatrix, replay);
        const ParticleRange living = rangeOf(particles, first);
        if (shapeModule.enabled)
            shapeModule.Start(living, spawnMatrix);
        initialModule.ApplyStartSpeed(living, replay.time, {});
        for (size_t i = first; i < living.last; ++i) {
            const float age = replay.ageOf(i - first);
            // This is the closed form for constant acceleration. At age 2, a velocity of 3 and a
            // gravity of -10 give a shift of 6 - 20 = -14 and a new velocity of -17. The position
            // must come first, since it needs the velocity from before gravity.
            particles.position[i] += particles.velocity[i] * age + gravity * (0.5f * age * age);
            particles.velocity[i] += gravity * age;
        }

        // A record that yields no more particles is replaced by the last one, and k stays put so
        // that the moved record gets its turn. Without this the records would pile up and use up
        // the particle limit.
        if (living.last > first) {
            ++k;
        } else {
            replay = state.emitReplays.back();
            state.emitReplays.pop_back();
        }
    }

    if (rotationModule.enabled)
        rotationModule.UpdateProcedural(rangeOf(particles, 0));
    if (velocityModule.enabled)
        velocityModule.UpdateProcedural(rangeOf(particles, 0));
    if (forceModule.enabled)
        forceModule.UpdateProcedural(rangeOf(particles, 0));
}

// The stepped mode has to look at every particle, while the procedural mode derives its box from
// the curves alone.
void RParticleSystem::UpdateBounds()
{
    if (GetParticleCount() == 0) {
        state.bounds = { {}, {} };
    } else if (CheckSupportsProcedural()) {
        state.bounds = proceduralBounds();
    } else {
        // The box starts at the first particle, because an empty box would always draw in the
        // origin. It covers positions only, not the size of the particles.
        AABB box { particles.position[0], particles.position[0] };
        for (size_t i = 1; i < GetParticleCount(); ++i)
            box = { lowest(box.min, particles.position[i]), highest(box.max, particles.position[i]) };
        state.bounds = box;
    }
}

AABB RParticleSystem::proceduralBounds() const
{
    const float lifetime = initialModule.startLifetime.FindMinMax().max, reach = readOnlyState.GetRenderScale() * lifetime;
    const Range speeds = initialModule.startSpeed.FindMinMax(), distances { speeds.min * reach, speeds.max * reach };
    // The 0 stands for particles that have just started. Speeds from 2 to 3 over 2 seconds at
    // scale 1 give distances of 4 to 6 and a box from 0 to 6; speeds from -1 to 3 give -2 to 6.
    const auto [nearest, farthest] = std::minmax({ 0.f, distances.min, distances.max });
    // Without a shape, the start speed is taken to act along the z axis alone.
    AABB box { { 0, 0, nearest }, { 0, 0, farthest } };
    if (shapeModule.enabled)
        shapeModule.CalculateProceduralBounds(box, state.emitterScale, distances);

    // Gravity only counts when it pulls the same way on all three axes.
    const Vec3 fall = initialModule.GetGravity(readOnlyState, state) * (0.5f * lifetime * lifetime);
    if (isAllBelow({}, fall))
        box.max += fall;
    if (isAllBelow(fall, {}))
        box.min += fall;

    // The shifts add up, so the box grows by the extremes of each module: 0 to 6 widened by -1 to
    // 2 becomes -1 to 8.
    const auto widen = [&](const AABB& by) { box = { box.min + by.min, box.max + by.max }; };
    if (velocityModule.enabled)
        widen(velocityModule.CalculateProceduralBounds(state.worldToNode, lifetime));
    if (forceModule.enabled)
        widen(forceModule.CalculateProceduralBounds(state.worldToNode, lifetime));
    return box;
}

}
