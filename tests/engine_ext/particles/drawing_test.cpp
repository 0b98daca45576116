/*
 * Draws particles set up by property lists and reads the picture back, often at four pixels around
 * the middle, where a texture in four colours tells how a quad was turned, tinted or cut. addOne()
 * prepares a system, run() advances it by frames, and seen() or pixels() draws and reads. Two
 * tests look at the quads or the particle buffer instead. Systems stay in the scene until they are
 * removed, so the table of cases and the gallery clear it in between.
 */
#include "platform/engine/file/file_utils.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "tests/engine_ext/particles/effect_test.h"

#include <filesystem>
#include <set>

using namespace RRP;
using namespace vestra;

namespace {

class ParticleDrawingTest : public EffectTest {
protected:
    // One particle of 100 points in the middle of the stage, in four colours.
    RParticleSystem* addOne(const RRP::Properties& properties)
    {
        // The caller's properties are set after these, so they can override the burst and the
        // size.
        RParticleSystem* system = add({ { "EmissionModuleBurst", burstOf(1) }, { "InitialModuleSize", constant(100) } });
        set(system, properties);
        system->setTexture(quarters(64, 64));
        system->setPosition(200, 300);
        return system;
    }

    // Above left, above right, below left, below right of the middle.
    using Quarters = std::array<Color3B, 4>;
    // The quad reaches 50 from its middle, so samples at 20 lie well inside. A particle of less
    // than 40 points is missed by them and gives black.
    Quarters seen(int distance = 20)
    {
        draw();
        return { pixel(200 - distance, 300 + distance), pixel(200 + distance, 300 + distance),
            pixel(200 - distance, 300 - distance), pixel(200 + distance, 300 - distance) };
    }
    static Quarters all(Color3B color) { return { color, color, color, color }; }

    std::vector<uint8_t> pixels()
    {
        draw();
        return { picture->getData(), picture->getData() + width * height * 4 };
    }
};

TEST_F(ParticleDrawingTest, modulesAndModesDecideWhatAParticleShows)
{
    // A tint multiplies the texture: red keeps red, leaves red of yellow, and turns green and blue
    // black; alpha 51 dims it to 255 * 51 / 255 = 51. Shrunk to 0.3, the quad is 30 points wide
    // and ends 15 from the middle, short of the samples. Of four tiles, 0.3 * 4 = 1.2 picks tile
    // 1, above right; within row 1, 0.6 * 2 = 1.2 picks the right one, yellow.
    const std::tuple<const char*, RRP::Properties, Quarters> cases[] = {
        { "plain", {}, { red, green, blue, yellow } },
        { "turned clockwise", { { "InitialModuleRotation", constant(90) } }, { blue, red, yellow, green } },
        { "horizontal", { { "RendererRenderMode", 2 } }, all(black) },
        { "vertical", { { "RendererRenderMode", 3 }, { "InitialModuleRotation", constant(45) } }, { green, red, yellow, blue } },
        { "hidden", { { "RendererRenderMode", 4 } }, all(black) },
        { "tinted", { { "ColorModuleEnabled", true }, { "ColorModuleGradient", solid({ 255, 0, 0, 255 }) } },
            { red, black, black, red } },
        { "premultiplied", { { "InitialModuleColor", solid({ 255, 0, 0, 51 }) } },
            { Color3B { 51, 0, 0 }, black, black, { 51, 0, 0 } } },
        { "tinted by speed",
            { { "ColorBySpeedModuleEnabled", true }, { "ColorBySpeedModuleGradient", fade(red, blue) },
                { "InitialModuleSpeed", constant(2) } },
            { black, black, blue, black } },
        { "shrunk", { { "SizeModuleEnabled", true }, { "SizeModuleCurve", line(0.3f, 1) } }, all(black) },
        { "shrunk by speed", { { "SizeBySpeedModuleEnabled", true }, { "SizeBySpeedModuleCurve", line(-1, 1) } }, all(black) },
        { "a tile",
            { { "UVModuleEnabled", true }, { "UVModuleTilesX", 2 }, { "UVModuleTilesY", 2 },
                { "UVModuleCurve", constant(0.3f) } },
            all(green) },
        { "a row",
            { { "UVModuleEnabled", true }, { "UVModuleTilesX", 2 }, { "UVModuleTilesY", 2 }, { "UVModuleCurve", constant(0.6f) },
                { "UVModuleAnimationType", 1 }, { "UVModuleRandomRow", false }, { "UVModuleRowIndex", 1 } },
            all(yellow) },
    };
    for (const auto& [name, properties, expected] : cases) {
        addOne(properties);
        // The burst fires in this frame, so curves over the ten-second life are read close to
        // their first value.
        run(1);
        EXPECT_EQ(seen(), expected) << name;
        scene->removeAllChildren();
    }
}

TEST_F(ParticleDrawingTest, aStretchedParticleTrailsBehindItsPlace)
{
    // The length is size times length scale plus speed times velocity scale, 100 * 1 + 200 * 0.5 =
    // 200, so the quad reaches from y = 300 back to y = 100 and stays 100 wide.
    RParticleSystem* system
        = addOne({ { "RendererRenderMode", 1 }, { "RendererLengthScale", 1.f }, { "RendererVelocityScale", 0.5f } });
    run(1);
    // The velocity is written after the frame and no other frame follows, so the particle is still
    // at (200, 300) when Render() builds its quad.
    system->GetParticles().velocity[0] = { 0, 200, 0 };
    const Quad quad = system->getRenderer().Render(*system)[0];
    EXPECT_TRUE(isNear({ quad.tl.x, quad.tl.y, quad.tl.z }, { 250, 300, 0 }));
    EXPECT_TRUE(isNear({ quad.br.x, quad.br.y, quad.br.z }, { 150, 100, 0 }));
}

TEST_F(ParticleDrawingTest, namedFramesMayBeTurnedAndTrimmed)
{
    // The names run from leaf1.png to leaf3.png, but leaf2.png is not put into the cache, so the
    // range has a gap.
    RParticleSystem* system = addOne({ { "UVModuleEnabled", true }, { "UVModuleMode", 1 },
        { "UVModuleFrameNamePrefix", std::string("leaf") }, { "UVModuleFrameStartIndex", 1 }, { "UVModuleFrameEndIndex", 3 },
        { "UVModuleCurve", line(0, 1) }, { "InitialModuleLifetime", constant(1) } });
    // A turned frame is drawn a quarter counter-clockwise: green moves from above right to above
    // left.
    SpriteFrame* turned = SpriteFrame::create(system->getTexture(), { 0, 0, 64, 64 }, true, {}, { 64, 64 });
    SpriteFrameCache::getInstance()->addSpriteFrame(turned, "leaf1.png");
    // This is the blue quarter of the texture, shifted by (16, 16) in a frame of 64 by 64, so it
    // covers just the part above right.
    SpriteFrameCache::getInstance()->addSpriteFrame(
        SpriteFrame::create(system->getTexture(), { 0, 32, 32, 32 }, false, { 16, 16 }, { 64, 64 }), "leaf3.png");
    system->setDisplayFrame(turned);
    // About 20 / 64 = 0.3 of the one-second life shows the first frame, and about 0.6 the last.
    run(20);
    EXPECT_EQ(seen(), (Quarters { green, yellow, red, blue }));
    run(20);
    EXPECT_EQ(seen(), (Quarters { black, blue, black, black }));
    // The cache is a singleton, so the frames would otherwise still be there for later tests.
    SpriteFrameCache::getInstance()->removeSpriteFrames(system->getTexture());
}

TEST_F(ParticleDrawingTest, sortingPutsTheBufferInDrawingOrder)
{
    RParticleSystem* system = addOne({ { "EmissionModuleRate", constant(200) }, { "ShapeModuleEnabled", true },
        { "ShapeModuleType", 0 }, { "InitialModuleLifetime", between(0.1f, 1) } });
    const ParticleSystemParticles& particles = system->GetParticles();
    for (const int mode : { 1, 2, 3 }) {
        set(system, { { "RendererSortMode", mode } });
        run(20);
        // Ascending keys mean smallest z first in mode 1, youngest first in mode 2 and oldest
        // first in mode 3.
        const auto key = [&](size_t i) {
            const float age = particles.startLifetime[i] - particles.lifetime[i];
            return mode == 1 ? particles.position[i].z : mode == 2 ? age : -age;
        };
        // The tolerance covers rounding in the ages. The rate adds about 62 particles in 20
        // frames, so the loop has pairs to compare.
        for (size_t i = 1; i < particles.array_size(); ++i)
            ASSERT_LE(key(i - 1), key(i) + 0.0001f) << mode;
    }
}

TEST_F(ParticleDrawingTest, aMaterialDrawsInBatchesWithItsOwnShader)
{
    // The process id keeps test processes that run at the same time out of each other's folder.
    const std::string folder = testing::TempDir() + "particles_" + std::to_string(getpid()) + "/";
    std::filesystem::create_directories(folder);
    FileUtils* files = FileUtils::getInstance();
    files->writeStringToFile(Program::texturedVertex, folder + "a.vert");
    // The shader ignores the four-coloured texture, so blue in all four samples shows that this
    // program drew them.
    files->writeStringToFile("void main() { gl_FragColor = vec4(0.0, 0.0, 1.0, 1.0); }", folder + "a.frag");
    files->writeStringToFile("material a\n{\ntechnique\n{\npass\n{\nshader\n{\nvertexShader = " + folder
            + "a.vert\nfragmentShader = " + folder + "a.frag\n}\n}\n}\n}\n",
        folder + "a.material");

    RParticleSystem* system = addOne({ { "EmissionModuleBurst", burstOf(12000) }, { "InitialModuleMaxNumParticles", 20000 },
        { "InitialModuleSize", constant(6) } });
    system->setUseMaterialFile(true);
    system->setMaterialFile(folder + "a.material");
    run(1);
    // Particles of 6 points reach only 3 from the middle, hence the distance of 2.
    EXPECT_EQ(seen(2), all(blue));
    EXPECT_EQ(director->getRenderer()->getDrawnBatches(), 3);
    // The particles are still alive, but without a material that loads they are not drawn, not
    // even with a default shader.
    system->setMaterialFile(folder + "missing.material");
    EXPECT_EQ(seen(2), all(black));
    std::filesystem::remove_all(folder);
}

// One fountain for each shape, module and render mode. PARTICLE_GALLERY names a file that takes the picture.
TEST_F(ParticleDrawingTest, theSameSeedGivesTheSamePictureAndEachSettingAnother)
{
    std::vector<RRP::Properties> exhibits;
    for (const int shape : { 0, 1, 2, 3, 4, 5, 7, 8, 9, 10 })
        exhibits.push_back(
            { { "ShapeModuleType", shape }, { "InitialModuleSpeed", constant(0.2f) }, { "ShapeModuleRadius", 2.5f },
                { "ShapeModuleLength", 3.f }, { "ShapeModuleBoxX", 6.f }, { "ShapeModuleBoxZ", 3.f } });
    exhibits.insert(exhibits.end(),
        {
            {},
            { { "InitialModuleGravityModifier", 1.f } },
            { { "VelocityModuleEnabled", true }, { "VelocityModuleXCurve", line(8, -12) } },
            { { "ForceModuleEnabled", true }, { "ForceModuleXCurve", constant(6) } },
            { { "ClampVelocityModuleEnabled", true }, { "ClampVelocityModuleDampen", 0.2f } },
            { { "ColorModuleEnabled", true }, { "ColorModuleGradient", fade(red, blue) } },
            { { "ColorBySpeedModuleEnabled", true }, { "ColorBySpeedModuleGradient", fade(red, green) },
                { "ColorBySpeedModuleRange", Vec2 { 3, 5 } } },
            { { "SizeModuleEnabled", true }, { "SizeModuleCurve", line(0, 3) } },
            { { "SizeBySpeedModuleEnabled", true }, { "SizeBySpeedModuleCurve", line(0, 2) },
                { "SizeBySpeedModuleRange", Vec2 { 3, 5 } } },
            { { "RotationModuleEnabled", true }, { "RotationModuleRate", constant(90) } },
            { { "RotationBySpeedModuleEnabled", true }, { "RotationBySpeedModuleCurve", line(0, -200) } },
            { { "UVModuleEnabled", true }, { "UVModuleTilesX", 2 }, { "UVModuleTilesY", 2 }, { "UVModuleCurve", line(0, 1) } },
            { { "RendererRenderMode", 1 }, { "RendererLengthScale", 4.f } },
            { { "RendererRenderMode", 3 } },
        });

    // The exhibit's properties are set last and win over the common ones, such as the start speed.
    const auto show = [&](size_t index, Vec2 place) {
        RParticleSystem* system = addOne({ { "EmissionModuleRate", constant(60) }, { "InitialModuleLifetime", constant(1) },
            { "InitialModuleSize", constant(0.6f) }, { "InitialModuleSpeed", between(3, 5) }, { "RendererScale", 10.f },
            { "ShapeModuleEnabled", true } });
        set(system, exhibits[index]);
        // Start velocities point along z, so the node is tipped to let them rise in the picture.
        system->setRotation3D({ -90, 0, 0 });
        system->setPosition(place);
    };
    const auto gallery = [&] {
        scene->removeAllChildren();
        // Exhibits stand four to a row from the top: number 5 is in column 1 of row 1, at (150,
        // 440), which is 40 above the lower edge of its cell.
        for (size_t i = 0; i < exhibits.size(); ++i)
            show(i, { 50.f + 100 * static_cast<float>(i % 4), 540.f - 100 * static_cast<float>(i / 4) });
        run(25, 0.03f);
        return pixels();
    };
    const std::vector<uint8_t> first = gallery();
    // The second gallery consists of new systems, so equal pictures show that the seed alone
    // decides the random values.
    EXPECT_TRUE(first == gallery());
    if (const char* file = std::getenv("PARTICLE_GALLERY"))
        save(file);

    std::set<std::vector<uint8_t>> cells;
    for (size_t i = 0; i < exhibits.size(); ++i) {
        std::vector<uint8_t> cell;
        // A row of a cell is 100 pixels of 4 bytes. For exhibit 5 the first one starts at byte
        // (100 * 400 + 100) * 4 = 160400.
        for (size_t row = 0; row < 100; ++row)
            std::copy_n(&first[((i / 4 * 100 + row) * width + i % 4 * 100) * 4], 400, std::back_inserter(cell));
        // The set refuses a duplicate, so a setting that has no visible effect in its cell fails
        // here.
        EXPECT_TRUE(cells.insert(cell).second) << "exhibit " << i << " looks like an earlier one";
    }
}

}
