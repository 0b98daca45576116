/*
 * Writes particle settings as JSON and as bytes and reads them back, then feeds the readers and
 * the properties with broken or absurd input. A round trip has to reproduce the bytes, a refused
 * stream must leave the settings as they were, and whatever is accepted must be playable. The
 * random tests start from a fixed seed, so a failure can be repeated with the same number of
 * rounds.
 */
#include "src/engine_ext/particles/streams/binary_streams.h"
#include "src/engine_ext/particles/streams/json_streams.h"
#include "tests/engine_ext/particles/effect_test.h"

#include <gmock/gmock.h>
#include <random>

using namespace RRP;
using testing::HasSubstr;

namespace {

class ParticleStreamsTest : public EffectTest {
protected:
    // Every module is on.
    RParticleSystem* addRich(vestra::Node* parent = nullptr)
    {
        RParticleSystem* system
            = add({ { "EmissionModuleRate", constant(50) }, { "EmissionModuleBurst", burstOf(7, 0.1f) },
                      { "SizeModuleCurve", through({ { 0, 1, 0, infinity }, { 0.3f, 2 }, { 0.6f, 0.1f }, { 1, 0 } }) },
                      { "ForceModuleXCurve", between(-1, 1) }, { "ColorModuleGradient", fade(vestra::red, vestra::blue) },
                      { "InitialModuleLifetime", constant(0.2f) }, { "RendererScale", 20.f }, { "RandomSeed", -5 } },
                parent);
        // Modules are found by the end of their property names, so a new one is covered without a
        // change here.
        for (const Field& field : system->properties()) {
            if (std::string_view(field.property).ends_with("Enabled"))
                field.set(true);
        }
        system->setTexture(vestra::plain(Color4B::WHITE));
        return system;
    }

    // Transfer() serves both reading and writing, so it gets a copy to work on. Passing a system
    // copies just its settings.
    static std::string jsonOf(ParticleSystemSettings settings)
    {
        JsonWrite out;
        settings.Transfer(out);
        return out.getText();
    }

    static std::vector<uint8_t> bytesOf(ParticleSystemSettings settings)
    {
        StreamedBinaryWrite out;
        settings.Transfer(out);
        return out.getBytes();
    }

    static bool read(ParticleSystemSettings& settings, const std::string& text)
    {
        JsonRead in(text);
        return settings.Transfer(in);
    }

    static bool read(ParticleSystemSettings& settings, std::span<const uint8_t> bytes)
    {
        StreamedBinaryRead in(bytes);
        return settings.Transfer(in);
    }

    // PARTICLE_DAMAGE_ROUNDS makes the damage tests run longer.
    const int rounds = std::getenv("PARTICLE_DAMAGE_ROUNDS") ? std::atoi(std::getenv("PARTICLE_DAMAGE_ROUNDS")) : 100;
    std::mt19937 random { 1 };
};

TEST_F(ParticleStreamsTest, bothFormsBringBackWhatWasWritten)
{
    RParticleSystem* original = addRich();
    ParticleSystemSettings fromText, fromBytes;
    ASSERT_TRUE(read(fromText, jsonOf(*original)));
    // The bytes are made from what the text brought back, so a loss in either form shows up
    // against the original.
    ASSERT_TRUE(read(fromBytes, bytesOf(fromText)));
    EXPECT_EQ(bytesOf(fromBytes), bytesOf(*original));
    EXPECT_EQ(fromBytes.readOnlyState.rendererScale, 20);
    // The infinite slope of the first key holds its value of 1 until the next key at 0.3, so
    // infinity has to survive both forms.
    EXPECT_EQ(Evaluate(fromBytes.sizeModule.curve, 0.29f, 0), 1);

    const std::string text = jsonOf(*original);
    // The seed of -5 is stored unsigned, as 4294967296 - 5 = 4294967291.
    EXPECT_THAT(text, testing::StartsWith(R"({"lengthInSec":100.0,"startDelay":0.0,"speed":1.0,"randomSeed":4294967291,)"));
    EXPECT_THAT(
        text, HasSubstr(R"("m_Curve":[{"data":{"time":0.0,"value":1.0,"inSlope":0.0,"outSlope":0.0}}],"m_PreInfinity":2)"));
    EXPECT_THAT(text, HasSubstr(R"("CollisionModule":{"enabled":false,"TODO: CollisionModule::Transfer":true})"));
    // 21 curves of 102 bytes, 3 gradients of 142, and 211 bytes of plain fields
    EXPECT_EQ(bytesOf({}).size(), 21u * 102 + 3 * 142 + 211);
}

TEST_F(ParticleStreamsTest, missingMembersAreZeroAndLimitsApply)
{
    ParticleSystemSettings settings;
    // A missing member is read as 0 and then limited, so lengthInSec becomes 0.1. Names are
    // case-sensitive, so Angle doesn't set the angle. Some limits depend on a neighbour: with four
    // rows of tiles rowIndex 7 becomes 3, and the end of a range is kept 0.001 above its start.
    ASSERT_TRUE(
        read(settings, R"({"looping":1,"speed":-2,"ShapeModule":{"type":12,"Angle":5},"EmissionModule":{"m_BurstCount":200},
        "UVModule":{"tilesY":4,"rowIndex":7,"cycles":2.7},"RotationBySpeedModule":{"range":{"x":5,"y":5}}})"));
    // The number 1 does not count as true.
    EXPECT_FALSE(settings.readOnlyState.looping);
    EXPECT_EQ(settings.readOnlyState.lengthInSec, 0.1f);
    EXPECT_EQ(settings.readOnlyState.speed, 0);
    EXPECT_EQ(settings.initialModule.startLifetime.scalar, 0.05f);
    EXPECT_EQ(settings.shapeModule.type, 11);
    EXPECT_EQ(settings.shapeModule.angle, 0);
    EXPECT_EQ(settings.emissionModule.bursts.m_BurstCount, 4);
    EXPECT_EQ(std::tuple(settings.uvModule.tilesX, settings.uvModule.rowIndex, settings.uvModule.cycles), std::tuple(1, 3, 2.f));
    EXPECT_EQ(settings.rotationBySpeedModule.range.y, 5.001f);
    EXPECT_EQ(settings.colorModule.gradient.maxGradient.m_NumColorKeys, 2);
}

TEST_F(ParticleStreamsTest, aDamagedStreamChangesNothing)
{
    RParticleSystem* system = addRich();
    // The default settings differ from the rich ones, so a stream applied only in part would show
    // in the last comparison.
    const std::vector<uint8_t> before = bytesOf(*system), other = bytesOf({});
    for (const std::string text : { "", "[]", "{", R"({"speed":"fast"})", R"({"randomSeed":1.5})", R"({"SizeModule":3})",
             R"({"SizeModule":{"curve":{"maxCurve":{"m_Curve":{}}}}})",
             R"({"ColorModule":{"gradient":{"maxGradient":{"m_NumColorKeys":9}}}})" })
        EXPECT_FALSE(read(*system, text)) << text;
    // Only the last byte is missing: almost everything can be read, and still nothing may be kept.
    EXPECT_FALSE(read(*system, std::span(other).first(other.size() - 1)));
    EXPECT_FALSE(read(*system, std::vector<uint8_t>(5000, 0xff)));
    EXPECT_EQ(bytesOf(*system), before);
}

TEST_F(ParticleStreamsTest, whatSurvivesRandomDamageCanBePlayed)
{
    RParticleSystem* system = addRich();
    const auto damaged = [&](auto stream, int changes) {
        // About half of the new bytes are characters of numbers, so that damaged text can still be
        // parsed and brings odd values. The remainder by 12 leaves out the zero that ends the
        // literal.
        while (changes-- > 0)
            stream[random() % stream.size()] = random() % 2 ? "0123456789-e"[random() % 12] : random();
        return stream;
    };
    const std::string text = jsonOf(*system);
    const std::vector<uint8_t> bytes = bytesOf(*system);
    int accepted = 0;
    for (int round = 0; round < rounds; ++round) {
        // Odd rounds damage the text and even ones the bytes, each time on a fresh copy, so damage
        // doesn't pile up in the stream.
        accepted += round % 2 ? read(*system, damaged(text, 2)) : read(*system, damaged(bytes, 8));
        system->initialModule.maxNumParticles %= 200; // More are only slow.
        system->ClearAndPlayTree();
        run(3, 0.1f);
    }
    // The two limits make sure that the rounds saw both accepted and refused streams.
    EXPECT_GT(accepted, rounds / 10);
    EXPECT_LT(accepted, rounds);
}

TEST_F(ParticleStreamsTest, absurdPropertiesAreHarmless)
{
    const auto number = [&] { return std::array { 0.f, -1.f, 1.f, 0.3f, 1e-30f, 1e30f, -1e30f, infinity, NAN }[random() % 9]; };
    const auto integer = [&] { return std::array { 0, 1, 2, 3, 4, 10, -1, INT32_MAX, INT32_MIN }[random() % 9]; };
    const auto keys = [&] {
        AnimationCurveData curve { std::vector<Keyframe>(random() % 12), integer(), integer() };
        // The times are not sorted and may repeat, and the list may be empty.
        std::ranges::generate(curve.keys, [&] { return Keyframe { number(), number(), number(), number() }; });
        return curve;
    };
    const auto gradient = [&] {
        GradientNEWData data;
        for (size_t count = random() % 12; count > 0; --count) {
            data.colorKeys.push_back({ static_cast<uint16_t>(integer()), {} });
            data.alphaKeys.push_back({ static_cast<uint16_t>(random()), 300 });
        }
        return data;
    };

    for (int round = 0; round < rounds; ++round) {
        RParticleSystem* parent = addRich();
        for (RParticleSystem* system : { parent, addRich(parent) }) {
            for (const Field& field : system->properties()) {
                // Holds one value for each type of property, in the order of the variant's
                // alternatives, so that index() finds the one of the field's own type.
                const PropertyData candidates[] = { random() % 2 == 0, integer(), number(), Vec2 { number(), number() },
                    std::string("x"), MinMaxCurveData { static_cast<MinMaxCurveState>(integer()), number(), keys(), keys() },
                    MinMaxGradientData { gradient(), gradient(), {}, {}, static_cast<MinMaxGradientState>(integer()) },
                    burstOf(65535, number()) };
                // About one property in six is changed. The result is ignored, because refusing a
                // value is as acceptable as limiting it.
                if (random() % 6 == 0)
                    system->setProperty(field.property, candidates[field.get().index()]);
            }
            system->initialModule.maxNumParticles %= 50;
            // Infinite speed is tried in the first round only; in the others the speed is capped
            // at 2.
            system->readOnlyState.speed = round == 0 ? infinity : std::min(system->readOnlyState.speed, 2.f);
        }
        run(3, 0.1f);
        parent->Update1(0.1f, RParticleSystem::Mode::Procedural);
        EXPECT_LT(parent->GetParticleCount(), 50u);
        parent->removeFromParent();
    }
}

}
