// A stage with particle systems that are set up by the properties of scene files.
#pragma once

#include "src/engine_ext/particles/r_particle_system.h"
#include "tests/engine/draw/pictures.h"
#include "tests/engine_ext/particles/values.h"
#include "tests/support/stage.h"

namespace RRP {

using Properties = std::vector<std::pair<std::string, PropertyData>>;

class EffectTest : public Stage {
protected:
    // Unless the properties say otherwise, it emits nothing, and particles stand still at the node for ten seconds.
    RParticleSystem* add(const Properties& properties, vestra::Node* parent = nullptr)
    {
        RParticleSystem* system = RParticleSystem::create();
        set(system,
            { { "RandomSeed", 1 }, { "EmissionModuleRate", constant(0) }, { "ShapeModuleEnabled", false },
                { "InitialModuleSpeed", constant(0) }, { "InitialModuleRotation", constant(0) },
                { "InitialModuleLifetime", constant(10) }, { "LengthInSec", 100.f },
                { "ClampVelocityModuleDrag", constant(0) } });
        set(system, properties);
        (parent ? parent : scene.get())->addChild(system);
        return system;
    }

    static void set(RParticleSystem* system, const Properties& properties)
    {
        for (const auto& [name, data] : properties)
            EXPECT_TRUE(system->setProperty(name, data)) << name;
    }

    // The step is a power of two, so that times add up exactly.
    static constexpr float step = 1 / 64.f;
    void run(int frames, float dt = step)
    {
        while (frames-- > 0)
            director->runFrame(dt, vestra::Director::FrameEnd::Visited);
    }
};

inline testing::AssertionResult isNear(Vec3 actual, Vec3 expected, float tolerance = 1e-4f)
{
    if (actual.distance(expected) <= tolerance)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is " << actual.x << ' ' << actual.y << ' ' << actual.z;
}

}
