// A module is one aspect of a particle system that can be switched on by itself.
#pragma once

#include "src/engine_ext/particles/math/random.h"
#include "src/engine_ext/particles/state/particles.h"
#include "src/engine_ext/particles/state/system_state.h"

namespace RRP {

struct ParticleSystemModule : Settings {
    bool enabled = false;
};

// The particles that a module is asked to work on, with what it may know of their system.
struct ParticleRange {
    const ParticleSystemReadOnlyState& settings;
    const ParticleSystemState& state;
    ParticleSystemParticles& particles;
    size_t first, last; // The last is not included.
};

}
