// One frame of a particle system: time, emission, movement and death.

#include "src/engine_ext/particles/math/transform.h"
#include "src/engine_ext/particles/r_particle_system.h"
#include "src/engine_ext/particles/state/particle_block.h"

namespace RRP {

namespace {

constexpr float shortestStep = 0.00001f, longestStep = 0.03f;
constexpr float longestFrame = 10; // Without it, an absurd speed would take steps for ever.

RRP_VECTORS void moveParticles(const ParticleRange& range, float dt)
{
    const auto [settings, state, particles, first, last] = range;
    for (size_t i = first; i < last; ++i)
        particles.position[i] += particles.totalVelocity(i) * dt;
    if (!particles.usesRotationalSpeed)
        return;
    for (size_t i = first; i < last; ++i)
        particles.rotation[i] += particles.rotationalSpeed[i] * dt;
}

}

// --- Before the steps -------------------------------------------------------------------------------------------------

void RParticleSystem::Update0(float dt)
{
    // This is read before followNode replaces the matrix, since the emitter's velocity is the way
    // between the two places divided by dt: 3 units in 0.1 give 30.
    const Vec3 before = translationOf(state.nodeToWorld);
    followNode();
    // Particles that move with the node are carried along already, so their emitter velocity is
    // zero. In a paused or very short frame the last value stays.
    if (dt > 0.0001f && state.playing)
        state.emitterVelocity = readOnlyState.moveWithTransform ? Vec3() : divided(translationOf(state.nodeToWorld) - before, dt);

    AddStagingBuffer();
    SetupSubEmitters();
    // Both buffers need the same optional arrays, as the staging one is merged into the other.
    for (ParticleSystemParticles* buffer : { &particles, &stagingParticles }) {
        if (rotationModule.enabled || rotationBySpeedModule.enabled)
            buffer->SetUsesRotationalSpeed();
        if (!birthSubEmitters.empty())
            buffer->SetUsesEmitAccumulator(birthSubEmitters.size());
    }
}

void RParticleSystem::followNode()
{
    readOnlyState.SetGlobalScale(*this);
    state.emitterScale = readOnlyState.globalScale;
    state.nodeToWorld = Transform::GetLocalToWorldMatrixNoScale(*this);
    state.worldToNode = state.nodeToWorld.inversed();
}

// --- The steps --------------------------------------------------------------------------------------------------------

void RParticleSystem::Update1(float dt, Mode mode)
{
    const float time = std::min(atLeastZero(readOnlyState.speed * dt), longestFrame);
    // The time is cut into equal steps no longer than the longest: 0.1 gives ceil(3.33) = 4 steps
    // of 0.025.
    const float step = time <= longestStep ? time : time / std::ceil(time / longestStep);
    // A speed of 0 or below also ends here, with no time added to pendingTime and the bounds left
    // as they were.
    if (step < shortestStep)
        return;

    if (state.playing) {
        state.pendingTime += time;
        if (GetIsDistanceEmitter()) { // It follows the node, which moves once a frame, and goes on after Stop.
            // The range may wrap: from 4.9 with 0.2 pending and a length of 5, it ends at 0.1. A
            // length of 0 is kept away from fmod, which would give NaN.
            const float end = state.pendingTime + state.cycleTime, length = readOnlyState.lengthInSec;
            const float to = readOnlyState.looping && length > 0 ? std::fmod(end, length) : std::min(end, length);
            StartParticles(particles, EmitFromModules(state.cycleTime, to, time));
        }
        Update1Incremental(step, mode);
        if (mode == Mode::Procedural)
            UpdateProcedural();
    }
    UpdateBounds();
}

void RParticleSystem::Update1Incremental(float step, Mode mode)
{
    // A delay of 0.5 with 0.2 pending leaves 0.3 and nothing to simulate. If 0.4 is pending next,
    // the delay ends and 0.1 is left for the steps.
    if (const float delay = state.delayLeft; delay > 0) {
        state.delayLeft = atLeastZero(delay - state.pendingTime);
        state.pendingTime = atLeastZero(state.pendingTime - delay);
    }

    // Four pending steps count 3, 2, 1, 0. takeFirstSteps uses the number to put particles where
    // the emitter was at that step, as the node already stands at its place for the frame. Time
    // short of a step waits in pendingTime.
    for (float stepsLeft = std::trunc(state.pendingTime / step) - 1; state.pendingTime >= step; --stepsLeft) {
        const float from = state.cycleTime;
        state.Tick(readOnlyState, step);
        if (!readOnlyState.looping && state.cycleTime >= readOnlyState.lengthInSec)
            state.stopEmitting = true;

        // Living particles advance before new ones are added, or the newborn would get this whole
        // step on top of the part that takeFirstSteps gives them.
        if (mode == Mode::Incremental)
            UpdateModulesIncremental(step);
        for (ParticleSystemEmitReplay& replay : state.emitReplays)
            replay.age += step;

        if (!GetIsDistanceEmitter() && !state.stopEmitting) {
            Emission emission = EmitFromModules(from, state.cycleTime, step);
            emission.stepsLeft = stepsLeft;
            mode == Mode::Procedural ? StartParticlesProcedural(emission) : StartParticles(particles, emission);
        }
        state.pendingTime -= step;
        AddStagingBuffer();
    }
}

RParticleSystem::Emission RParticleSystem::EmitFromModules(float from, float to, float dt)
{
    if (!emissionModule.enabled)
        return {};
    const EmitCount count = emissionModule.Emit(
        readOnlyState, state.emissionState, { from, to, dt, readOnlyState.lengthInSec, state.emitterVelocity });
    return { count, state.emissionState, ownSpawnMatrix(), state.emitterVelocity, to, dt };
}

size_t RParticleSystem::LimitParticleCount(size_t count) const
{
    // A negative maximum becomes 0 first, as the cast would turn it into a huge count.
    return std::min<size_t>({ count, static_cast<size_t>(std::max(initialModule.maxNumParticles, 0)), particles.mostParticles });
}

void RParticleSystem::StartParticles(ParticleSystemParticles& buffer, const Emission& emission)
{
    if (emission.count.total == 0)
        return;
    // With 95 particles, a maximum of 100 and 10 emitted, 5 are born. A buffer that a merge has
    // taken above the maximum is cut back to it, and none are born.
    const size_t first = LimitParticleCount(buffer.array_size());
    buffer.array_resize(LimitParticleCount(first + emission.count.total));

    const ParticleRange born = rangeOf(buffer, first);
    initialModule.Start(born, emission.spawnMatrix, emission.cycleTime, emission.inherited);
    if (shapeModule.enabled)
        shapeModule.Start(born, emission.spawnMatrix);
    initialModule.ApplyStartSpeed(born, emission.cycleTime, emission.emitterVelocity);
    takeFirstSteps(buffer, first, emission);
}

// The particles of the rate were born at even times within the step, so each has lived a part of it already. Without this
// they would leave the emitter in clumps, one for each frame.
void RParticleSystem::takeFirstSteps(ParticleSystemParticles& buffer, size_t first, const Emission& emission)
{
    size_t end = buffer.array_size();
    // The index only moves on past a survivor. After a kill the same slot is looked at again,
    // against the lowered end.
    for (size_t i = first; i < end;) {
        const size_t number = i - first;
        // With a fraction of 0.25 and an interval of 0.5, the first two have lived 0.125 and 0.625
        // of the step. Particles past the continuous count have lived none of it.
        const float earlier = (emission.carried.fraction + static_cast<float>(number)) * emission.carried.interval;
        const float share = number < emission.count.continuous ? clamp01(earlier) : 0, dt = share * emission.step;
        const ParticleRange single { readOnlyState, state, buffer, i, i + 1 };

        UpdateModulesPreSimulationIncremental(single, dt);
        // At velocity 10, a step of 0.02, 3 steps left and a share of 0.5, the particle is set
        // back by 10 * 3.5 * 0.02 = 0.7.
        buffer.position[i] -= emission.emitterVelocity * (share + emission.stepsLeft) * emission.step;
        if ((buffer.lifetime[i] -= dt) < 0) {
            KillParticle(buffer, i, end);
            continue;
        }
        moveParticles(single, dt);
        emitForLivingParticles(single, dt);
        ++i;
    }
    buffer.array_resize(end);
}

void RParticleSystem::UpdateModulesIncremental(float dt)
{
    UpdateModulesPreSimulationIncremental(rangeOf(particles, 0), dt);
    SimulateParticles(dt);
    // The range is taken anew, since SimulateParticles may have shortened the buffer.
    emitForLivingParticles(rangeOf(particles, 0), dt);
}

void RParticleSystem::UpdateModulesPreSimulationIncremental(const ParticleRange& range, float dt)
{
    initialModule.Update(range, dt);
    if (rotationModule.enabled)
        rotationModule.Update(range);
    if (velocityModule.enabled)
        velocityModule.Update(range);
    if (forceModule.enabled)
        forceModule.Update(range, dt);
    if (clampVelocityModule.enabled)
        clampVelocityModule.Update(range, dt);
    if (rotationBySpeedModule.enabled)
        rotationBySpeedModule.Update(range);
}

void RParticleSystem::SimulateParticles(float dt)
{
    size_t count = particles.array_size();
    float* const lifetime = particles.lifetime.data();
    // All lifetimes are lowered before a kill can move particles between slots, so each is lowered
    // exactly once.
    for (size_t i = 0; i < count; ++i)
        lifetime[i] -= dt;
    for (size_t i = 0; i < count; ++i) {
        // The particle that fills the slot may be dead too, so the slot is tested until it holds a
        // living one or lies past the count.
        while (lifetime[i] < 0 && i < count)
            KillParticle(particles, i, count);
    }
    particles.array_resize(count);
    moveParticles(rangeOf(particles, 0), dt);
}

// --- After the steps --------------------------------------------------------------------------------------------------

void RParticleSystem::Update2() { AddStagingBuffer(); }

// The system's own maximum applies to each buffer by itself, so the two together may exceed it.
void RParticleSystem::AddStagingBuffer()
{
    if (stagingParticles.array_size() == 0)
        return;
    const size_t before = particles.array_size();
    // The merge writes into slots that must already exist, so the buffer grows first. What does
    // not fit under mostParticles is dropped.
    particles.array_resize(std::min(before + stagingParticles.array_size(), particles.mostParticles));
    particles.array_merge_preallocated(stagingParticles, before);
    stagingParticles.array_resize(0);
}

void RParticleSystem::leaveWhenFinished()
{
    // A system that is merely empty between emissions stays. It leaves once emission has stopped
    // and the last particle is gone.
    if (GetParticleCount() > 0 || !state.playing || !state.stopEmitting)
        return;
    state.playing = false;
    RemoveFromManager();
}

void RParticleSystem::UpdateModulesNonIncremental(ParticleSystemParticlesTempData& looks)
{
    const ParticleRange all = rangeOf(particles, 0);
    looks.color.resize(all.last);
    looks.size.resize(all.last);
    looks.sheetIndex.resize(uvModule.enabled ? all.last : 0);
    // The modules below change these copies, so the stored values stay and nothing adds up from
    // draw to draw. The modules that go by speed work on what the ones before them left.
    std::copy_n(particles.color.data(), all.last, looks.color.data());
    std::copy_n(particles.size.data(), all.last, looks.size.data());

    if (colorModule.enabled)
        colorModule.Update(all, looks.color.data());
    if (colorBySpeedModule.enabled)
        colorBySpeedModule.Update(all, looks.color.data());
    if (sizeModule.enabled)
        sizeModule.Update(all, looks.size.data());
    if (sizeBySpeedModule.enabled)
        sizeBySpeedModule.Update(all, looks.size.data());
    if (uvModule.enabled)
        uvModule.Update(all, looks.sheetIndex.data());
}

}
