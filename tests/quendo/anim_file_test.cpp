/*
 * Checks how a file that records the movement of one node becomes an action that can move another
 * node between points the caller sets. The fixture builds the recording in the message it
 * inherits, a test alters it through the pointers into that message, and load() writes it out and
 * reads it back. A change therefore has to come before load() to have an effect. The last test
 * leaves the recording aside and drives the path action directly.
 */
#include "src/quendo/timeline/equal_points_path.h"
#include "src/quendo/timeline/quendo_anim.h"
#include "tests/quendo/scene_source.h"

using namespace quendo;
using namespace vestra;
using Type = PropertyType;

namespace {

void expectAt(const Node* node, const Vec2& place)
{
    EXPECT_NEAR(node->getPositionX(), place.x, 0.01);
    EXPECT_NEAR(node->getPositionY(), place.y, 0.01);
}

// A flight from (0, 0) over (50, 20) to (100, 0) in a second; the node has grown to 1.5 after 0.6 s.
class AnimFileTest : public SceneTest {
protected:
    void SetUp() override
    {
        SceneTest::SetUp();
        addTimeline(0, "fly", 1);
        flying = &addNode(*file.mutable_root(), "QSNode");
        property(*flying, Type::Position, "position").mutable_position();
        position = &addTrack(*flying, 0, Type::Position, "position");
        for (const auto& [time, place] : { std::pair { 0.f, Vec2 {} }, { 0.5f, Vec2 { 50, 20 } }, { 1.f, Vec2 { 100, 0 } } }) {
            QuendoInfo::Vec2* point = keyframe(*position, time).mutable_vec2();
            point->set_x(place.x);
            point->set_y(place.y);
        }
        QuendoInfo::SequenceProperty& scale = addTrack(*flying, 0, Type::ScaleLock, "scale");
        for (const auto& [time, size] : { std::pair { 0.2f, 1.f }, { 0.6f, 1.5f } }) {
            QuendoInfo::Vec2* factors = keyframe(scale, time).mutable_vec2();
            factors->set_x(size);
            factors->set_y(size);
        }
    }

    QuendoAnim* load()
    {
        // The file is saved with the ending .kivanim but asked for as .anim, so the lookup has to
        // lead from one name to the other.
        save("flight.kivanim");
        return QuendoAnim::createFromAnimFile("flight.anim");
    }

    QuendoInfo::Node* flying = nullptr;
    QuendoInfo::SequenceProperty* position = nullptr;
};

TEST_F(AnimFileTest, theWayIsTurnedAndStretchedBetweenTheCallersPoints)
{
    QuendoAnim* animation = load();
    ASSERT_TRUE(animation);
    EXPECT_EQ(animation->endPos, (Vec2 { 100, 0 }));
    animation->startPos = { 0, 0 };
    animation->endPos = { 0, 200 };

    Node* node = Node::create();
    scene->addChild(node);
    FiniteTimeAction* flight = animation->getAction(false);
    EXPECT_FLOAT_EQ(flight->getDuration(), 1);
    flight->startWithTarget(node);
    flight->update(0.5f);
    // From (0, 0) to (0, 200) is the recorded way turned by 90 degrees and doubled: (50, 20) turns
    // into (-20, 50) and grows to (-40, 100).
    expectAt(node, { -40, 100 });
    flight->update(1);
    expectAt(node, { 0, 200 });
    EXPECT_EQ(node->getScaleX(), 1.5f);
}

TEST_F(AnimFileTest, aCurveIsFollowedAtItsPointsAndTheNodeFacesAlongIt)
{
    for (const Vec2& place : { Vec2 { 50, 20 }, { 50, 40 }, { 100, 0 } }) {
        // The points belong to the middle keyframe and so fill the half second from 0.5 to 1. Both
        // stretches get the same time whatever their length, so the first lasts from 0.5 to 0.75.
        QuendoInfo::Vec2* point = position->mutable_keyframes(1)->add_equalpoints();
        point->set_x(place.x);
        point->set_y(place.y);
    }
    Node* node = Node::create();
    scene->addChild(node);
    FiniteTimeAction* flight = load()->getAction(true);
    flight->startWithTarget(node);
    flight->update(0.625f); // half of the first stretch, straight up
    expectAt(node, { 50, 30 });
    EXPECT_NEAR(node->getRotation(), -90, 0.01);
    flight->update(1);
    expectAt(node, { 100, 0 });
}

TEST_F(AnimFileTest, aWayThatEndsWhereItBeginsStaysAtTheStart)
{
    // Without a value the last keyframe reads as (0, 0), where the first one lies. A way of no
    // length has no direction to turn and nothing to stretch, so endPos has no influence.
    position->mutable_keyframes(2)->clear_value();
    QuendoAnim* animation = load();
    animation->startPos = { 7, 8 };
    animation->endPos = { 300, 300 };
    Node* node = Node::create();
    FiniteTimeAction* flight = animation->getAction(false);
    flight->startWithTarget(node);
    flight->update(0.7f);
    expectAt(node, { 7, 8 });
}

TEST_F(AnimFileTest, aFileWithMoreThanOneNodeOrTimelineIsRefused)
{
    const QuendoInfo::KivFile good = file;
    EXPECT_FALSE(QuendoAnim::createFromAnimFile("missing"));

    addTimeline(1, "more", 1);
    EXPECT_FALSE(load());
    // Takes the second timeline away again, so that the next refusal can only come from the second
    // node.
    file = good;
    *file.mutable_root()->add_children() = good.root().children(0);
    QuendoProtobufCache::getInstance()->removeAllQuendoInfo();
    EXPECT_FALSE(load());
}

TEST_F(AnimFileTest, withoutAWayTheNodeStaysAndOnlyTheRestIsPlayed)
{
    // Removes the position track, which SetUp added first, and leaves the scale. The pointer
    // position must not be used after this.
    flying->mutable_animatedproperties(0)->mutable_properties()->DeleteSubrange(0, 1);
    QuendoAnim* animation = load();
    ASSERT_TRUE(animation);
    Node* node = Node::create();
    node->setPosition(30, 40);
    FiniteTimeAction* growth = animation->getAction(false);
    growth->startWithTarget(node);
    growth->update(1);
    expectAt(node, { 30, 40 });
    EXPECT_EQ(node->getScaleX(), 1.5f);
}

TEST_F(AnimFileTest, aNodeWithoutAPlaceOfItsOwnFliesFromTheFirstKeyframe)
{
    flying->clear_properties();
    position->mutable_keyframes(0)->mutable_value()->mutable_vec2()->set_x(20);
    EXPECT_EQ(load()->startPos, (Vec2 { 20, 0 }));
}

TEST_F(AnimFileTest, pathsKeepTheirSpeedAndTheirEnds)
{
    // Halfway points do not slow the path: 0.75 of 20 is 15. Times outside 0 to 1 are held at the
    // nearer end.
    const struct {
        float t;
        Vec2 place;
    } cases[] = { { 0, { 0, 0 } }, { 0.75f, { 15, 0 } }, { 1, { 20, 0 } }, { 1.2f, { 20, 0 } }, { -0.1f, { 0, 0 } } };
    Node* node = Node::create();
    auto* path = BezierEqualPointsAction::create(1, { { 0, 0 }, { 10, 0 }, { 20, 0 } }, false);
    path->startWithTarget(node);
    for (const auto& [t, place] : cases) {
        path->update(t);
        expectAt(node, place);
    }
}

}
