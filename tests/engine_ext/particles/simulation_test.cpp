/*
 * Checks what particle systems compute, without drawing: when particles are born and die, how
 * modules move them, and how sub-emitters, timeline events and removal affect a tree of systems. A
 * test adds systems with properties, advances them by frames and reads the particle buffer or the
 * state. With the default step of 1/64 second, times can be compared exactly. A burst's particle
 * is born in the first frame without ageing in it, so one second of its life takes 65 frames.
 */
#include "src/engine_ext/particles/particle_system_manager.h"
#include "tests/engine_ext/particles/effect_test.h"

#include <gmock/gmock.h>

using namespace RRP;
using testing::ElementsAre;

namespace {

using SimulationTest = EffectTest;
const std::pair<std::string, PropertyData> oneParticle { "EmissionModuleBurst", burstOf(1) };

// Properties are applied in order, so the right side wins where a name occurs twice: sparks +
// subEmitter(SubEmitterModule::Collision) turns a Death sub-emitter into a Collision one.
Properties operator+(Properties first, const Properties& more)
{
    first.insert(first.end(), more.begin(), more.end());
    return first;
}

// --- Time and emission ------------------------------------------------------------------------------------------------

TEST_F(SimulationTest, aSeededParticleStartsWithTheValuesWorkedOutByHand)
{
    // The scale of 10 makes the radius 20: the points of HemisphereShell and ConeRim lie just that
    // far out, the one of Sphere within. The shape changes only the direction of the velocity; the
    // speed stays 59.88, which is 5.988 from the range of 4 to 8, times 10.
    const std::tuple<int, Vec3, Vec3> shapes[] = {
        { ShapeModule::Sphere, { -8.7687f, 1.8169f, -11.9036f }, { -35.2507f, 7.3038f, -47.8531f } },
        { ShapeModule::HemisphereShell, { 15.9023f, 11.6210f, 3.4740f }, { 47.6134f, 34.7944f, 10.4016f } },
        { ShapeModule::Cone, { 6.6809f, 4.8822f, 0 }, { 9.1589f, 6.6930f, 58.7979f } },
        { ShapeModule::ConeVolume, { 10.7533f, 7.8582f, 26.1437f }, { 9.1589f, 6.6930f, 58.7979f } },
        { ShapeModule::ConeRim, { -17.0953f, 10.3803f, 0 }, { -21.6318f, 13.1349f, 54.2717f } },
        { ShapeModule::Box, { -0.8685f, -3.9956f, -0.3252f }, { 0, 0, 59.8822f } },
        { ShapeModule::Circle, { -16.2141f, -9.8452f, 0 }, { -51.1852f, -31.0798f, 0 } },
        { ShapeModule::None, { 0, 0, 0 }, { 0, 0, 59.8822f } },
    };
    for (const auto& [type, position, velocity] : shapes) {
        RParticleSystem* system
            = add({ oneParticle, { "RandomSeed", 12345 }, { "ShapeModuleEnabled", true }, { "ShapeModuleType", type },
                { "ShapeModuleRadius", 2.f }, { "RendererScale", 10.f }, { "InitialModuleLifetime", between(1, 3) },
                { "InitialModuleSpeed", between(4, 8) }, { "InitialModuleSize", between(0, 1) } });
        run(1);
        const ParticleSystemParticle particle = system->GetParticles().get(0);
        EXPECT_EQ(particle.randomSeed, 3673367756u);
        // Both values show the same random fraction: 1 + 2 * 0.586851 = 2.17370 seconds of life,
        // and 10 * 0.586851 = 5.86851 in size.
        EXPECT_NEAR(particle.lifetime, 2.17370, 1e-4);
        EXPECT_NEAR(particle.size, 5.86851, 1e-4);
        EXPECT_TRUE(isNear(particle.position, position, 1e-3f)) << type;
        EXPECT_TRUE(isNear(particle.velocity, velocity, 1e-3f)) << type;
    }
}

TEST_F(SimulationTest, particlesOfTheRateAreSpreadOverTheStep)
{
    // A step brings 256 / 64 = 4 particles and carries a particle 4 units, so births a quarter of
    // a step apart lie 1 unit apart.
    RParticleSystem* system = add({ { "EmissionModuleRate", constant(256) }, { "InitialModuleSpeed", constant(256) } });
    run(2);
    std::vector<float> distances;
    for (size_t i = 0; i < system->GetParticleCount(); ++i)
        distances.push_back(system->GetParticles().position[i].z);
    // The first four have moved one step further than the new ones, which are appended behind
    // them.
    EXPECT_THAT(distances, ElementsAre(4, 5, 6, 7, 0, 1, 2, 3));
}

TEST_F(SimulationTest, aBurstFiresOnceInEachCycleWhereverTheStepsEnd)
{
    for (const float dt : { step, 1 / 60.f, 0.025f, 0.1f }) {
        // The counts 1, 10 and 100 let the total tell how often each burst fired: in 2.7 seconds,
        // 3 * 1 + 3 * 10 + 2 * 100 = 233. A system takes four bursts, so the fifth with its 500 is
        // dropped.
        RParticleSystem* system = add({ { "LengthInSec", 1.f },
            { "EmissionModuleBurst", EmissionData { { { 0, 1 }, { 0.5f, 10 }, { 0.9f, 100 }, { 0.1f, 0 }, { 0.2f, 500 } } } } });
        run(static_cast<int>(std::round(2.7f / dt)), dt);
        EXPECT_EQ(system->GetParticleCount(), 233u) << dt;
        EXPECT_EQ(system->getState().loopCount, 2);
    }
}

TEST_F(SimulationTest, aOneShotWaitsEmitsAndLeavesWithItsLastParticle)
{
    // Emission begins after 0.5 seconds at 8 per second, so half a second later there are 4, and
    // the limit of 5 holds back the rest. The fifth is born at 0.5 + 5 / 8 = 1.125 seconds and
    // dies at 3.125, which is frame 200.
    RParticleSystem* system = add({ { "Looping", false }, { "LengthInSec", 1.f }, { "StartDelay", 0.5f },
        { "EmissionModuleRate", constant(8) }, { "InitialModuleLifetime", constant(2) }, { "InitialModuleMaxNumParticles", 5 } });
    run(32);
    EXPECT_EQ(system->GetParticleCount(), 0u);
    run(32);
    EXPECT_EQ(system->GetParticleCount(), 4u);
    run(64);
    EXPECT_EQ(system->GetParticleCount(), 5u);
    // This completes the 200 frames. The system still plays while its last particle is at the very
    // end of its life, and stops one frame later.
    run(72);
    EXPECT_TRUE(system->IsPlaying());
    run(1);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_EQ(gParticleSystemManager().size(), 0u);
}

TEST_F(SimulationTest, aDistanceEmitterFollowsItsNodeInTheWorld)
{
    // Type 1 counts distance instead of time, so 8 units at 0.5 per unit give 4 particles. Moving
    // 8 units in 1/64 second is a speed of 512, of which half is inherited.
    RParticleSystem* system = add({ { "EmissionModuleType", 1 }, { "UseLocalSpace", false },
        { "EmissionModuleRate", constant(0.5f) }, { "InitialModuleInheritVelocity", 0.5f } });
    run(5);
    EXPECT_EQ(system->GetParticleCount(), 0u);
    system->setPosition(8, 0);
    run(1);
    ASSERT_EQ(system->GetParticleCount(), 4u);
    EXPECT_TRUE(isNear(system->GetParticles().velocity[0], { 256, 0, 0 }));
}

TEST_F(SimulationTest, timelineEventsActOnTheWholeGroup)
{
    RParticleSystem* root = add({ oneParticle, { "PlayOnAwake", false } });
    // Another system stands between root and leaf, so an event sent to either end has to pass
    // through it to reach the other.
    RParticleSystem* leaf = add({ oneParticle, { "PlayOnAwake", false } }, add({}, root));
    run(1);
    EXPECT_EQ(root->GetParticleCount(), 0u);
    leaf->triggerQuendoTimelineEvent(RParticleSystem::ClearAndPlayEvent);
    run(1);
    root->triggerQuendoTimelineEvent(RParticleSystem::PauseEvent);
    run(9);
    // Neither the frame that emitted the particle nor the nine paused ones have aged it.
    EXPECT_EQ(leaf->GetParticles().lifetime[0], 10);
    leaf->triggerQuendoTimelineEvent(RParticleSystem::ResumeEvent);
    run(64);
    EXPECT_EQ(root->GetParticles().lifetime[0], 9);
    leaf->triggerQuendoTimelineEvent(RParticleSystem::ClearEvent);
    EXPECT_EQ(root->GetParticleCount() + leaf->GetParticleCount(), 0u);

    root->Cull();
    root->Play();
    run(1);
    EXPECT_EQ(root->GetParticleCount(), 1u) << "a culled system plays again";
}

// --- Modules ----------------------------------------------------------------------------------------------------------

TEST_F(SimulationTest, modulesMoveAParticleAsWorkedOutByHand)
{
    // Turns a module on with a constant curve for each axis; the module's name is the front part
    // of its property names.
    const auto axes = [](const std::string& module, Vec3 value) -> Properties {
        return { { module + "Enabled", true }, { module + "XCurve", constant(value.x) }, { module + "YCurve", constant(value.y) },
            { module + "ZCurve", constant(value.z) } };
    };
    const Properties fast { { "InitialModuleSpeed", constant(10) } }, limited = fast + axes("ClampVelocityModule", { 1, 1, 3 });
    struct Case {
        const char* name;
        Properties properties;
        // Velocity grows before it moves the particle, so the distance is a * (1 + 2 + ... + 64) /
        // (64 * 64) = a * 2080 / 4096.
        Vec3 velocity, position; // after 64 steps, in which a constant acceleration a carries a particle a * 65/128 far
        float rotation = 0;
    };
    // The node is turned by 90 degrees, so world down is its +x, and the world limits 1 and 2
    // change places. The velocity module moves a particle without entering its stored velocity.
    // Drag takes 2 off the speed in a second, so the distance is 10 - 2 * 65 / 128 = 8.984375.
    // Rotation adds 90 and, as speed 10 is the middle of 0 to 20, half of 360, which makes 270.
    const Case cases[] = {
        { "gravity in a turned node", { { "InitialModuleGravityModifier", 1.f } }, { 9.8f, 0, 0 }, { 4.9765625f, 0, 0 } },
        { "velocity", axes("VelocityModule", { 1, 2, 0 }) + Properties { { "RendererScale", 2.f } }, {}, { 2, 4, 0 } },
        { "force in the world", axes("ForceModule", { 0, 128, 0 }) + Properties { { "ForceModuleInWorldSpace", true } },
            { -128, 0, 0 }, { -65, 0, 0 } },
        { "limit", limited + Properties { { "ClampVelocityModuleMagnitude", constant(5) } }, { 0, 0, 5 }, { 0, 0, 5 } },
        { "limit by axis", limited + Properties { { "ClampVelocityModuleSeparateAxis", true } }, { 0, 0, 3 }, { 0, 0, 3 } },
        { "limit by axis in the world",
            axes("ForceModule", { 6400, 6400, 0 }) + axes("ClampVelocityModule", { 1, 2, 3 })
                + Properties { { "ClampVelocityModuleSeparateAxis", true }, { "ClampVelocityModuleInWorldSpace", true } },
            { 2, 1, 0 }, { 2, 1, 0 } },
        { "drag", limited + Properties { { "ClampVelocityModuleDampen", 0.f }, { "ClampVelocityModuleDrag", constant(2) } },
            { 0, 0, 8 }, { 0, 0, 8.984375f } },
        { "rotation",
            fast
                + Properties { { "RotationModuleEnabled", true }, { "RotationModuleRate", constant(90) },
                    { "RotationBySpeedModuleEnabled", true }, { "RotationBySpeedModuleCurve", line(0, 360) },
                    { "RotationBySpeedModuleRange", Vec2 { 0, 20 } } },
            { 0, 0, 10 }, { 0, 0, 10 }, 270 },
    };
    for (const Case& each : cases) {
        RParticleSystem* system = add(each.properties + Properties { oneParticle });
        system->setRotation(90);
        run(65);
        const ParticleSystemParticle particle = system->GetParticles().get(0);
        EXPECT_TRUE(isNear(particle.velocity, each.velocity, 1e-3f)) << each.name;
        EXPECT_TRUE(isNear(particle.position, each.position, 1e-3f)) << each.name;
        EXPECT_FLOAT_EQ(particle.rotation, each.rotation) << each.name;
    }
}

TEST_F(SimulationTest, dampingDoesNotDependOnTheFrameRate)
{
    // The same 1/15 second is cut into 3 or 8 frames. The excess over the limit, 10 - 5, is halved
    // in each 1/30 second, so two halvings leave 5 + 5 / 4 = 6.25.
    for (const int frames : { 3, 8 }) {
        RParticleSystem* system
            = add({ oneParticle, { "InitialModuleSpeed", constant(10) }, { "ClampVelocityModuleEnabled", true },
                { "ClampVelocityModuleMagnitude", constant(5) }, { "ClampVelocityModuleDampen", 0.5f } });
        run(1);
        run(frames, 1.f / 15 / static_cast<float>(frames));
        EXPECT_NEAR(system->GetParticles().velocity[0].z, 6.25f, 1e-4);
    }
}

TEST_F(SimulationTest, proceduralModeArrivesWhereTheStepsDo)
{
    // The force rises from 0 to 60 in ten seconds, so it is 6t, and integrating twice gives t
    // cubed, 1 after one second. Gravity gives -9.8 / 2 = -4.9, and the start speed gives 3.
    const Properties flight { oneParticle, { "InitialModuleSpeed", constant(3) }, { "InitialModuleGravityModifier", 1.f },
        { "ForceModuleEnabled", true }, { "ForceModuleXCurve", line(0, 60) }, { "ForceModuleYCurve", constant(0) },
        { "ForceModuleZCurve", constant(0) }, { "RotationModuleEnabled", true }, { "RotationModuleRate", constant(90) } };
    RParticleSystem* system = add(flight);
    // The updates are called by hand because the mode is an argument of Update1(). Frame 0 emits,
    // and the other 64 make up the second.
    for (int frame = 0; frame <= 64; ++frame) {
        system->Update0(step);
        system->Update1(step, RParticleSystem::Mode::Procedural);
    }
    ASSERT_EQ(system->GetParticleCount(), 1u);
    EXPECT_TRUE(isNear(system->GetParticles().position[0], { 1, -4.9f, 3 }));
    EXPECT_NEAR(system->GetParticles().rotation[0], 90, 1e-3);

    RParticleSystem* stepped = add(flight);
    run(65);
    // Steps add up a little differently, for gravity -9.8 * 65 / 128 = -4.98, hence the wider
    // tolerance.
    EXPECT_TRUE(isNear(stepped->GetParticles().position[0], { 1, -4.9f, 3 }, 0.1f));
}

TEST_F(SimulationTest, boundsComeFromTheCurvesOrFromTheParticles)
{
    RParticleSystem* system
        = add({ oneParticle, { "InitialModuleSpeed", between(2, 5) }, { "InitialModuleLifetime", constant(1) } });
    run(9);
    EXPECT_TRUE(isNear(system->getState().bounds.min, {}));
    // Speed 5 for one second of life reaches 5 units, and the box covers that although the
    // particle has not got there yet.
    EXPECT_TRUE(isNear(system->getState().bounds.max, { 0, 0, 5 }));
    // From here on the box follows the living particles, so with a single one its corner is that
    // particle's position.
    system->addComponent(vestra::makeRef<ProceduralSwitch>());
    run(1);
    EXPECT_EQ(system->getState().bounds.min, system->GetParticles().position[0]);
}

// --- Sub-emitters -----------------------------------------------------------------------------------------------------

Properties subEmitter(SubEmitterModule::Type type)
{
    return { { "SubEmitterModuleEnabled", true }, { "SubEmitterModuleSubEmitterType", type } };
}

TEST_F(SimulationTest, aDyingParticleBurstsWithWhatItHandsDown)
{
    // The particle is born in frame 1, lives 32 more frames and dies in frame 34, the one that is
    // run separately below.
    RParticleSystem* parent = add({ oneParticle, { "InitialModuleLifetime", constant(0.5f) },
        { "InitialModuleSize", constant(3) }, { "InitialModuleColor", solid({ 255, 127, 0, 255 }) } });
    parent->setPosition(100, 50);
    // The rate is there to show that a death sets off the burst alone: emission by rate would
    // bring the count above five.
    const Properties sparks = subEmitter(SubEmitterModule::Death)
        + Properties { { "EmissionModuleBurst", burstOf(5) }, { "EmissionModuleRate", constant(100) }, { "PlayOnAwake", false },
              { "InitialModuleSpeed", constant(2) } };
    RParticleSystem* heir = add(sparks
            + Properties { { "SubEmitterModuleInheritColor", true }, { "SubEmitterModuleInheritSize", true },
                { "UseLocalSpace", false } },
        parent);
    RParticleSystem *plain = add(sparks, parent), *hidden = add(sparks, parent),
                    *colliding = add(sparks + subEmitter(SubEmitterModule::Collision), parent);
    plain->setPosition(10, 0);
    hidden->setVisible(false);
    run(33);
    // Play() does not start a sub-emitter; it is set off by its parent's particles.
    heir->Play();
    EXPECT_FALSE(heir->IsPlaying());
    run(1);

    ASSERT_EQ(heir->GetParticleCount(), 5u);
    ASSERT_EQ(plain->GetParticleCount(), 5u);
    EXPECT_EQ(hidden->GetParticleCount() + colliding->GetParticleCount(), 0u);
    const ParticleSystemParticle inherited = heir->GetParticles().get(4), own = plain->GetParticles().get(4);
    EXPECT_EQ(inherited.color, Color4B(255, 127, 0, 255));
    EXPECT_EQ(inherited.size, 3);
    // In world space the burst lies at the parent's place. The plain child keeps its own space,
    // whose origin is 10 to the right, so there the same place is at -10.
    EXPECT_TRUE(isNear(inherited.position, { 100, 50, 0 }));
    EXPECT_TRUE(isNear(inherited.velocity, { 0, 0, 2 })) << "the scale is known although the child has never played";
    EXPECT_EQ(own.color, Color4B::WHITE);
    EXPECT_TRUE(isNear(own.position, { -10, 0, 0 }));
}

TEST_F(SimulationTest, eachBirthSubEmitterCountsItsOwnFractions)
{
    RParticleSystem* parent = add({ { "EmissionModuleBurst", burstOf(2) } });
    const auto trail = [&](const Properties& more) { return add(subEmitter(SubEmitterModule::Birth) + more, parent); };
    // In one second the two parent particles give 2 * 4, 2 * 3 and 2 * 16. The last child waits
    // and then runs for half a second, which gives 2 * 16 * 0.5 = 16.
    const std::array children { trail({ { "EmissionModuleRate", constant(4) } }),
        trail({ { "EmissionModuleBurst", burstOf(3) } }), trail({ { "EmissionModuleRate", constant(16) } }),
        trail(
            { { "EmissionModuleRate", constant(16) }, { "StartDelay", 0.25f }, { "Looping", false }, { "LengthInSec", 0.5f } }) };
    run(65);
    std::vector<size_t> counts;
    for (RParticleSystem* child : children)
        counts.push_back(child->GetParticleCount());
    EXPECT_THAT(counts, ElementsAre(8, 6, 32, 16));
}

// The component is asked in the middle of every update of its system.
struct Saboteur : ProceduralSwitch {
    int getState() const override
    {
        // The weak reference is empty once the node is gone, so the removal happens once. It may
        // free the system that is asking, so no member is used afterwards.
        if (vestra::Node* node = victim.get())
            node->removeFromParent();
        return 0;
    }
    vestra::Weak<vestra::Node> victim;
};

TEST_F(SimulationTest, systemsMayBeRemovedInTheMiddleOfAnUpdate)
{
    const Properties busy { { "EmissionModuleRate", constant(64) }, { "InitialModuleLifetime", constant(0.05f) } };
    for (const bool removesItself : { true, false }) {
        RParticleSystem* parent = add(busy);
        RParticleSystem* child = add(busy + subEmitter(SubEmitterModule::Birth), parent);
        add(subEmitter(SubEmitterModule::Death) + Properties { oneParticle }, child);
        RParticleSystem* bystander = add({ oneParticle });
        run(10);

        // This reference keeps the component alive when the parent that holds it is removed.
        const auto saboteur = vestra::makeRef<Saboteur>();
        saboteur->victim = removesItself ? parent : child;
        parent->addComponent(saboteur);
        // With the 10 frames before, these make 65, so the bystander's particle ages by exactly
        // one second.
        run(55);
        EXPECT_FALSE(saboteur->victim);
        // Removing the parent takes its child and grandchild along and leaves the bystander;
        // removing the child leaves the parent as well.
        EXPECT_EQ(gParticleSystemManager().size(), removesItself ? 1u : 2u);
        EXPECT_EQ(bystander->GetParticles().lifetime[0], 9) << "it has neither missed a frame nor had one twice";
        scene->removeAllChildren();
    }
}

}
