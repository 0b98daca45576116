// The modules that push and brake particles.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

// A module with a curve over the lifetime for each axis.
struct AxesModule : ParticleSystemModule {
    MinMaxCurve x, y, z;
    bool inWorldSpace = false;
};

// Adds a velocity that lasts for one step, so it does not build up.
struct VelocityModule : AxesModule {
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range) const;
    void UpdateProcedural(const ParticleRange& range) const;
    AABB CalculateProceduralBounds(const Mat4& worldToNode, float longestLifetime) const;
};

// Adds an acceleration.
struct ForceModule : AxesModule {
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range, float dt);
    void UpdateProcedural(const ParticleRange& range) const;
    AABB CalculateProceduralBounds(const Mat4& worldToNode, float longestLifetime) const;

    bool randomizePerFrame = false;
    Xorshift128 random; // It is only used with randomizePerFrame.
};

// Damps the speed above a limit, and applies drag.
class ClampVelocityModule : public AxesModule {
public:
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range, float dt) const;

    MinMaxCurve magnitude; // the limit, unless each axis has its own
    MinMaxCurve drag; // A scalar of 0 switches it off.
    bool separateAxis = false;
    bool multiplyDragByParticleSize = false, multiplyDragByParticleVelocity = false;
    float dampen = 1; // the share of the excess that goes in a thirtieth of a second

private:
    void limitMagnitude(const ParticleRange& range, float damping) const;
    void limitAxes(const ParticleRange& range, float damping) const;
    void applyDrag(const ParticleRange& range, float dt) const;
};

// Files hold its setting, but there are no force fields that it could apply.
struct ExternalForcesModule : ParticleSystemModule {
    std::vector<Field> fields() override;

    float multiplier = 1;
};

}
