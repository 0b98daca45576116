/*
 * Checks the arithmetic under the particle effects: random numbers, keyed curves, their integrals,
 * gradients, rotations and particle storage. Curve data is written with the short helpers, turned
 * into a runtime curve by curveOf, and then evaluated alone or through a block of particles.
 * Expected values are mostly small sums that can be redone by hand, so a failure points at one
 * formula. Several tests ask the same object again after changing it, since cached segments and
 * borrowed memory must not outlive the change.
 */
#include "src/engine_ext/particles/math/transform.h"
#include "src/engine_ext/particles/state/particle_block.h"
#include "tests/engine_ext/particles/effect_test.h"

#include <gmock/gmock.h>

using namespace RRP;
using testing::ElementsAre;

namespace {

// TransferFromData fills a curve that already exists; returning it lets a test build one inside an
// expression.
MinMaxCurve curveOf(const MinMaxCurveData& data)
{
    MinMaxCurve curve;
    TransferFromData(curve, data);
    return curve;
}

TEST(ParticleRandom, drawsTheKnownSequences)
{
    Xorshift128 one(1), zero;
    // Braced initialisers run from left to right, so each generator's two draws land in the order
    // they were made.
    EXPECT_THAT((std::array { one.next(), one.next(), zero.next(), zero.next() }),
        ElementsAre(3690984874u, 2346916618u, 1900725526u, 1900725046u));
    ResetGlobalRandomSeed();
    EXPECT_EQ(GetGlobalRandomSeed(), 4920u);
}

TEST(KeyedCurve, wrapsOutsideItsKeys)
{
    struct Case {
        int mode;
        float time, value;
    };
    for (const auto [mode, time, value] : { Case { 8, -3, 0 }, { 8, 2, 4 }, { 3, 9, 4 }, { 2, 2, 0 }, { 2, -0.5f, 3 },
             { 2, 4.5f, 1 }, { 4, 2.5f, 3 }, { 4, -0.5f, 1 }, { 4, 0.5f, 1 } }) {
        AnimationCurve curve;
        curve.Assign({ { 0, 0, 2, 2 }, { 2, 4, 2, 2 } });
        curve.SetPreInfinity(mode);
        curve.SetPostInfinity(mode);
        EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << mode << " at " << time;
        EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << "from the cache";
        // EvaluateClamp holds the end values whatever the wrap mode is.
        EXPECT_FLOAT_EQ(curve.EvaluateClamp(time), std::clamp(2 * time, 0.f, 4.f));
    }
}

TEST(KeyedCurve, stepsAndForgetsItsCacheWhenKeysChange)
{
    AnimationCurve curve;
    // A curve without keys gives 0.
    EXPECT_EQ(curve.Evaluate(0.5f), 0);
    // An infinite tangent makes a step: the value stays 1 until the key at time 1 is reached.
    curve.Assign({ { 0, 1, 0, infinity }, { 1, 5 }, { 2, 7 } });
    EXPECT_EQ(curve.Evaluate(1), 5);
    EXPECT_FLOAT_EQ(curve.Evaluate(1.25f), 5.3125f); // 5 + 2 * (3/16 - 2/64)
    EXPECT_EQ(curve.Evaluate(0.99f), 1);
    // A second key at a time already taken is refused with -1; an accepted one returns its index.
    EXPECT_EQ(curve.AddKey({ 1, 9 }), -1);
    EXPECT_EQ(curve.AddKey({ 0.5f, 5 }), 1);
    // The same time gave 1 before. The new key at 0.5 makes the stretch up to time 1 flat at 5, so
    // a segment remembered from before would show here.
    EXPECT_EQ(curve.Evaluate(0.99f), 5);

    AnimationCurveTpl<Vec3> path;
    path.Assign({ { 0, { 0, 0, 0 }, {}, { infinity, 0, 0 } }, { 1, { 2, 2, 4 } } });
    // Tangents work per component: x has the infinite one and still holds 0, while y and z are
    // halfway to 2 and 4.
    EXPECT_TRUE(isNear(path.Evaluate(0.5f), { 0, 1, 2 }));
}

TEST(MinMaxCurve, evaluatesEveryModeTheSameWayAloneAndInBlocks)
{
    MinMaxCurveData halved = between(2, 4), twoLines = line(0, 4),
                    twoLong = through({ { 0, 4 }, { 0.2f, 4 }, { 0.4f, 4 }, { 1, 4 } });
    halved.scalar = 0.5f;
    twoLines.state = twoLong.state = MinMaxCurveState::TwoCurves;
    twoLines.minCurve = twoLong.minCurve = line(0, -4).maxCurve;
    // Values are taken at time 0.25 with random share 0.25. For halved that is (2 + 0.25 * 2) *
    // 0.5 = 1.25; for twoLines the bounds are -1 and 1, giving -0.5; for twoLong they are -1 and
    // 4, giving 0.25. The three-key curve reaches 1 + 8 * 0.125 = 2, doubled by its scalar.
    const std::pair<MinMaxCurveData, float> cases[] = { { constant(7), 7 }, { halved, 1.25f }, { line(0, 2), 0.5f },
        { through({ { 0, 0 }, { 0.125f, 1, 0, 8 }, { 1, 8, 8, 0 } }, 2), 4 }, { twoLines, -0.5f }, { twoLong, 0.25f } };

    ParticleSystemParticles particles;
    // With 3 of 4 seconds left the particle has lived a quarter of its life, which matches the
    // time 0.25 used for the lone evaluation.
    particles.AddParticle({ .randomSeed = 77, .lifetime = 3, .startLifetime = 4 });
    const ParticleBlock block { particles, 0, 1 };
    for (const auto& [data, value] : cases) {
        const MinMaxCurve curve = curveOf(data);
        EXPECT_FLOAT_EQ(Evaluate(curve, 0.25f, 0.25f), value);
        // The block derives its random share from the particle's seed and the offset, so the lone
        // call must draw from the same pair.
        EXPECT_FLOAT_EQ(block.sample(curve, byAge, RandomOffset::Size)[0],
            Evaluate(curve, 0.25f, randomOf(77, RandomOffset::Size).nextFloat()));
    }
    EXPECT_FALSE(curveOf(twoLong).isOptimized);
    EXPECT_FALSE(curveOf(through({ { 0, 0 }, { 0.9f, 1 } })).isOptimized);
    // Ends that miss 0 and 1 by 0.00005 still count as the ends, whereas a last key at 0.9 does
    // not.
    EXPECT_TRUE(curveOf(through({ { 0.00005f, 0 }, { 0.99995f, 1 } })).isOptimized);
}

TEST(MinMaxCurve, findsItsExtremesAndIntegrals)
{
    // The curve is 3t(1 - t)², highest at t = 1/3, where it is 4/9. The peak lies between the
    // keys, so looking at key values would miss it.
    EXPECT_FLOAT_EQ(curveOf(through({ { 0, 0, 0, 3 }, { 1, 0 } })).FindMinMax().max, 4 / 9.f);
    const CurveIntegrals ramp(curveOf(line(0, 1)));
    EXPECT_FLOAT_EQ(ramp.once(1, 0), 0.5f);
    EXPECT_FLOAT_EQ(ramp.twice(1, 0), 1 / 6.f);
    // The integral of 1 - 2t is t - t², which peaks at 0.25 halfway, where the curve itself
    // crosses zero.
    EXPECT_FLOAT_EQ(curveOf(line(1, -1)).FindMinMaxIntegrated().max, 0.25f);
    EXPECT_NEAR(curveOf(line(0, 1)).FindMinMaxDoubleIntegrated().max, 1 / 6.f, 1e-5);
    EXPECT_FLOAT_EQ(curveOf(through({ { 0.25f, -1 }, { 1, -1 } })).FindMinMaxIntegrated().min, -1.01f);
    // These are the coefficients of (x - 1)(x - 2)(x - 3); the order of the roots is left open.
    EXPECT_THAT(CubicPolynomialRootsGeneric(1, -6, 11, -6).values,
        testing::UnorderedElementsAre(testing::FloatEq(1), testing::FloatEq(2), testing::FloatEq(3)));
    // x³ = 1 has one real root, and the complex pair is not counted.
    EXPECT_EQ(CubicPolynomialRootsGeneric(1, 0, 0, -1).count, 1);
}

TEST(MinMaxCurve, aCurveOfTooManySegmentsIsIntegratedFromSamples)
{
    std::vector<Keyframe> keys;
    // 1/32 is exact in binary, so the sum reaches 1 without error and the loop yields 33 keys.
    for (float time = 0; time <= 1; time += 1 / 32.f)
        keys.push_back({ time, time, 1, 1 });
    const MinMaxCurve curve = curveOf(through(keys));
    EXPECT_FALSE(CurvesSupportProcedural(curve));
    EXPECT_NEAR(CurveIntegrals(curve).once(1, 0), 0.5f, 1e-5);
}

TEST(Gradient, blendsInPackedIntegers)
{
    GradientNEW gradient;
    // The keys come in with the later one first, yet red at time 0 must still be the start.
    // Halfway, 255 / 2 is cut to 127.
    gradient.SetColorKeys({ { { { 0, 0, 1, 1 }, 1 }, { { 1, 0, 0, 1 }, 0 } } });
    EXPECT_EQ(unpacked(gradient.Evaluate(0.5f)), Color4B(127, 0, 127, 255));
    EXPECT_EQ(unpacked(gradient.Evaluate(-1)), Color4B(255, 0, 0, 255));

    gradient.SetAlphaKeys({ { { 0, 0 }, { 1, 0.5f }, { 0, 1 } } });
    OptimizedGradient table;
    gradient.InitializeOptimized(table);
    // The table merges the times of colour and alpha keys; 0.5 becomes 32767.5 and is rounded to
    // 32768.
    EXPECT_THAT(std::vector(table.times.begin(), table.times.begin() + table.count), ElementsAre(0, 32768, 65535));
    EXPECT_EQ(unpacked(gradient.Evaluate(0.75f)), Color4B(64, 0, 190, 128));
    EXPECT_EQ(unpacked(table.Evaluate(0.75f)), Color4B(63, 0, 191, 127)); // Its share rounds up to 128.
    // A time that is not a number falls back to the start of the table.
    EXPECT_EQ(unpacked(table.Evaluate(NAN)), Color4B(255, 0, 0, 0));

    // A lone colour key holds for the whole range, while the alpha keys set earlier still apply
    // and end at 0.
    gradient.SetColorKeys({ { GradientNEW::ColorKey { { 0, 1, 0, 1 }, 0.3f } } });
    EXPECT_EQ(unpacked(gradient.Evaluate(1)), Color4B(0, 255, 0, 0));
    EXPECT_EQ(tinted({ 200, 100, 50, 255 }, { 255, 255, 255, 127 }), Color4B(200, 100, 50, 127));
}

TEST(ParticleMath, convertsBetweenRotations)
{
    Matrix3x3f matrix;
    Vec3 angles;
    EulerToMatrix({ -0.3f, 0.5f, 1 }, matrix);
    EXPECT_TRUE(MatrixToEuler(matrix, angles));
    // Angles come back between 0 and a full turn, so -0.3 returns as its positive equivalent.
    EXPECT_TRUE(isNear(angles, { fullTurn - 0.3f, 0.5f, 1 }));

    // The opposite direction is the awkward case, as no single axis of rotation follows from the
    // two vectors. A determinant of 1 rules out a mirror image.
    for (const Vec3 to : { Vec3 { 1, 0, 0 }, { -1, 0, 0 }, { 0, 0.6f, 0.8f } }) {
        matrix.SetFromToRotation({ 1, 0, 0 }, to);
        EXPECT_TRUE(isNear(matrix * Vec3 { 1, 0, 0 }, to));
        EXPECT_NEAR(matrix.GetDeterminant(), 1, 1e-5);
    }
    matrix.Scale({ 2, 4, 8 });
    Matrix3x3f inverse = matrix;
    EXPECT_TRUE(inverse.Invert());
    EXPECT_TRUE(isNear(inverse * (matrix * Vec3 { 1, 2, 3 }), { 1, 2, 3 }));
    // Looking along the up vector leaves the sideways axis undefined, so no rotation can be built.
    EXPECT_FALSE(LookRotationToMatrix({ 0, 2, 0 }, { 0, 1, 0 }, matrix));

    const auto parent = vestra::makeRef<vestra::Node>(), child = vestra::makeRef<vestra::Node>();
    parent->addChild(child);
    parent->setRotation(90);
    child->setScale(2, 3);
    // The parent's quarter turn must not swap the child's x and y scales.
    EXPECT_TRUE(isNear(Transform::GetWorldScaleLossy(*child), { 2, 3, 1 }));
}

TEST(ParticleBuffer, keepsItsParticlesWhenItOutgrowsExternalMemory)
{
    std::vector<float> block(2 * ParticleSystemParticles::GetParticleSize() / sizeof(float));
    ParticleSystemParticles particles;
    particles.array_assign_external(block.data(), 2);
    particles.CopyFromArrayAOS({ { { .position = { 1, 2, 3 } }, { .position = { 4, 5, 6 }, .size = 9 } } });
    // Positions lie one after another at the start of the memory, so float 3 is the second
    // particle's x.
    EXPECT_EQ(block[3], 4);
    // The third particle no longer fits in the borrowed block, so the contents have to move.
    particles.AddParticle({});
    // Releases the borrowed memory, so that the swap and read below depend on the particles' own
    // copy.
    block = std::vector<float>();
    particles.element_swap(1, 2);
    EXPECT_EQ(particles.get(2).size, 9);
}

}
