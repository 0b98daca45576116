// The events in a particle's life on which another system can emit.
#pragma once

#include "src/engine_ext/particles/modules/particle_system_module.h"

namespace RRP {

// Makes its system emit where the particles of its parent node are, and no longer by itself.
struct SubEmitterModule : ParticleSystemModule {
    enum Type {
        Birth, // for each living particle, whose age stands in for the sub-emitter's own time
        Collision,
        Death, // the bursts at the time 0
    };

    struct InheritFlags {
        bool color = false, size = false, rotation = false, lifetime = false, duration = false;
    };

    std::vector<Field> fields() override
    {
        return {
            { &enabled, "enabled", "SubEmitterModuleEnabled" },
            { &subEmitterType, "subEmitterType", "SubEmitterModuleSubEmitterType" },
            { &inheritFlags.color, nullptr, "SubEmitterModuleInheritColor" },
            { &inheritFlags.size, nullptr, "SubEmitterModuleInheritSize" },
            { &inheritFlags.rotation, nullptr, "SubEmitterModuleInheritRotation" },
            { &inheritFlags.lifetime, nullptr, "SubEmitterModuleInheritLifetime" },
            { &inheritFlags.duration, nullptr, "SubEmitterModuleInheritDuration" },
        };
    }

    int32_t subEmitterType = Birth;
    InheritFlags inheritFlags;
};

// Particles never collide. The module only keeps its place in the streams, with a marker that is always written as true.
struct CollisionModule : ParticleSystemModule {
    std::vector<Field> fields() override
    {
        marker = true;
        return { { &enabled, "enabled" }, { &marker, "TODO: CollisionModule::Transfer" } };
    }

private:
    bool marker = true;
};

}
