// What the modules know of their system: its main settings, and how far the simulation has come.
#pragma once

#include "src/engine_ext/particles/math/matrix3x3.h"
#include "src/engine_ext/particles/streams/settings.h"

#include <optional>

namespace vestra {
class Node;
}

namespace RRP {

// The simulation only reads these.
struct ParticleSystemReadOnlyState : Settings {
    enum ScalingMode { Hierarchy, OwnScale, NoScale };

    std::vector<Field> fields() override;

    void SetGlobalScale(const vestra::Node& node);
    float GetRenderScale() const;
    uint32_t takeSeed() const;

    // Dividing a velocity by this gives it in the units of the settings. A collapsed axis is left as it is.
    Vec3 scaleDivisors() const;

    float lengthInSec = 5; // of one cycle
    float startDelay = 0;
    float speed = 1;
    uint32_t randomSeed = 0; // With 0, every awakening takes a fresh seed.
    bool looping = true;
    bool prewarm = false; // It only skips the start delay.
    int32_t scalingMode = Hierarchy;
    bool playOnAwake = true;
    bool moveWithTransform = true; // whether the particles live in the node's space
    float rendererScale = 1; // points for each unit of the settings
    Vec3 globalScale; // the node's scale times the render scale, as of this frame
};

// What an emitter carries over from one step to the next.
struct ParticleSystemEmissionState {
    float interval = 0; // between two particles, as a share of the step
    float fraction = 0; // of a particle that is not emitted yet
};

struct EmitCount {
    size_t total = 0;
    size_t continuous = 0; // those of the rate, which come first; the others are bursts
};

// In procedural mode, the particles of each emission are made anew from such a record in every frame.
struct ParticleSystemEmitReplay {
    float time = 0; // in the cycle
    float age = 0;
    float carry = 0;
    float spacing = 0; // the difference in age between two particles of the rate
    EmitCount count;

    float ageOf(size_t index) const
    {
        return age + (index < count.continuous ? (carry + static_cast<float>(index)) * spacing : 0);
    }
};

struct ParticleSystemState {
    void Tick(const ParticleSystemReadOnlyState& settings, float dt);

    float pendingTime = 0; // gathered, but not yet used by a step
    float delayLeft = 0;
    float cycleTime = 0;
    int32_t loopCount = 0;
    bool playing = false;
    bool stopEmitting = false; // The system ends when its last particle has died.
    bool usedAsSubEmitter = false;
    bool proceduralBlocked = false;
    bool culled = false;

    Mat4 nodeToWorld, worldToNode; // without scale
    Vec3 emitterVelocity;
    Vec3 emitterScale { 1, 1, 1 };
    AABB bounds { {}, {} };

    std::vector<ParticleSystemEmitReplay> emitReplays;
    ParticleSystemEmissionState emissionState;
};

// How directions get from the space of a module's values into that of the particles, and back.
struct SpaceConversion {
    Matrix3x3f toParticles, toValues;
};

// Gives nothing when the two spaces are the same.
std::optional<SpaceConversion> GetTransformationMatrices(
    const ParticleSystemReadOnlyState& settings, const ParticleSystemState& state, bool valuesInWorld);

}
