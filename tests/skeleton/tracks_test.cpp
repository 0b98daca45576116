/*
 * Checks how animations follow one another on a node and which notices listeners get. The fixture
 * holds a node with the small skeleton and a log that listeners write into; heard hands the log
 * over and empties it, so each check covers what happened since the one before. Time moves either
 * by calling update on the node itself or, once it is on the scene, by advance, which runs the
 * stage.
 */
#include "tests/skeleton/small_skeleton.h"
#include "tests/support/stage.h"

using namespace vestra;
using spine4::SkeletonAnimation;

class Tracks : public Stage {
protected:
    // The stage is there before the node is made, and TearDown lets go of the node before the
    // stage goes. Without that the member would keep its reference until the fixture is destroyed,
    // after the stage.
    void SetUp() override
    {
        Stage::SetUp();
        node = SkeletonAnimation::createWithData(smallData());
    }
    void TearDown() override
    {
        node = nullptr;
        Stage::TearDown();
    }
    void listen(skeleton::TrackEntry* entry)
    {
        entry->setStartListener([this](skeleton::TrackEntry* told) { log += told->getName() + " starts, "; });
        // Completion is told at the end of each pass, so a loop logs "ends" again and again.
        entry->setCompleteListener([this](skeleton::TrackEntry* told) { log += told->getName() + " ends, "; });
    }
    std::string heard() { return std::exchange(log, ""); }

    RefPtr<SkeletonAnimation> node;
    std::string log;
};

TEST_F(Tracks, noticesComeFromTheNextUpdate)
{
    node->setEventListener([this](const std::string& event) { log += event + ", "; });
    listen(node->setAnimation(0, "wave", false));
    EXPECT_EQ(heard(), "");
    // The start is told before the event at time 0, and both wait for the update. The second
    // update ends exactly at 1, where "half" comes before the completion; after that time runs on
    // in silence.
    node->update(0.25f);
    EXPECT_EQ(heard(), "wave starts, begin, ");
    node->update(0.75f);
    EXPECT_EQ(heard(), "half, wave ends, ");
    node->update(5);
    EXPECT_EQ(heard(), "");
}

TEST_F(Tracks, loopsTellEachPass)
{
    skeleton::TrackEntry* loop = node->setAnimation(0, "point", true);
    listen(loop);
    // A pass lasts 0.5, so 0.75 holds one end. The two steps of 0.125 add up to exactly 1 in
    // binary, the end of the second pass.
    node->update(0.75f);
    EXPECT_EQ(heard(), "point starts, point ends, ");
    node->update(0.125f);
    EXPECT_EQ(heard(), "");
    node->update(0.125f);
    EXPECT_EQ(heard(), "point ends, ");
}

TEST_F(Tracks, theNextAnimationWaitsForTheEndOfThePass)
{
    node->setAnimation(0, "point", true);
    node->update(0.75f);
    // The pass under way ends at 1, and the delay of 0.5 puts the change at 1.5. At 1.25 "point"
    // still plays; at 1.75 "wave" has already run the 0.25 that were left over.
    skeleton::TrackEntry* next = node->addAnimation(0, "wave", false, 0.5f);
    listen(next);
    node->update(0.5f);
    EXPECT_EQ(node->getCurrent()->getName(), "point");
    node->update(0.5f);
    EXPECT_EQ(heard(), "wave starts, ");
    EXPECT_FLOAT_EQ(next->getTrackTime(), 0.25f);
}

TEST_F(Tracks, replacedEntriesRunOn)
{
    skeleton::TrackEntry* first = node->setAnimation(0, "wave", false);
    listen(first);
    first->setTrackTime(0.5f);
    node->setAnimation(0, "point", false);
    // An unknown name gives null and leaves the current animation playing.
    EXPECT_EQ(node->setAnimation(0, "unknown", false), nullptr);
    node->update(2);
    // A replaced entry can still be used and its time runs on, from 0.5 to 2.5, but its listeners
    // hear nothing more.
    EXPECT_FLOAT_EQ(first->getTrackTime(), 2.5f);
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(node->getCurrent()->getName(), "point");
}

TEST_F(Tracks, listenersMayBuildAnewOrDropTheNode)
{
    scene->addChild(node);
    // The listener replaces the skeleton in the middle of the update that called it, so update
    // must not go on with the old tracks.
    node->setAnimation(0, "wave", false)->setStartListener([this](skeleton::TrackEntry*) { node->initWithData(smallData()); });
    node->update(0.1f);
    EXPECT_EQ(node->getCurrent(), nullptr);
    node->setAnimation(0, "wave", false)->setStartListener([this](skeleton::TrackEntry*) {
        // The plain pointer is needed because node is cleared first; the scene then holds the node
        // until removeFromParent. That may destroy it during its own update, so nothing may follow
        // in the listener.
        SkeletonAnimation* last = node;
        node = nullptr;
        last->removeFromParent();
    });
    // Emptying the pool first keeps a reference waiting there from holding the node alive through
    // the callback.
    ReleasePool::getInstance().clear();
    advance(0.1f);
    EXPECT_EQ(scene->getChildrenCount(), 0u);
}

TEST_F(Tracks, onStageTimeRunsByItself)
{
    scene->addChild(node);
    skeleton::TrackEntry* entry = node->setAnimation(0, "wave", false);
    advance(0.5f);
    EXPECT_NEAR(entry->getTrackTime(), 0.5f, 0.02f);
    // Off the stage the entry stands still, though the node and its track live on.
    node->removeFromParentAndCleanup(false);
    advance(0.5f);
    EXPECT_NEAR(entry->getTrackTime(), 0.5f, 0.02f);
}

TEST_F(Tracks, frameActionsKeepToTheirFamily)
{
    scene->addChild(node);
    // An action of the other family must pass by this node without starting anything.
    node->runAction(spine::SpineActionInstant::create({ "wave", 0, false }));
    advance(0.1f);
    EXPECT_EQ(node->getCurrent(), nullptr);
    node->runAction(spine4::SpineActionInstant::create({ "wave", 0.9f, false }));
    advance(0.1f);
    ASSERT_TRUE(node->getCurrent());
    EXPECT_LT(node->getCurrent()->getTrackTime(), 0.2f); // from the start, whatever the frame's time
    // The name "Null" empties the track, and the bone goes back to the 90 of the file.
    node->runAction(spine4::SpineActionInstant::create({ "Null", 0, true }));
    advance(0.1f);
    EXPECT_FLOAT_EQ(node->findBone("upper")->getRotation(), 90);
}

TEST_F(Tracks, theEditorShowsAMoment)
{
    auto* editor = spine4::EditorSkeletonAnimation::createWithData(smallData());
    scene->addChild(editor);
    EXPECT_EQ(editor->getAnimationNames(), (std::vector<std::string> { "wave", "point" }));
    EXPECT_EQ(editor->getSkinNames(), (std::vector<std::string> { "default", "glove" }));
    EXPECT_EQ(editor->getDuration("unknown"), 0);
    const struct {
        skeleton::SkeletonFrame frame;
        // Without loop 2.5 is held at the end, with loop it becomes 0.5 and so 45 degrees. A time
        // before 0 counts as the start, and an unknown name shows the pose of the file.
        float rotation;
    } cases[] = { { { "wave", 2.5f, false }, 0 }, { { "wave", 2.5f, true }, 45 }, { { "wave", -1, false }, 90 },
        { { "unknown", 0, true }, 90 } };
    for (const auto& [frame, rotation] : cases) {
        editor->setFrame(frame);
        advance(0.1f); // it does not play by itself
        EXPECT_FLOAT_EQ(editor->findBone("upper")->getRotation(), rotation);
    }
    editor->setAutoPlay(true);
    editor->setFrame({ "wave", 0, false });
    advance(0.5f);
    EXPECT_NEAR(editor->findBone("upper")->getRotation(), 45, 2);
}
