/*
 * Runs actions on a node by feeding the director frames of chosen lengths, then compares the
 * node's properties and the notes left by callbacks. An action takes its start in the first frame
 * after runAction, whatever that frame's length, which is why most tests send a frame(0) before
 * the time that counts. The later part checks the easing curves as plain functions, without a node
 * or a director.
 */
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

#include <gmock/gmock.h>

using namespace vestra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ActionTest : public testing::Test {
protected:
    ActionTest()
    {
        director.reset();
        frame(0); // the very first one never has a length
        // Actions advance only on a running node, and this one is in no scene that would enter it.
        node->onEnter();
    }
    ~ActionTest() override
    {
        // A test may have given its node away or taken it off the stage already.
        if (node && node->isRunning())
            node->onExit();
        node = nullptr;
        director.reset();
    }

    void frame(float dt) { director.runFrame(dt, Director::FrameEnd::Visited); }
    // Leaves its name in notes when it runs, so a test can read which instants of a sequence were
    // reached and in which order.
    CallFunc* note(const std::string& name)
    {
        return CallFunc::create([this, name] { notes.push_back(name); });
    }

    Director& director = *Director::getInstance();
    RefPtr<Node> node = makeRef<Node>();
    std::vector<std::string> notes;
};

TEST_F(ActionTest, startsInTheNextFrameAndEndsExactly)
{
    std::vector<float> values;
    // The first frame gives the start value 2, the second 2 + 3 * 0.1 / 0.3 = 3, the third is cut
    // at the end value 5. The fourth adds nothing, as the action has been removed.
    const RefPtr<Action> action = node->runAction(FloatTo::create(0.3f, 2, 5, [&](float value) { values.push_back(value); }));
    frame(10); // a long frame does not eat the beginning
    frame(0.1f);
    EXPECT_FALSE(action->isDone());
    frame(10);
    frame(10);
    EXPECT_THAT(values, ElementsAre(2, testing::FloatEq(3), 5));
    EXPECT_TRUE(action->isDone());
    EXPECT_THAT(node->getActions(), IsEmpty());
}

TEST_F(ActionTest, changesTheirProperty)
{
    node->setPosition(10, 20);
    node->runAction(MoveTo::create(1, { 20, 40 }));
    node->runAction(ScaleTo::create(1, 3, 5));
    node->runAction(RotateTo::create(1, 7200));
    node->runAction(SkewTo::create(1, 10, 20));
    node->runAction(ResizeTo::create(1, { 100, 50 }));
    node->runAction(FadeTo::create(1, 55));
    node->runAction(TintTo::create(1, 55, 155, 255));
    frame(0);
    frame(0.5f);
    // Everything is half way from its value at the start: colour and opacity come from 255, so 55
    // gives 155. The rotation takes the whole way to 7200 and is not shortened to a turn of less
    // than 360 degrees.
    EXPECT_EQ(node->getPosition(), Vec2(15, 30));
    EXPECT_EQ(node->getScaleX(), 2);
    EXPECT_EQ(node->getScaleY(), 3);
    EXPECT_EQ(node->getRotation(), 3600);
    EXPECT_EQ(node->getSkewY(), 10);
    EXPECT_EQ(node->getContentSize(), (Size { 50, 25 }));
    EXPECT_EQ(node->getOpacity(), 155);
    EXPECT_EQ(node->getColor(), (Color3B { 155, 205, 255 }));
}

TEST_F(ActionTest, bezierPassesThroughTheCurve)
{
    node->runAction(BezierTo::create(1, { { 8, 0 }, 2, { 0, 8 }, { 8, 8 }, {} }));
    frame(0);
    frame(0.5f);
    // At t = 0.5 the control points weigh 3/8 each and the end 1/8: x = 0 + 3 + 1 = 4, y = 3 + 3 +
    // 0 = 6.
    EXPECT_EQ(node->getPosition(), Vec2(4, 6));
    frame(0.5f);
    EXPECT_EQ(node->getPosition(), Vec2(8, 0));
}

TEST_F(ActionTest, sequenceLosesNoTimeAndNoInstant)
{
    node->runAction(Sequence::create(note("a"), DelayTime::create(0.015f), note("b"), MoveBy::create(1, { 100, 0 }), note("c"),
        MoveBy::create(1, { 0, 100 }), note("d"), note("e")));
    frame(0);
    EXPECT_THAT(notes, ElementsAre("a"));
    // The delay takes 0.015 of it and the move gets the remaining 0.5, so x is at 50. The next
    // frame likewise spends 0.5 on the rest of this move and 0.5 on the second.
    frame(0.515f);
    EXPECT_THAT(notes, ElementsAre("a", "b"));
    EXPECT_NEAR(node->getPositionX(), 50, 0.001f);
    frame(1);
    EXPECT_THAT(notes, ElementsAre("a", "b", "c"));
    EXPECT_NEAR(node->getPositionX(), 100, 0.001f);
    EXPECT_NEAR(node->getPositionY(), 50, 0.001f);
    frame(5);
    EXPECT_THAT(notes, ElementsAre("a", "b", "c", "d", "e"));
    EXPECT_EQ(node->getPosition(), Vec2(100, 100));
}

TEST_F(ActionTest, sequenceOfNothingIsNone)
{
    EXPECT_EQ(Sequence::create(std::vector<FiniteTimeAction*>()), nullptr);
    // One null member makes the whole sequence null, rather than a shorter one.
    EXPECT_EQ(Sequence::create({ DelayTime::create(1), nullptr }), nullptr);
    EXPECT_EQ(EaseSineIn::create(nullptr), nullptr);
}

TEST_F(ActionTest, membersOfTheSameStepRunAfterTheNodeIsGone)
{
    auto parent = makeRef<Node>();
    parent->onEnter();
    parent->addChild(node);
    const Weak<Node> watch = node;
    // Members without a length belong to the step that reaches them, so the note after RemoveSelf
    // still runs although the node has left its parent. The delay ends the step, and what follows
    // it is lost with the node.
    node->runAction(Sequence::create(RemoveSelf::create(), note("same step"), DelayTime::create(0.1f), note("later")));
    // Leaves the parent as the owner, so that removing the node really destroys it.
    node = nullptr;
    frame(0);
    frame(1);
    EXPECT_THAT(notes, ElementsAre("same step"));
    EXPECT_FALSE(watch);
    parent->onExit();
}

TEST_F(ActionTest, stoppingInsideAStep)
{
    auto* other = node->runAction(Sequence::create(DelayTime::create(0.1f), note("other")));
    other->setTag(5);
    node->runAction(Sequence::create(CallFunc::create([this] {
        // Stops the other sequence before its note is due, and the next line stops the very
        // sequence that is running. Its current step is still finished, hence "same step".
        node->stopActionByTag(5);
        node->stopAllActions();
        // Started after the stop, so it is not caught by it; it begins in the next frame and its
        // note comes last.
        node->runAction(note("new"));
    }),
        note("same step"), DelayTime::create(0.1f), note("later")));
    frame(0);
    frame(1);
    frame(1);
    EXPECT_THAT(notes, ElementsAre("same step", "new"));
}

TEST_F(ActionTest, sequenceMayStartItselfAnew)
{
    RefPtr<Action> round;
    int rounds = 0;
    // The callback refers to the variable and holds no reference of its own; a counted copy would
    // make the sequence keep itself alive.
    round = Sequence::create(DelayTime::create(0.1f), CallFunc::create([&] {
        ++rounds;
        node->runAction(round);
    }));
    node->runAction(round);
    director.advance(1);
    // Each new start spends a frame that does not count, so a second holds somewhat fewer than the
    // ten rounds of 0.1.
    EXPECT_GE(rounds, 8);
    EXPECT_LE(rounds, 10);
    // The callback uses locals of this test and must not run after its end.
    node->stopAllActions();
}

TEST_F(ActionTest, spawnRunsAllAndFinishedMembersLetGo)
{
    node->runAction(Spawn::create(MoveBy::create(1, { 10, 0 }), Sequence::create(FadeTo::create(0.5f, 0), note("faded"))));
    frame(0);
    frame(0.5f);
    EXPECT_EQ(node->getOpacity(), 0);
    EXPECT_THAT(notes, ElementsAre("faded"));
    // The fade ended at 0.5 while the move goes on; a finished member that still wrote its end
    // value would put this back to 0.
    node->setOpacity(200);
    frame(0.25f);
    EXPECT_EQ(node->getOpacity(), 200);
    EXPECT_EQ(node->getPositionX(), 7.5f);
}

TEST_F(ActionTest, speedChangesWhileRunning)
{
    auto* speed = Speed::create(MoveBy::create(1, { 100, 0 }), 0.5f);
    node->runAction(speed);
    frame(0);
    frame(0.5f);
    EXPECT_NEAR(node->getPositionX(), 25, 0.001f);
    // Holds from here on and leaves the time already spent alone: 0.5 * 0.5 + 0.25 * 2 = 0.75 of
    // the way.
    speed->setSpeed(2);
    frame(0.25f);
    EXPECT_NEAR(node->getPositionX(), 75, 0.001f);
}

TEST_F(ActionTest, oneMoveForSeveralNodes)
{
    const RefPtr<Node> other = makeRef<Node>();
    other->onEnter();
    other->setPosition(100, 0);
    auto* move = Sequence::create(EaseIn::create(MoveBy::create(1, { 10, 0 }), 2), RunOn::create(node, Hide::create()));
    node->runAction(move);
    frame(0);
    frame(0.5f);
    // The original is half way by now, but the copy starts at its beginning and from the position
    // of its own node: 100 + 10 * 0.5² = 102.5.
    other->runAction(move->clone());
    frame(0);
    frame(0.5f);
    // RunOn acts on the node it was given, at the end of the sequence that ran the move.
    EXPECT_FALSE(node->isVisible());
    EXPECT_EQ(node->getPositionX(), 10);
    EXPECT_EQ(other->getPositionX(), 102.5f);
    other->onExit();
}

TEST_F(ActionTest, waitsWhileItsNodeIsAway)
{
    node->runAction(MoveBy::create(1, { 100, 0 }));
    frame(0);
    frame(0.25f);
    // Leaving the stage halts the action without removing it. Neither the 5 seconds away nor those
    // of the frame of its return count, so it goes on from 25.
    node->onExit();
    frame(5);
    node->onEnter();
    frame(5); // the frame in which it came back
    EXPECT_EQ(node->getPositionX(), 25);
    frame(0.25f);
    EXPECT_EQ(node->getPositionX(), 50);
}

// --- Eases ------------------------------------------------------------------------------------------------------------

struct EaseCase {
    const char* name;
    ease::Curve *in, *out, *inOut;
    // Expected values at 0.3, away from the middle, where a curve and its mirror image could not
    // be mixed up: quadratic gives 0.3² = 0.09 going in and 1 - 0.7² = 0.51 going out.
    float in03, out03;
};

class EaseCases : public testing::TestWithParam<EaseCase> { };

TEST_P(EaseCases, followTheirCurve)
{
    const auto& [name, in, out, inOut, in03, out03] = GetParam();
    for (auto* curve : { in, out, inOut }) {
        // The ends are compared exactly, since an eased action must begin and finish right on its
        // values.
        EXPECT_EQ(curve(0), 0) << name;
        EXPECT_EQ(curve(1), 1) << name;
    }
    EXPECT_NEAR(in(0.3f), in03, 1e-4f) << name;
    EXPECT_NEAR(out(0.3f), out03, 1e-4f) << name;
    EXPECT_NEAR(inOut(0.5f), 0.5f, 1e-5f) << name;
}

INSTANTIATE_TEST_SUITE_P(, EaseCases,
    testing::Values( //
        EaseCase { "quadratic", ease::quadraticIn, ease::quadraticOut, ease::quadraticInOut, 0.09f, 0.51f },
        EaseCase { "cubic", ease::cubicIn, ease::cubicOut, ease::cubicInOut, 0.027f, 0.657f },
        EaseCase { "quartic", ease::quarticIn, ease::quarticOut, ease::quarticInOut, 0.0081f, 0.7599f },
        EaseCase { "quintic", ease::quinticIn, ease::quinticOut, ease::quinticInOut, 0.00243f, 0.83193f },
        EaseCase { "sine", ease::sineIn, ease::sineOut, ease::sineInOut, 0.108993f, 0.453990f },
        EaseCase { "exponential", ease::exponentialIn, ease::exponentialOut, ease::exponentialInOut, 0.0078125f, 0.875f },
        EaseCase { "circle", ease::circleIn, ease::circleOut, ease::circleInOut, 0.046061f, 0.714143f },
        EaseCase { "back", ease::backIn, ease::backOut, ease::backInOut, -0.080200f, 0.907132f },
        EaseCase { "bounce", ease::bounceIn, ease::bounceOut, ease::bounceInOut, 0.069375f, 0.680625f }));

TEST(Eases, withAParameter)
{
    EXPECT_FLOAT_EQ(ease::rateIn(0.5f, 2), 0.25f);
    EXPECT_FLOAT_EQ(ease::rateOut(0.25f, 2), 0.5f);
    // The second half mirrors the first: 1 - (2 - 1.5)² / 2 = 0.875.
    EXPECT_FLOAT_EQ(ease::rateInOut(0.75f, 2), 0.875f);
    EXPECT_EQ(ease::elasticOut(0, 0.3f), 0);
    EXPECT_EQ(ease::elasticOut(1, 0.3f), 1);
    // Elastic curves swing past their end, to 1.25 here; going in is the mirror image, 1 - 1.25 =
    // -0.25.
    EXPECT_NEAR(ease::elasticOut(0.1f, 0.3f), 1.25f, 1e-3f);
    EXPECT_NEAR(ease::elasticIn(0.9f, 0.3f), -0.25f, 1e-3f);
}

TEST(Eases, curveOfTwoControlPoints)
{
    EXPECT_EQ(ease::bezierByTime(0.42f, 0, 1, 1, 0), 0);
    // The control points (0.42, 0) and (0.58, 1) lie symmetrically, so the curve goes through its
    // middle.
    EXPECT_NEAR(ease::bezierByTime(0.42f, 0, 0.58f, 1, 0.5f), 0.5f, 1e-5f);
    EXPECT_NEAR(ease::bezierByTime(0.42f, 0, 1, 1, 1), 1, 1e-3f);
}

// Rounding must not lead to a root outside the curve.
TEST(Eases, curvesOfTwoControlPointsKeepTheirEnds)
{
    for (const auto& [x1, x2] : { std::pair { 0.2f, 1.f }, { 0.33f, 1.f }, { 0.f, 0.7f }, { 0.f, 1 / 3.f } }) {
        EXPECT_NEAR(ease::bezierByTime(x1, 0, x2, 1, 0), 0, 1e-3f) << x1 << " " << x2;
        EXPECT_NEAR(ease::bezierByTime(x1, 0, x2, 1, 1), 1, 1e-3f) << x1 << " " << x2;
    }
}

// The cubic loses its first term here; the answer must still solve x(t) = x.
TEST(Eases, controlPointsAThirdApart)
{
    for (const float x1 : { 0.f, 0.25f, 1 / 3.f, 0.5f, 2 / 3.f }) {
        // The factor of t³ is 1 + 3 * x1 - 3 * x2, which this distance makes zero, or nearly so
        // after rounding.
        const float x2 = x1 + 1 / 3.f;
        // Steps of 1/8 are exact in binary, so the loop really reaches x = 1.
        for (float x = 0; x <= 1; x += 0.125f) {
            const float t = ease::cardano(x1, x2, x);
            const float u = 1 - t;
            // Puts the found t back into the curve's x, instead of comparing with a known root.
            EXPECT_NEAR(3 * u * u * t * x1 + 3 * u * t * t * x2 + t * t * t, x, 1e-3f) << x1 << " " << x;
        }
    }
}

}
