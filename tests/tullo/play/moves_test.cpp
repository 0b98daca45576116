#include "platform/base/random.h"
#include "tests/tullo/play/board_test.h"

namespace tullo {
namespace {

using enum BoardItemModelType;

TEST_F(BoardTest, aPourMovesTheRunThatFits)
{
    start({ "abbb", "cbb", "ab", "" });
    pour(1, 2);
    EXPECT_EQ(units(1), "abb");
    EXPECT_EQ(units(2), "cbbb");
    pour(1, 3);
    EXPECT_EQ(units(1), "a");
    EXPECT_EQ(units(3), "abbb");
    pour(1, 3); // another colour: refused, and nothing stays selected
    EXPECT_EQ(units(1), "a");
    EXPECT_FALSE(bottle(1)->isSelected());
}

TEST_F(BoardTest, aSolvedBoardWinsOnce)
{
    for (PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS }) {
        setMode(mode);
        host = FakeHost();
        start({ "aabb", "bbaa", "", "" });
        EXPECT_TRUE(playToWin());
        EXPECT_EQ(host.stars, 2);
        EXPECT_FALSE(GameInputManager::getInstance().canInput());
        EXPECT_FALSE(host.enabled[ButtonClickEvent::UNDO]);
    }
}

TEST_F(BoardTest, aVideoThatIsWatchedAfterTheLastPourDoesNotWinAgain)
{
    host.videosLast = true;
    start({ "aaa", "a", { "", BoardItemModelType::AD_BOTTLE } });
    tap(3);
    pour(2, 1);
    advance(1);
    host.endVideo(true);
    advance(1);
    EXPECT_EQ(host.wins, 1);
}

TEST_F(BoardTest, aVideoThatFailsAfterTheLastPourDoesNotWinAgain)
{
    host.videosLast = true;
    start({ "aaa", "a", { "", AD_BOTTLE } });
    tap(3);
    pour(2, 1);
    advance(1);
    host.endVideo(false);
    advance(1);
    EXPECT_EQ(host.wins, 1);
}

TEST_F(BoardTest, undoIsLockedWhileThereIsNothingToTakeBack)
{
    for (PlayMode mode : { PlayMode::PLAIN, PlayMode::BAGS }) {
        setMode(mode);
        start({ "aab", "aa", "bbb", "" });
        EXPECT_TRUE(host.locked[ButtonClickEvent::UNDO]);
        pour(1, 4);
        EXPECT_FALSE(host.locked[ButtonClickEvent::UNDO]);
        EXPECT_TRUE(use(ButtonClickEvent::UNDO));
        EXPECT_TRUE(host.locked[ButtonClickEvent::UNDO]);
        pour(1, 3);
        EXPECT_EQ(host.locked[ButtonClickEvent::UNDO], mode == PlayMode::BAGS);
    }
}

// Two bottles pour into a third: the second one waits, unless the player's group lets pours overlap.
TEST_F(BoardTest, poursIntoOneBottleFollowEachOther)
{
    answers->atOnce = false;
    start({ "ab", "cb", "dbb" });
    answers->giveAll();
    pour(1, 3);
    tap(2);
    tap(3); // has room for one unit only, and that is on its way
    EXPECT_EQ(units(2), "cb");

    start({ "ab", "cb", "b" });
    answers->giveAll();
    pour(1, 3);
    pour(2, 3);
    EXPECT_EQ(units(3), "bbb");
    const auto waters = [this] { return static_cast<FakeBoardItemView*>(bottle(3)->getView())->waters.size(); };
    answers->give(); // the first one pours
    answers->give(); // the second one has arrived
    EXPECT_EQ(waters(), 2);
    EXPECT_TRUE(game->getItemPickManager()->hasActions());
    answers->giveAll();
    EXPECT_EQ(waters(), 3);
    EXPECT_FALSE(game->getItemPickManager()->hasActions());
}

TEST_F(BoardTest, overlappingBottlesGetTheTapThatHelps)
{
    start({ "ab", "cb", "d" });
    tap(1);
    EXPECT_EQ(game->getItemPickManager()->getClickPriority(bottle(2)), 2);
    EXPECT_EQ(game->getItemPickManager()->getClickPriority(bottle(3)), 1);
}

TEST_F(BoardTest, clayKeepsItsColourToItself)
{
    start({ "abb", "cbb", { "", CLAY }, { "", CLAY } });
    pour(1, 3);
    pour(2, 4);
    EXPECT_EQ(units(4), "");
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    pour(2, 4);
    EXPECT_EQ(units(4), "bb");
}

TEST_F(BoardTest, closedBottlesOpen)
{
    start({ "aaa", "cba", { "bcb", CURTAIN, 'a' }, "", { "cbc", PLASTER }, "" }); // the plaster stands beside the first bottle
    pour(2, 1);
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
    EXPECT_EQ(bottle(5)->getModel()->getType(), BOTTLE);

    setMode(PlayMode::BAGS);
    start({ "aaa", "cba", { "bcb", CURTAIN, 0, 2 }, "bbb", "" });
    pour(2, 1);
    EXPECT_EQ(bottle(3)->getModel()->getNumber(), 1);
    pour(2, 4);
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
}

TEST_F(BoardTest, aLevelThatWasLeftStaysLeft)
{
    answers->atOnce = false;
    start({ "aabb", "bbaa", "", "" });
    answers->giveAll();
    pour(1, 3);
    game->quitGame();
    game->quitGame();
    answers->giveAll();
    advance(1);
    EXPECT_TRUE(vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey).isNull());
    EXPECT_FALSE(use(ButtonClickEvent::UNDO));
}

TEST_F(BoardTest, aBottleThatOpensFinishedLeavesInABag)
{
    setMode(PlayMode::BAGS);
    start({ "aaa", "ba", { "cccc", CURTAIN, 0, 1 }, "bbb" });
    pour(2, 1);
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
    pour(2, 4);
    advance(1);
    EXPECT_EQ(host.wins, 1);
    EXPECT_EQ(host.stars, 3);
}

// The host counts the saved stars only after its transition, when the board has played on already.
TEST_F(BoardTest, savedStarsAreCountedOnce)
{
    setMode(PlayMode::BAGS);
    start({ "aaaa", "bbb", "b", "ccc", "dc" });
    EXPECT_EQ(host.stars, 1);
    pour(3, 2);
    advance(0.7F);
    killAndResume();
    game->onGameStarted();
    EXPECT_EQ(host.stars, 2);
}

// The unit below the top one is still hidden when the bottle is full of its colour.
TEST_F(BoardTest, aHiddenUnitDoesNotEndTheLevelBeforeItsBottleCanLeave)
{
    setMode(PlayMode::BAGS);
    start({ "aAa", "ba", "bbb", "" });
    pour(2, 1);
    pour(2, 3);
    advance(1);
    ASSERT_TRUE(GameInputManager::getInstance().canInput());
    pour(1, 4);
    pour(1, 4);
    advance(1);
    EXPECT_EQ(host.wins, 1);
}

// A video unlocks the third bag. The bottle of its colour is finished before, or while the bag's cover still comes off; or
// the game is killed as the bottle leaves.
TEST_F(BoardTest, aBagThatAVideoUnlocksTakesItsBottle)
{
    setMode(PlayMode::BAGS);
    for (bool finishedBefore : { false, true })
        for (bool killed : { false, true }) {
            SCOPED_TRACE(fmt::format("finished before: {}, killed: {}", finishedBefore, killed));
            answers->atOnce = false;
            start({ "aaa", "bbb", "ccc", "a", "b", "c", "" });
            answers->giveAll();
            const PackageBagController* bag = game->getPackageBagAreaController()->getControllers().back();
            const int color = game->getGameModel().getPackageBagAreaModel()->getUnusedColorsForPackageBags().begin()->first;
            if (finishedBefore) {
                pour(color + 4, color + 1);
                answers->giveAll();
            }
            static_cast<FakePackageBagView*>(bag->getView())->clicked();
            ASSERT_EQ(bag->getModel()->getColor(), color);
            if (!finishedBefore) {
                pour(color + 4, color + 1);
                while (answers->size() > 1)
                    answers->give(1);
            }
            ASSERT_EQ(units(color + 1).size(), fullBottle);
            answers->give(); // the cover is off
            advance(0.7F);
            if (killed)
                killAndResume();
            answers->giveAll();
            EXPECT_EQ(units(color + 1), "");
        }
}

// Also where the player's group lets columns grow: the level's backup bottle comes first.
TEST_F(BoardTest, aBackupBottleGivesAndTakes)
{
    for (bool sevenByFour : { false, true }) {
        setMode(PlayMode::PLAIN, true, sevenByFour);
        start({ "aaa", "ba", "b", { "", BACKUP_BOTTLE } });
        EXPECT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
        pour(2, 4);
        EXPECT_EQ(units(4), "a");
        pour(4, 1);
        EXPECT_EQ(units(4), "");
    }
}

// The booster saves all bottles while one is still being filled that opens another.
TEST_F(BoardTest, anOpenedBottleStaysOpenAfterAResume)
{
    answers->atOnce = false;
    start({ "aaa", "ba", { "bbb", CURTAIN, 'a' }, { "", BACKUP_BOTTLE } });
    answers->giveAll();
    pour(2, 1);
    answers->give();
    while (game->getItemPickManager()->hasActions())
        answers->give(1);
    EXPECT_EQ(bottle(3)->getModel()->getType(), CURTAIN);
    EXPECT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
    answers->giveAll();
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
    advance(0.2F);
    killAndResume();
    EXPECT_EQ(bottle(3)->getModel()->getType(), BOTTLE);
}

TEST_F(BoardTest, aCurtainThatCountedDownStaysSoAfterAResume)
{
    setMode(PlayMode::BAGS, true, true);
    answers->atOnce = false;
    start({ "aaa", "ba", { "bbcc", CURTAIN, 0, 2 }, "", "bcc" });
    answers->giveAll();
    pour(2, 1);
    answers->give();
    while (game->getItemPickManager()->hasActions())
        answers->give(1);
    EXPECT_EQ(bottle(3)->getModel()->getNumber(), 2);
    EXPECT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
    answers->giveAll();
    advance(0.7F);
    EXPECT_EQ(bottle(3)->getModel()->getNumber(), 1);
    killAndResume();
    EXPECT_EQ(bottle(3)->getModel()->getNumber(), 1);
}

// What was poured in does not lie on top any more, so it cannot be taken back.
TEST_F(BoardTest, anUndoNeverMixesColours)
{
    os::seedRandom(1);
    start({ "abb", "cb", "", "ddd", "d" });
    pour(1, 2);
    game->useBoostInGame(ButtonClickEvent::SWAP, nullptr, nullptr);
    game->getSwapManager()->onClick(bottle(2));
    ASSERT_EQ(units(2), "bbbc");
    EXPECT_FALSE(use(ButtonClickEvent::UNDO));
    EXPECT_EQ(units(1), "a");
    pour(2, 3);
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    EXPECT_EQ(units(2), "bbbc");
}

// A bag comes back and packs a second bottle while another bag is still at its first.
TEST_F(BoardTest, aBagThatPacksTwiceBehindAnotherIsSaved)
{
    setMode(PlayMode::BAGS);
    start({ "aaa", "bbb", "ccc", "ddd", "a", "b", "c", "d" });
    const auto& bags = game->getPackageBagAreaController()->getControllers();
    const auto finishBottleOf = [&](const PackageBagController& bag) {
        const int color = bag.getModel()->getColor();
        pour(color + 5, color + 1);
    };
    for (PackageBagController* bag : { bags[0].get(), bags[1].get() }) {
        bag->setPauseEnable(true);
        finishBottleOf(*bag);
    }
    bags[0]->setPauseEnable(false);
    bags[0]->resumeAnim();
    finishBottleOf(*bags[0]);
    bags[1]->resumeAnim();
    advance(0.7F);
    const std::string before = contents();
    killAndResume();
    EXPECT_EQ(contents(), before);
}

TEST_F(BoardTest, severalMovesCanBeTakenBackWhileABagPacks)
{
    setMode(PlayMode::BAGS);
    start({ "aaa", "a", "b", "b", "b", "b" });
    for (PackageBagController* bag : game->getPackageBagAreaController()->getControllers())
        bag->setPauseEnable(true);
    pour(2, 1);
    pour(3, 4);
    pour(5, 6);
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    EXPECT_TRUE(use(ButtonClickEvent::UNDO));
    EXPECT_EQ(units(3) + units(4) + units(5) + units(6), "bbbb");
    EXPECT_TRUE(host.locked[ButtonClickEvent::UNDO]); // a finished bottle stays finished
    EXPECT_FALSE(use(ButtonClickEvent::UNDO));
}

// A finished bottle is on its way into a bag when the player adds a bottle, and then the game is killed.
TEST_F(BoardTest, aPropUsedInVainComesBack)
{
    setMode(PlayMode::BAGS);
    answers->atOnce = false;
    start({ "aaa", "ba", "bbb", "", { "", AD_BOTTLE } });
    answers->giveAll();
    pour(2, 1);
    while (game->getItemPickManager()->hasActions())
        answers->give();
    ASSERT_TRUE(game->getTransactionManager()->isInPackagingMode());
    EXPECT_TRUE(use(ButtonClickEvent::ADD_BOTTLE));
    advance(0.2F);
    killAndResume();
    killAndResume(); // It does not come back a second time.
    EXPECT_EQ(units(1), "aaa");
    EXPECT_EQ(bottle(5)->getModel()->getType(), AD_BOTTLE);
    EXPECT_EQ(host.props[ButtonClickEvent::ADD_BOTTLE], 1);
}

}
}
