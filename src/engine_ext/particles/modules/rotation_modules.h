// The modules that turn particles. Their curves are in degrees a second, and the two add up.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

struct RotationModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void Update(const ParticleRange& range) const;
    void UpdateProcedural(const ParticleRange& range) const;

    MinMaxCurve curve; // over the lifetime
};

struct RotationBySpeedModule : ParticleSystemModule {
    std::vector<Field> fields() override;
    void CheckConsistency() override { range.y = std::max(range.y, range.x + 0.001f); }
    void Update(const ParticleRange& particleRange) const;

    MinMaxCurve curve;
    Vec2 range { 0, 1 }; // the speeds at the curve's two ends
};

}
