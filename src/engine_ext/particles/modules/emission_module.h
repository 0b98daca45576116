// How many particles a system emits: a rate over time or over distance, and bursts at fixed times of the cycle.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

class EmissionModule : public ParticleSystemModule {
public:
    enum Type { OverTime, OverDistance };

    struct Step {
        float from, to; // times in the cycle; `to` is the smaller one when the cycle has wrapped
        float dt;
        float length; // of the cycle
        Vec3 velocity; // of the emitter
    };

    EmissionModule() { enabled = true; }
    std::vector<Field> fields() override;

    // Sub-emitters use it whether or not the module is enabled, with the settings of their parent.
    EmitCount Emit(const ParticleSystemReadOnlyState& settings, ParticleSystemEmissionState& carried, const Step& step) const;

    int32_t m_Type = OverTime;
    MinMaxCurve rate; // particles for each second or unit of distance, over the cycle
    Bursts bursts;

private:
    float rateAt(float t) const { return atLeastZero(Evaluate(rate, t, 1)); }
    size_t burstsBetween(float from, float to) const;
};

}
