/*
 * Runs a particle system through its life: emission, ageing, hiding, drawing, self-removal and
 * loading from a property list. The fixture places one red, endless system with fixed numbers in
 * the scene. Tests either call update with chosen times, which makes the particle counts easy to
 * work out, or advance the whole stage to see the system remove itself.
 */
#include "src/engine_ext/wqzqs_particle_system.h"

#include "tests/engine/draw/pictures.h"
#include "tests/support/stage.h"

using namespace vestra;

class ParticleTest : public Stage {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        system = WQZQSParticleSystemQuad::createWithTotalParticles(100);
        system->setTexture(plain(Color4B(white)));
        system->duration = ParticleModel::forever;
        system->emissionRate = 30;
        system->life = 1;
        system->startSize = 10;
        system->endSize = ParticleModel::sameAsStart;
        system->startColor = system->endColor = { 1, 0, 0, 1 };
        system->setPosition(200, 300);
        scene->addChild(system);
    }
    void TearDown() override
    {
        // The factor is shared by the systems, so a test that changes it would otherwise affect
        // the next one.
        WQZQSParticleSystem::setTotalParticleCountFactor(1);
        system = nullptr;
        Stage::TearDown();
    }

    // Keeps the system alive after it leaves the scene, so that its parent can still be asked for.
    RefPtr<WQZQSParticleSystemQuad> system;
};

TEST_F(ParticleTest, emitsByRateAndAges)
{
    system->update(0.51f);
    // 30 per second for 0.51 seconds makes 15.3, and whole particles are counted. After 0.91
    // seconds it is 27.3.
    EXPECT_EQ(system->getParticleCount(), 15);
    system->update(0.4f);
    EXPECT_EQ(system->getParticleCount(), 27);
    system->stopSystem();
    // Particles age by the full step in which they are born, so the first 15 are now 1.01 seconds
    // old and gone; the other 12 are at 0.5.
    system->update(0.1f);
    EXPECT_EQ(system->getParticleCount(), 12); // the first ones have lived their second
    system->update(0.5f);
    EXPECT_EQ(system->getParticleCount(), 0);
}

TEST_F(ParticleTest, theFirstFrameCanBeABurst)
{
    system->setEmitFirstFrameEnabled(true);
    system->update(0.01f);
    // At the normal rate 0.01 seconds would not yield even one particle.
    EXPECT_EQ(system->getParticleCount(), 100);
}

TEST_F(ParticleTest, theFactorLimitsEverySystem)
{
    WQZQSParticleSystem::setTotalParticleCountFactor(0.5f);
    system->setEmitFirstFrameEnabled(true);
    system->update(0.01f);
    EXPECT_EQ(system->getParticleCount(), 50);
    WQZQSParticleSystem::setTotalParticleCountFactor(3);
    system->setEmitFirstFrameEnabled(true);
    system->update(0.01f);
    EXPECT_EQ(system->getParticleCount(), 100); // no more than there is room for
}

TEST_F(ParticleTest, hidingAndShowingBeginsAnew)
{
    system->update(0.5f);
    system->setVisible(false);
    EXPECT_FALSE(system->isActive());
    system->setVisible(true);
    EXPECT_TRUE(system->isActive());
    system->update(0.0f);
    // Showing restarts the system, so the 15 particles from before are dropped.
    EXPECT_EQ(system->getParticleCount(), 0);
    system->update(0.5f);
    // Unlike setVisible, this hides the system without stopping it, and emission goes on past 15.
    system->setVisibleOnly(false);
    system->update(0.1f);
    EXPECT_TRUE(system->isActive());
    EXPECT_GT(system->getParticleCount(), 15);
}

TEST_F(ParticleTest, showsItsParticlesWhereTheyWereBorn)
{
    system->update(0.1f);
    draw();
    EXPECT_EQ(pixel(200, 300), red);
    // A size of 10 reaches 5 pixels to each side, so 4 away is covered and 7 away is not.
    EXPECT_EQ(pixel(196, 304), red);
    EXPECT_EQ(pixel(207, 300), black);

    // Stopping first means that what is drawn after the move are the old particles, not new ones.
    system->stopSystem();
    system->setPosition(100, 300);
    system->update(0);
    draw();
    EXPECT_EQ(pixel(200, 300), red); // free particles stay in the world
    // Grouped particles are placed relative to the system, so the same ones now appear at its new
    // position.
    system->positionType = ParticleModel::GROUPED;
    system->update(0);
    draw();
    EXPECT_EQ(pixel(100, 300), red);
    EXPECT_EQ(pixel(200, 300), black);
}

TEST_F(ParticleTest, removesItselfWhenTheLastOneHasDied)
{
    system->setAutoRemoveOnFinish(true);
    system->duration = 0.1f;
    advance(0.5f);
    // Emission ended after 0.1 seconds, but particles with a life of one second are still there
    // and hold the system in place.
    EXPECT_TRUE(system->getParent());
    EXPECT_EQ(WQZQSParticleSystem::getAllWQZQSParticleSystems().size(), 1u);
    advance(1);
    EXPECT_FALSE(system->getParent());
    EXPECT_TRUE(WQZQSParticleSystem::getAllWQZQSParticleSystems().empty());
}

TEST_F(ParticleTest, removesItselfWhenOneSlowFrameHoldsItsWholeLife)
{
    system->setAutoRemoveOnFinish(true);
    system->duration = 0.1f;
    // A single step longer than emission and particle life together must still lead to removal.
    advance(2);
    EXPECT_FALSE(system->getParent());
}

TEST_F(ParticleTest, readsItsPropertyList)
{
    const ValueMap map {
        { "maxParticles", Value(20) },
        { "particleLifespan", Value(2.0) },
        { "emitterType", Value(1) },
        { "maxRadius", Value(50.0) },
        { "minRadius", Value(-1.0) },
        { "duration", Value(-1.0) },
        { "startColorAlpha", Value(1.0) },
        { "startParticleSize", Value(4.0) },
        { "blendFuncSource", Value(770) },
        { "blendFuncDestination", Value(1) },
    };
    WQZQSParticleSystemQuad* read = WQZQSParticleSystemQuad::create(map);
    ASSERT_TRUE(read);
    // The list names no rate; it follows from 20 particles over a lifespan of 2 seconds.
    EXPECT_EQ(read->emissionRate, 10);
    EXPECT_EQ(read->getStartRadius(), 50);
    EXPECT_TRUE(read->isBlendAdditive());
    read->update(0.11f);
    // 10 per second for 0.11 seconds gives 1.1, cut to one.
    ASSERT_EQ(read->getParticleCount(), 1);

    ValueMap other = map;
    other["emitterType"] = Value(2);
    // An emitter type that is not supported makes creation fail and return null.
    EXPECT_FALSE(WQZQSParticleSystemQuad::create(other));
    // Starts again from the good list, so that the picture data is the sole cause of the next
    // failure.
    other = map;
    other["textureImageData"] = Value("bm90IGEgcGljdHVyZQ==");
    EXPECT_FALSE(WQZQSParticleSystemQuad::create(other));
}
