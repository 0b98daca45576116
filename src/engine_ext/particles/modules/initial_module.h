// The main module: it gives new particles their start values and applies gravity.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

// What a parent's particle hands down to the particles of a sub-emitter. The defaults change nothing.
struct SubEmitterInheritValues {
    Color4B color = unpacked(packedWhite);
    float size = 1; // a factor
    float rotation = 0;
    float lifetime = 1; // a factor
    float normalizedTime = infinity; // When it is finite, the start curves are evaluated there.
};

class InitialModule : public ParticleSystemModule {
public:
    InitialModule() { enabled = true; }
    std::vector<Field> fields() override;

    void ResetSeed(const ParticleSystemReadOnlyState& settings) { random = Xorshift128(settings.takeSeed()); }
    Xorshift128& GetRandom() { return random; }

    // The velocity that it writes is a unit direction, which the shape may change before ApplyStartSpeed.
    void Start(const ParticleRange& range, const Mat4& spawnMatrix, float cycleTime, const SubEmitterInheritValues& inherited);
    void ApplyStartSpeed(const ParticleRange& range, float cycleTime, Vec3 emitterVelocity) const;

    // It also clears what the other modules add up anew in each step.
    void Update(const ParticleRange& range, float dt) const;
    Vec3 GetGravity(const ParticleSystemReadOnlyState& settings, const ParticleSystemState& state) const;

    // Appends the particles of the record that are still alive.
    void GenerateProcedural(const ParticleSystemReadOnlyState& settings, ParticleSystemParticles& particles,
        const Mat4& spawnMatrix, const ParticleSystemEmitReplay& replay);

    MinMaxCurve startLifetime, startSpeed, startSize, startRotation;
    MinMaxGradient startColor;
    float gravityModifier = 0;
    float inheritVelocity = 0; // the share of the emitter's velocity
    int32_t maxNumParticles = 1000;

private:
    ParticleSystemParticle drawParticle(const Mat4& spawnMatrix, float t, float renderScale);

    Xorshift128 random;
};

}
