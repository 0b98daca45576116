// The particles of a system, as one array for each attribute: a module's loop touches only what it needs.
#pragma once

#include "src/engine_ext/particles/math/numbers.h"
#include "src/engine_ext/particles/state/dynamic_array.h"

#include <array>
#include <memory>

namespace RRP {

// One particle by itself. The buffer below explains the fields.
struct ParticleSystemParticle {
    Vec3 position, velocity, animatedVelocity, axisOfRotation { 0, 0, 1 };
    float rotation = 0, rotationalSpeed = 0, size = 0;
    Color4B color;
    uint32_t randomSeed = 0;
    float lifetime = 0, startLifetime = 0;
    std::array<float, 2> emitAccumulator {};
};

// From 0 at birth to 1 at death.
inline float normalizedAge(float lifetime, float startLifetime)
{
    return (startLifetime - lifetime) / (startLifetime != 0 ? startLifetime : 1);
}

class ParticleSystemParticles {
public:
    // No setting, however damaged, makes a system hold more.
    static constexpr size_t mostParticles = 100000;
    static constexpr size_t GetParticleSize() { return sizeof(ParticleSystemParticle); }

    // Optional arrays stay on once they are switched on.
    void SetUsesRotationalSpeed();
    void SetUsesAxisOfRotation();
    void SetUsesEmitAccumulator(size_t count);
    void SetUsesCollisionEvents(bool on) { usesCollisionEvents = on; }
    bool GetUsesCollisionEvents() const { return usesCollisionEvents; }

    size_t array_size() const { return position.size(); }
    void array_resize(size_t count);
    void array_assign(const ParticleSystemParticles& other);
    void array_merge_preallocated(const ParticleSystemParticles& other, size_t offset); // copies as many as there is room for
    void array_assign_external(void* block, size_t count); // The caller's block holds the arrays in use, one after the other.
    static void array_lerp(
        ParticleSystemParticles& out, const ParticleSystemParticles& a, const ParticleSystemParticles& b, float share);

    ParticleSystemParticle get(size_t index) const;
    void set(size_t index, const ParticleSystemParticle& particle);
    void element_assign(size_t to, size_t from);
    void element_swap(size_t i, size_t j);
    void AddParticle(ParticleSystemParticle particle);
    void CopyFromArrayAOS(std::span<const ParticleSystemParticle> particles);
    void CopyToArrayAOS(std::span<ParticleSystemParticle> particles) const;

    Vec3 totalVelocity(size_t index) const { return velocity[index] + animatedVelocity[index]; }

    dynamic_array<Vec3> position; // in the node's space when the system moves with its node, otherwise in the world
    dynamic_array<Vec3> velocity;
    dynamic_array<Vec3> animatedVelocity; // what the modules add for the current step only
    dynamic_array<Vec3> axisOfRotation;
    dynamic_array<float> rotation; // in degrees, clockwise
    dynamic_array<float> rotationalSpeed; // built up from 0 in every step
    dynamic_array<float> size;
    dynamic_array<Color4B> color;
    dynamic_array<uint32_t> randomSeed;
    dynamic_array<float> lifetime; // The particle dies when this falls below 0.
    dynamic_array<float> startLifetime;
    // For each birth sub-emitter, the fraction of a particle that it has yet to emit for this one.
    std::vector<std::unique_ptr<dynamic_array<float>>> emitAccumulator;

    bool usesAxisOfRotation = false, usesRotationalSpeed = false, usesCollisionEvents = false;

private:
    template <typename Function> void forEachMember(Function function) const;
    template <typename Function> void forEachArray(Function function);
};

// What a particle looks like in the current draw. It is never written back to the buffer.
struct ParticleSystemParticlesTempData {
    dynamic_array<Color4B> color;
    dynamic_array<float> size;
    dynamic_array<float> sheetIndex; // from 0 to 1 over all tiles or frames; empty without a texture sheet
};

}
