/*
 * Plays the timelines of a small scene and checks where its nodes stand and what the observers are
 * told. SetUp() writes the scene into file, a test may still change it, and start() builds it and
 * takes out the animation manager. From then on advance() moves the time, with some room in the
 * checks because positions fall on frames. A run can tell a delegate set on the manager, a
 * listener given for that run and a callback, and many tests compare what these hear when runs are
 * chained, replaced or destroyed halfway.
 */
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event_dispatcher.h"
#include "src/engine_ext/text/kiv_label.h"
#include "src/quendo/script/zappet_kiv_manager.h"
#include "src/quendo/timeline/eases.h"
#include "tests/quendo/scene_source.h"

#include <gmock/gmock.h>

using namespace quendo;
using namespace vestra;
using testing::ElementsAre;
using Type = PropertyType;

namespace {

// A node that moves from x = 0 to x = 100 in a second in timeline 1 "go", and stands at 50 in timeline 2 "rest".
class TimelineTest : public SceneTest {
protected:
    void SetUp() override
    {
        SceneTest::SetUp();
        addTimeline(1, "go", 1);
        addTimeline(2, "rest", 0.5f);
        QuendoInfo::Node& node = addNode(*file.mutable_root(), "QSNode");
        // These are the values the file gives the node. Timelines that do not move a property put
        // it back to them.
        property(node, Type::Position, "position").mutable_position()->set_x(50);
        property(node, Type::Degrees, "rotation").set_floatvalue(5);
        QuendoInfo::SequenceProperty& position = addTrack(node, 1, Type::Position, "position");
        keyframe(position, 0).mutable_vec2()->set_x(0);
        keyframe(position, 1).mutable_vec2()->set_x(100);
        QuendoInfo::SequenceProperty& rotation = addTrack(node, 1, Type::Degrees, "rotation");
        // From 350 down to 10, which passes 180 halfway. Taking the shorter way round would pass 0
        // instead.
        keyframe(rotation, 0).set_floatvalue(350);
        keyframe(rotation, 1).set_floatvalue(10);
    }

    void start()
    {
        // Kept apart from SetUp() because the scene is built from file here, and later changes to
        // file would come too late.
        root = show();
        ASSERT_TRUE(root);
        manager = reader->getAnimationManager();
        node = root->getChildren()[0];
        // A frame of no length lets the scene settle before a test starts to count time.
        director->runFrame(0);
    }

    // Plain pointers: they hold nothing, and must not be used once the scene has dropped its
    // nodes.
    Node* root = nullptr;
    Node* node = nullptr;
    RefPtr<KIVAnimationManager> manager;
};

// Serves as the manager's delegate and as the listener of a single run, so tests can compare what
// the two are told.
struct Listener : KIVAnimationManagerDelegate {
    void completedAnimationSequenceNamed(const char* name, int, int tag) override { note("completed", name, tag); }
    void completedAnimationAndPlayNextSequenceNamed(const char* name, int, int tag) override { note("next", name, tag); }
    void stopAnimationSequenceNamed(const char* name, int, int tag) override { note("stopped", name, tag); }
    void animManagerReleased() override { heard.push_back("released"); }
    void note(const char* what, const std::string& name, int tag)
    {
        // Gives "completed go", or "completed go 9" with a tag. Tag 0 is left out.
        heard.push_back(what + (" " + name) + (tag ? " " + std::to_string(tag) : ""));
        // Called last, as it may destroy the manager that is calling. It runs in place and not
        // from a copy, so it must not replace onHeard or destroy this listener.
        if (onHeard)
            onHeard();
    }
    std::vector<std::string> heard;
    std::function<void()> onHeard;
};

TEST_F(TimelineTest, tracksMoveFromKeyframeToKeyframe)
{
    start();
    EXPECT_EQ(node->getPositionX(), 50);
    manager->runAnimationsForSequenceNamed("go");
    // No time has passed yet, so the jump from 50 to 0 comes from the start of the run.
    EXPECT_EQ(node->getPositionX(), 0) << "the first frame stands at once";
    advance(0.5f);
    EXPECT_NEAR(node->getPositionX(), 50, 2);
    EXPECT_NEAR(node->getRotation(), 180, 6) << "not the shorter way round";
    // 1.1 seconds in all, past the end of the timeline. The node then stands exactly on its last
    // keyframe.
    advance(0.6f);
    EXPECT_EQ(node->getPositionX(), 100);
    EXPECT_EQ(manager->getRunningSequenceName(), nullptr);
    EXPECT_EQ(manager->getLastCompletedSequenceName(), "go");

    manager->runAnimationsForSequenceNamed("rest"); // moves nothing: all goes back to where the file has it
    EXPECT_EQ(node->getPositionX(), 50);
    EXPECT_EQ(node->getRotation(), 5);
}

TEST_F(TimelineTest, aNodeReplaysItsOwnTracksAtAnOffset)
{
    start();
    // There is no action for a timeline without tracks for this node, for an unknown name, or for
    // a node that is not of this scene.
    EXPECT_FALSE(manager->getNodeAniByName("rest", node, {}));
    EXPECT_FALSE(manager->getNodeAniByName("unknown", node, {}));
    EXPECT_FALSE(manager->getNodeAniByName("go", Node::create(), {}));

    // The track's 0 to 100 is shifted by the offset, so x runs from 50 to 150 and y stays at 8.
    // The rotation takes no offset and ends at 10.
    node->runAction(manager->getNodeAniByName("go", node, { 50, 8 }));
    advance(0.5f);
    EXPECT_NEAR(node->getPositionX(), 100, 3) << "half the way from where it stood";
    // The action belongs to the node, so the manager does not count it as a run.
    EXPECT_EQ(manager->getRunningSequenceName(), nullptr);
    advance(0.6f);
    EXPECT_EQ(node->getPosition(), Vec2(150, 8));
    EXPECT_NEAR(node->getRotation(), 10, 0.01);
}

TEST_F(TimelineTest, aBezierEaseKeepsItsCurveInACopyAndTurnsItInItsReverse)
{
    auto* ease = EaseBezierByTimeAction::create(MoveBy::create(1, { 100, 0 }));
    // At half the time this curve has covered 0.315 of the way, hence 31.5 of 100.
    ease->setBezierParamer(0.42f, 0, 1, 1);
    // The reverse goes to the other side and takes the four numbers in opposite order, so that it
    // slows down where the original speeds up.
    const std::pair<RefPtr<Action>, float> cases[] { { ease, 31.5f }, { ease->clone(), 31.5f },
        { ease->reverse(), -100 * vestra::ease::bezierByTime(1, 1, 0, 0.42f, 0.5f) } };
    for (const auto& [action, halfWay] : cases) {
        Node* moved = Node::create();
        // Started and updated by hand, so the checks fall on exactly half the time and not on the
        // nearest frame.
        action->startWithTarget(moved);
        action->update(0.5f);
        EXPECT_NEAR(moved->getPositionX(), halfWay, 0.5);
    }
}

TEST_F(TimelineTest, aWaveWithoutPeriodTakesTheScriptsOne)
{
    for (const char* name : { "EasingElasticIn", "EasingElasticOut", "EasingElasticInOut" }) {
        const RefPtr<Node> moved = Node::create(), byScript = Node::create();
        // One wave is made from a timeline's easing without parameters, the other from a script's
        // with period 0. They must agree exactly, so both have to fall back to the same period.
        const RefPtr<Action> eased = getEaseAction(MoveBy::create(1, { 100, 0 }), easingCode(name), {});
        const RefPtr<Action> usual = BTCurveActionFactory::createEaseAction(MoveBy::create(1, { 100, 0 }), name, 0);
        eased->startWithTarget(moved);
        usual->startWithTarget(byScript);
        eased->update(0.4f);
        usual->update(0.4f);
        EXPECT_EQ(moved->getPositionX(), byScript->getPositionX()) << name;
    }
}

TEST_F(TimelineTest, aLabelWithoutTextInItsFileKeepsWhatItShows)
{
    // The label gets a text keyframe but no text property of its own. It is the second child,
    // after the node of SetUp().
    keyframe(addTrack(addNode(*file.mutable_root(), "QSKivLabel"), 1, Type::Text, "string"), 0).set_intvalue(cached("later"));
    start();
    auto* label = dynamic_cast<KivLabel*>(root->getChildren()[1].get());
    ASSERT_TRUE(label);
    label->setString("42");
    // Neither the timeline that leaves the label alone nor the one with its keyframe may replace
    // the text set by code.
    manager->runAnimationsForSequenceNamed("rest");
    manager->runAnimationsForSequenceNamed("go");
    EXPECT_EQ(label->getString(), "42");
}

TEST_F(TimelineTest, theTweenDelaysFirstFrameTracksAndEnd)
{
    start();
    Listener listener;
    // The tween of 0.5 seconds comes first. At 0.4 the node has not moved, at 1.4 it is 0.9 of the
    // way along, and the end is told only after 1.5.
    manager->runAnimationsForSequenceIdTweenDuration(1, 0.5f, {}, &listener);
    advance(0.4f);
    EXPECT_EQ(node->getPositionX(), 50);
    advance(1);
    EXPECT_GT(node->getPositionX(), 80);
    EXPECT_THAT(listener.heard, ElementsAre());
    advance(0.2f);
    EXPECT_THAT(listener.heard, ElementsAre("completed go"));
}

TEST_F(TimelineTest, aChainTellsEveryStepAndKeepsTheCallback)
{
    // Set before start(), as the timelines are built from the file.
    file.mutable_sequences(0)->set_chainedsequenceid(2);
    start();
    Listener delegate, listener;
    manager->setDelegate(&delegate);
    std::vector<AnimationCompleteType> ends;
    manager->runAnimationsForSequenceIdTweenDuration(
        1, 0, [&](Node*, AnimationCompleteType type) { ends.push_back(type); }, &listener);
    // One second of "go" and half a second of "rest" fit into this.
    advance(2);
    EXPECT_THAT(ends, ElementsAre(AnimationCompleteType::Chained, AnimationCompleteType::Completed));
    // The delegate hears of every timeline in the chain. The listener belongs to the run of "go"
    // and hears nothing of "rest", while the callback goes along to the end of the chain.
    EXPECT_THAT(delegate.heard, ElementsAre("next go", "completed go", "completed rest"));
    EXPECT_THAT(listener.heard, ElementsAre("next go", "completed go"));
    // The delegate is a local and dies before the manager, so it has to be taken away first.
    manager->setDelegate(nullptr);
}

TEST_F(TimelineTest, aChainThatDoesNotGoOnEndsAsStopped)
{
    start();
    for (const int next : { 2, 7 }) { // there is no timeline 7
        // The scene is already built, so the chain is changed in the manager and not in the file.
        manager->getSequence(1)->setChainedSequenceId(next);
        Listener delegate;
        delegate.onHeard = [&] {
            // Acts on the first notice alone, the one that announces the next timeline. The run it
            // starts would otherwise call it again.
            if (next == 2 && delegate.heard.size() == 1)
                manager->runAnimations(1, 0); // something else in place of the next timeline
        };
        manager->setDelegate(&delegate);
        std::vector<AnimationCompleteType> ends;
        manager->runAnimationsForSequenceIdTweenDuration(1, 0, [&](Node*, AnimationCompleteType type) { ends.push_back(type); });
        advance(1.1f);
        // The callback has been told that the chain goes on, so it must still hear an end, though
        // the next timeline was displaced or does not exist.
        EXPECT_THAT(ends, ElementsAre(AnimationCompleteType::Chained, AnimationCompleteType::Stopped)) << next;
        manager->setDelegate(nullptr);
    }
}

TEST_F(TimelineTest, aScriptsTimelineTakesTheNextTagUnlessItHasItsOwnTag)
{
    start();
    Listener delegate;
    manager->setDelegate(&delegate);
    // A script manager made without a scene of scripts; the animation manager is all it needs
    // here.
    const auto scripts = makeRef<ZappetKivManager>();
    scripts->setKIVAnimationManager(manager);
    EXPECT_EQ(scripts->getAnimIndex(), 1);
    // "2" is the number of the timeline as text. This run is told with its own tag 40, while the
    // one below has none and gets 2, the tag after the 1 seen above.
    scripts->playOneTimeLine("2", 40);
    advance(1);
    scripts->playTimeLine("2");
    advance(1);
    EXPECT_THAT(delegate.heard, ElementsAre("completed rest 40", "completed rest 2"));
    manager->setDelegate(nullptr);
}

TEST_F(TimelineTest, aNewRunStopsTheOldOneAndTellsItsTag)
{
    start();
    Listener delegate;
    manager->setDelegate(&delegate);
    manager->runAnimationsWithTag(1, 5);
    advance(0.2f);
    // The same timeline starts over, which stops the run before it. That stop carries the old tag
    // 5, not the new 9.
    manager->runAnimationsWithTag(1, 9);
    // The new run needs its whole second, whatever the old one had already done.
    advance(1.1f);
    EXPECT_THAT(delegate.heard, ElementsAre("stopped go 5", "completed go 9"));
    manager->setDelegate(nullptr);
}

TEST_F(TimelineTest, observersMayStopRestartAndDestroyFromInsideTheirCall)
{
    start();
    Listener delegate;
    manager->setDelegate(&delegate);
    manager->runAnimations(1, 0);
    advance(0.1f);

    // Told that "go" stops for "rest", the observer wants "go" after all.
    bool once = true;
    // Starting "go" again from inside may send further notices, so the flag lets it happen once.
    delegate.onHeard = [&] {
        if (std::exchange(once, false))
            manager->runAnimations(1, 0);
    };
    manager->runAnimations(2, 0);
    // The wish from inside the call came later than the one for "rest", so it wins, and the outer
    // call must not go on with its own timeline.
    EXPECT_STREQ(manager->getRunningSequenceName(), "go");

    // At the end of "go" the observer drops the scene and the last references of the test while
    // the manager is still telling it.
    delegate.onHeard = [&] {
        root->removeFromParent();
        manager = nullptr;
        reader = nullptr;
    };
    advance(2);
    EXPECT_EQ(scene->getChildrenCount(), 0u);
    // Nothing follows the last notice, not even "released".
    EXPECT_EQ(delegate.heard.back(), "completed go");
}

TEST_F(TimelineTest, everyListenerHearsOfItsRunWhateverOthersStartMeanwhile)
{
    start();
    Listener first, second;
    manager->runAnimationsForSequenceIdTweenDuration(
        2, 0,
        [&](Node*, AnimationCompleteType type) {
            // The callback may be told of other ends too; reacting to those would start further
            // runs.
            if (type != AnimationCompleteType::Completed)
                return;
            // Starts "go" with a listener of its own and displaces it at once. That listener must
            // still be told of the stop, although no frame lay between.
            manager->runAnimationsWithListen(1, &second);
            manager->runAnimations(2, 0);
        },
        &first);
    advance(0.6f);
    EXPECT_THAT(second.heard, ElementsAre("stopped go"));
    // The callback has replaced the run twice by now, yet the first listener gets the end of its
    // own run, and nothing of the second "rest".
    EXPECT_THAT(first.heard, ElementsAre("completed rest"));
}

TEST_F(TimelineTest, anAnimatedNodeMayDieBeforeTheNextRun)
{
    start();
    // The node is destroyed here while the manager still has tracks for it. The fixture's pointer
    // to it is not used again.
    root->removeAllChildren();
    manager->runAnimationsForSequenceNamed("go");
    advance(2);
    // The timeline keeps its time and completes even with nothing left to move.
    EXPECT_EQ(manager->getLastCompletedSequenceName(), "go");
}

TEST_F(TimelineTest, speedActsOnTracksAloneAndLastsForLaterRuns)
{
    start();
    Listener listener;
    manager->runAnimationsWithListen(1, &listener);
    advance(0.1f);
    manager->updateSpeed(2);
    // After 0.1 seconds at normal speed, half a second at double speed adds a full second of
    // track, so the node has arrived. The timeline itself is only at 0.6 and ends at its usual
    // time.
    advance(0.5f);
    EXPECT_EQ(node->getPositionX(), 100);
    EXPECT_TRUE(listener.heard.empty());
    advance(0.5f);
    EXPECT_FALSE(listener.heard.empty());
}

TEST_F(TimelineTest, theGreatestVolumeOffsetDoesNotOverflow)
{
    // The greatest int, so adding anything to it while the sequence is loaded would overflow.
    file.mutable_sequences(0)->add_wisekeyframes()->set_volume_offset(INT32_MAX);
    start(); // the sanitizer would end the test here
    EXPECT_TRUE(manager);
}

TEST_F(TimelineTest, callbackKeyframesReachEventsAtTheirTimes)
{
    for (float time : { 0.5f, 0.2f }) { // out of order: the second follows at once
        QuendoInfo::CallbackKeyframe* keyframe = file.mutable_sequences(0)->add_callbackkeyframes();
        keyframe->set_time(time);
        keyframe->set_name(cached("响"));
        keyframe->set_target(3);
    }
    start();
    std::vector<std::string> heard;
    // The name of the event holds that of the keyframe's channel, and the user data points to the
    // keyframe's name.
    director->getEventDispatcher()->addCustomEventListener("KIVAnimationManager_ActionForCallbackChannel_KivWiseEvent",
        [&](CustomEvent* event) { heard.push_back(*static_cast<std::string*>(event->getUserData())); });
    manager->runAnimations(1, 3); // channels do not wait for the tween
    advance(0.45f);
    // The keyframe for 0.2 stands behind the one for 0.5 in the file and waits for it, so nothing
    // is heard at 0.45. At 0.55 both have come, long before the tween of three seconds is over.
    EXPECT_THAT(heard, ElementsAre());
    advance(0.1f);
    EXPECT_THAT(heard, ElementsAre("响", "响"));
}

}
