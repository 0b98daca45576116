/*
 * Plays boards into positions where the level can no longer be won, and checks what the player is
 * told and how he gets out. With the revive board switched off a tip appears after a while; with
 * it on the host hears of a loss, and its choice is passed back through the callback. Several
 * tests hold back the views' answers, because a dead end may be judged only after running
 * movements have ended. Others repeat the loss after a failed video, a useless bottle or a resume.
 */
#include "platform/base/random.h"
#include "platform/engine/input/event_dispatcher.h"
#include "tests/tullo/play/board_test.h"

namespace tullo {
namespace {

using enum BoardItemModelType;

class DeadEnd : public BoardTest {
protected:
    // The first move leaves no other one.
    void runInto(PlayMode mode, bool reliveBoard)
    {
        // Makes the shuffle of a swap repeatable, so that the way out exists on each run.
        os::seedRandom(1);
        setMode(mode, reliveBoard);
        // This is called in loops, and the expected numbers of losses start from zero.
        host = FakeHost();
        // After the pour the board reads "bbb", "aaac", "bccc", "a". The tops are b, c, c and a:
        // both bottles with c on top are full, and neither b nor a finds its own colour on top
        // elsewhere.
        start({ "bbba", "aaac", "bccc", "", { "", mode == PlayMode::BAGS ? AD_BOTTLE : BACKUP_BOTTLE } });
        pour(1, 4);
        // Short enough that the tip has not come yet; the tests rely on that.
        advance(0.1F);
    }

    void touch(vestra::Vec2 point)
    {
        // Both phases carry the same id, so they count as one finger going down and up.
        const int64_t finger = 1;
        auto* events = vestra::Director::getInstance()->getEventDispatcher();
        events->dispatchTouches(vestra::EventDispatcher::TouchPhase::Began, 1, &finger, &point);
        events->dispatchTouches(vestra::EventDispatcher::TouchPhase::Ended, 1, &finger, &point);
    }

    size_t tips() const
    {
        // There may be no guide manager, which counts as no tips. The cast is unchecked and needs
        // the guide view to be the fake one.
        const auto* guide = game->getTutorialGuideManager();
        return guide ? static_cast<FakeGuideView*>(guide->getGuideView())->steps.size() : 0;
    }
};

TEST_F(DeadEnd, getsATipAndEveryBoosterLeadsOut)
{
    for (PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS })
        for (ButtonClickEvent boost : { ButtonClickEvent::UNDO, ButtonClickEvent::SWAP, ButtonClickEvent::ADD_BOTTLE }) {
            SCOPED_TRACE(fmt::format("mode {}, boost {}", static_cast<int>(mode), static_cast<int>(boost)));
            runInto(mode, false);
            EXPECT_EQ(host.losses, 0);
            EXPECT_EQ(tips(), 0);
            advance(2);
            EXPECT_EQ(tips(), 1);

            // For SWAP this only opens the choice of a bottle. The touch below makes it, at a
            // point inside the view of bottle 2 turned into world coordinates.
            game->useBoostInGame(boost, nullptr, nullptr);
            if (boost == ButtonClickEvent::SWAP)
                touch(bottle(2)->getView()->convertToWorldSpace({ 10, 10 }));
            EXPECT_TRUE(GameInputManager::getInstance().canInput());
            EXPECT_TRUE(playToWin()) << describe();
        }
}

TEST_F(DeadEnd, endsTheLevelOnceAndTheChoiceRevivesIt)
{
    for (PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS })
        for (int choice : { TulloGameDelegate::ADD_BOTTLE, TulloGameDelegate::OPEN_AD_BOTTLE }) {
            // The plain board gets a backup bottle instead of an ad bottle, so there is none to
            // open.
            if (mode == PlayMode::PLAIN && choice == TulloGameDelegate::OPEN_AD_BOTTLE)
                continue;
            runInto(mode, true);
            // Longer than the tip needs, which shows that the loss replaces the tip and is not
            // reported twice.
            advance(3);
            EXPECT_EQ(host.losses, 1);
            EXPECT_EQ(tips(), 0);
            EXPECT_EQ(host.options, mode == PlayMode::PLAIN ? 1 : 3);
            EXPECT_FALSE(use(ButtonClickEvent::UNDO));
            host.choose(choice);
            EXPECT_TRUE(GameInputManager::getInstance().canInput());
            EXPECT_TRUE(playToWin()) << describe();
            EXPECT_EQ(host.losses, 1);
        }
}

// The bottle is finished before its source stands in its place again and shows what lies under the units that left.
TEST_F(DeadEnd, isNotSeenWhereAHiddenUnitLeadsOn)
{
    answers->atOnce = false;
    start({ "aaa", "Ba", "bbb" });
    // The pour leaves a hidden b in bottle 2. Once shown it fits onto "bbb", so a check made
    // before that would report a loss wrongly.
    answers->giveAll();
    pour(2, 1);
    answers->giveAll();
    advance(1);
    EXPECT_EQ(host.losses, 0);
}

// Nothing can be finished any more, though there are moves. Another pour ends after the one that led there.
TEST_F(DeadEnd, isSeenAlsoBehindAnotherPour)
{
    answers->atOnce = false;
    // With the four a gone to bottle 1, only one b, one c and one d remain. No colour can fill a
    // bottle, though two bottles are empty.
    start({ "aaa", "ba", "cd", "", "" });
    answers->giveAll();
    pour(2, 1);
    pour(3, 4);
    answers->giveAll();
    advance(1);
    EXPECT_EQ(host.losses, 1);
}

TEST_F(DeadEnd, isToldAgainWhenTheVideoFails)
{
    runInto(PlayMode::BAGS, true);
    // Set only after the loss. The chosen video then cannot be played, and the player must be
    // asked again.
    host.hasVideo = false;
    host.choose(TulloGameDelegate::OPEN_AD_BOTTLE);
    advance(1);
    EXPECT_EQ(host.losses, 2);
}

TEST_F(DeadEnd, isToldAgainWhenTheNewBottleDoesNotHelp)
{
    // Once "aaaa" is finished, all that is left is shut in plaster. One more empty bottle opens
    // nothing, so a second loss follows.
    start({ "aaa", "a", "", { "Bbbb", PLASTER }, { "", BACKUP_BOTTLE } });
    pour(2, 1);
    advance(1);
    ASSERT_EQ(host.losses, 1);
    host.choose(TulloGameDelegate::ADD_BOTTLE);
    advance(1);
    EXPECT_EQ(host.losses, 2);
}

TEST_F(DeadEnd, theChoiceHoldsThoughALateVideoHasRevivedTheLevel)
{
    host.videosLast = true;
    start({ "bbba", "aaac", "bccc", "", { "", AD_BOTTLE }, { "", BACKUP_BOTTLE } });
    // Asks for the video that opens the ad bottle. It is held until after the loss, so the level
    // is revived while the choice is still open.
    tap(5);
    pour(1, 4);
    advance(1);
    ASSERT_EQ(host.losses, 1);
    host.endVideo(true);
    host.choose(TulloGameDelegate::ADD_BOTTLE);
    EXPECT_TRUE(bottle(6)->getModel()->isVisible());
}

// A bottle is finished, and no move is left, while the player chooses the bottle to shuffle.
TEST_F(DeadEnd, waitsForTheSwapThatLeadsOut)
{
    os::seedRandom(1);
    answers->atOnce = false;
    start({ "aaa", "ba", "bbbc", "ccdd" });
    answers->giveAll();
    pour(2, 1);
    answers->give();
    // The answer at the front keeps waiting while those behind it are given, until the pour itself
    // is over.
    while (game->getItemPickManager()->hasActions())
        answers->give(1);
    game->useBoostInGame(ButtonClickEvent::SWAP, nullptr, nullptr);
    answers->giveAll();
    advance(1);
    EXPECT_EQ(host.losses, 0);
    game->getSwapManager()->onClick(bottle(3));
    answers->giveAll();
    advance(1);
    // Now three b lie on top and fit onto the single b in bottle 2, so there is a move again.
    EXPECT_EQ(units(3), "cbbb");
    EXPECT_EQ(host.losses, 0);
}

// The app is killed while the player reads that the level is lost.
TEST_F(DeadEnd, isToldAgainAfterAResume)
{
    runInto(PlayMode::PLAIN, true);
    advance(1);
    killAndResume();
    advance(1);
    EXPECT_EQ(host.losses, 1);
}

TEST_F(DeadEnd, aReviveAddsItsBottleInTheMiddleWhateverTheBoosterDidBefore)
{
    setMode(PlayMode::PLAIN, true, true);
    // The newest bottle is the last of the board items, and its group tells the column.
    const auto columnOfNewest = [this] { return game->getGameModel().getBoardItems().back()->getGroupId(); };
    start({ "aaa", "a", "bcbc" });
    ASSERT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
    EXPECT_EQ(columnOfNewest(), 1);
    advance(1);
    ASSERT_EQ(host.losses, 0);
    pour(2, 1);
    advance(1);
    ASSERT_EQ(host.losses, 1);
    host.choose(TulloGameDelegate::ADD_BOTTLE);
    EXPECT_EQ(columnOfNewest(), 1);
}

TEST_F(DeadEnd, aBoosterInTimeSparesTheTip)
{
    runInto(PlayMode::PLAIN, false);
    // Comes before the tip is due. The wait afterwards would be long enough for it to appear.
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    advance(3);
    EXPECT_EQ(tips(), 0);
}

}
}
