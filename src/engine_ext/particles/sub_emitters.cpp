// How the particles of one system make its child systems emit.

#include "src/engine_ext/particles/r_particle_system.h"

namespace RRP {

// --- The parent's side ------------------------------------------------------------------------------------------------

void RParticleSystem::SetupSubEmitters()
{
    // The lists are rebuilt from nothing on each call. A child's position in birthSubEmitters also
    // selects its emitAccumulator in emitForLivingParticles, so the order of the list matters.
    birthSubEmitters.clear();
    deathSubEmitters.clear();
    for (const auto& node : getChildren()) {
        auto* child = dynamic_cast<RParticleSystem*>(node.get());
        if (!child || !child->isVisible() || !child->subEmitterModule.enabled)
            continue;
        const int32_t type = child->subEmitterModule.subEmitterType;
        if (type == SubEmitterModule::Birth)
            birthSubEmitters.emplace_back(child);
        else if (type == SubEmitterModule::Death)
            deathSubEmitters.emplace_back(child);
        else if (type != SubEmitterModule::Collision)
            continue;
        // Collision children get these flags too, although they enter neither list. A child of an
        // unknown type has already been skipped and keeps its flags.
        child->state.stopEmitting = child->state.proceduralBlocked = child->state.usedAsSubEmitter = true;
        if (!child->isListed()) // The manager does not prepare it, but it may have to emit in this frame.
            child->Update0(0);
    }
}

// Lets each living particle in the range act as an emitter for each birth child, with the
// particle's age as the child's clock.
void RParticleSystem::emitForLivingParticles(const ParticleRange& range, float dt)
{
    ParticleSystemParticles& buffer = range.particles;
    for (size_t k = 0; k < birthSubEmitters.size(); ++k) {
        RParticleSystem* child = birthSubEmitters[k].get();
        // An empty entry is skipped but still takes up its index, so the children after it keep
        // their own accumulators.
        if (!child)
            continue;
        // A looping child emits for as long as the particle lives; Emit wraps its cycle time
        // later.
        const float length = child->GetLoop() ? std::numeric_limits<float>::max() : child->GetLengthInSec();
        dynamic_array<float>& fractions = *buffer.emitAccumulator[k];
        for (size_t i = range.first; i < range.last; ++i) {
            // This is the particle's age at the start of the step, less the child's delay. With a
            // start lifetime of 5, 3.9 left, a step of 0.1 and a delay of 0.25, it is 5 - 3.9 -
            // 0.1 - 0.25 = 0.75.
            const float time = atLeastZero(buffer.startLifetime[i] - buffer.lifetime[i] - dt) - child->readOnlyState.startDelay;
            if (time < 0 || time >= length)
                continue;
            // The fraction is kept per particle and per child, and is stored back even when this
            // step emitted nothing.
            ParticleSystemEmissionState carried { .fraction = fractions[i] };
            RecordEmit(*child, carried, buffer, i, time, dt, length);
            fractions[i] = carried.fraction;
        }
    }
}

// The last particle takes the slot, so the caller looks at that slot again. It resizes the buffer when its loop is done.
void RParticleSystem::KillParticle(ParticleSystemParticles& buffer, size_t index, size_t& count)
{
    // The children must emit before the slot is overwritten below, because RecordEmit reads the
    // dying particle from the buffer. Each gets a fresh state, as a dead particle has no later
    // step to carry a fraction into.
    for (const auto& child : deathSubEmitters) {
        if (ParticleSystemEmissionState fresh; child)
            RecordEmit(*child.get(), fresh, buffer, index, 0, 0.0001f, 1);
    }
    // With a count of 5 and index 2, element 4 is copied into slot 2 and the count becomes 4.
    buffer.element_assign(index, --count);
}

// Asks the child's emission module how many particles are due, then passes the count on to the
// child's Emit with the place, velocity and inherited values of the parent's particle.
void RParticleSystem::RecordEmit(RParticleSystem& child, ParticleSystemEmissionState& carried,
    const ParticleSystemParticles& buffer, size_t index, float time, float dt, float length)
{
    Vec3 position = buffer.position[index], velocity = buffer.totalVelocity(index);
    // Particles that move with the node are stored in its space, while the child's Emit expects
    // world coordinates.
    if (readOnlyState.moveWithTransform) {
        position = state.nodeToWorld.transformPoint(position);
        velocity = state.nodeToWorld.transformDirection(velocity);
    }
    // The window stops at the child's length: from 0.95 with a step of 0.1 and a length of 1 it
    // ends at 1, not at 1.05.
    const EmitCount count
        = child.emissionModule.Emit(readOnlyState, carried, { time, std::min(time + dt, length), dt, length, velocity });
    if (count.total == 0)
        return;
    const SubEmitterInheritValues inherited = inheritedFrom(buffer.get(index), child.subEmitterModule.inheritFlags, time);
    child.Emit({ .count = count,
                   .carried = carried,
                   .emitterVelocity = velocity,
                   .cycleTime = time,
                   .step = dt,
                   .inherited = inherited },
        position);
}

// The particle is a copy, so clearing its velocities leaves the buffer alone. The modules over
// lifetime are applied before those by speed, each working on the result so far.
SubEmitterInheritValues RParticleSystem::inheritedFrom(
    ParticleSystemParticle particle, SubEmitterModule::InheritFlags flags, float time) const
{
    particle.velocity = particle.animatedVelocity = {}; // What is handed down is the particle's look at rest.
    SubEmitterInheritValues values;
    if (flags.color) {
        values.color = particle.color;
        if (colorModule.enabled)
            colorModule.UpdateSingle(particle, values.color);
        if (colorBySpeedModule.enabled)
            colorBySpeedModule.UpdateSingle(readOnlyState, particle, values.color);
    }
    if (flags.size) {
        // The parent's render scale is taken out first: a size of 6 at scale 2 is handed down as
        // 3, before the size modules act.
        values.size = particle.size / readOnlyState.GetRenderScale();
        if (sizeModule.enabled)
            sizeModule.UpdateSingle(particle, values.size);
        if (sizeBySpeedModule.enabled)
            sizeBySpeedModule.UpdateSingle(readOnlyState, particle, values.size);
    }
    if (flags.rotation)
        values.rotation = particle.rotation;
    // This is the life the particle has left, not the one it started with.
    if (flags.lifetime)
        values.lifetime = particle.lifetime;
    if (flags.duration)
        values.normalizedTime = time;
    return values;
}

// --- The child's side -------------------------------------------------------------------------------------------------

// The emission's velocity is that of the parent's particle, in the world. The shape's z axis is turned along it.
void RParticleSystem::Emit(Emission emission, Vec3 worldPosition)
{
    const Vec3 forward = directionOf(emission.emitterVelocity);
    Matrix3x3f facing;
    // The up vector must not lie along forward. A velocity along z gets y as up, and one along x
    // or y gets z; directions between them get a blend.
    LookRotationToMatrix(forward, LerpV({ 0, 0, 1 }, { 0, 1, 0 }, std::abs(forward.z)), facing);
    converterMatrix(emission.spawnMatrix, facing);
    // The order matters: the shape is turned about its own origin, then moved to the particle, and
    // only then taken into the child's space.
    emission.spawnMatrix = Mat4::translation(worldPosition) * emission.spawnMatrix;
    if (readOnlyState.moveWithTransform) {
        emission.spawnMatrix = state.worldToNode * emission.spawnMatrix;
        emission.emitterVelocity = state.worldToNode.transformDirection(emission.emitterVelocity);
    }
    // A cycle time of 7.5 in a child 2 seconds long becomes 1.5. A length of 0 is left out because
    // fmod would return NaN.
    if (readOnlyState.looping && readOnlyState.lengthInSec > 0)
        emission.cycleTime = std::fmod(emission.cycleTime, readOnlyState.lengthInSec);

    StartParticles(stagingParticles, emission);
    KeepUpdating();
}

}
