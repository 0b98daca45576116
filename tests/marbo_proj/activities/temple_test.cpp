/*
 * Plays a digging event from its first tap to the end of its week. The clock is held at a Monday,
 * the page is opened by its popup or its entry, and bricks are tapped at places the pit itself
 * gives. Won levels are reported straight to the activity manager, which turns them into pickaxes,
 * so no level is solved. Between visits the game is killed and the wall clock moved, then coins,
 * pickaxes and the saved stage are compared. The last tests interrupt a claim and expect its chest
 * paid in full or not at all.
 */
#include "src/activity_lib/cards/model/draw_card_helper.h"
#include "src/activity_lib/dig/dig_game_layer.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/temple/temple_user_data.h"
#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "tests/marbo_proj/support/killed_project.h"

using namespace z5;
using actlib::DigGameLayer;
using actlib::DigGrid;

namespace {

constexpr const char* templePage = "隐藏神庙活动_活动界面";

// The virtual base lets TempleKilled join this fixture with another one over a single
// PlayedProject.
class TempleInTheGame : public virtual PlayedProject {
protected:
    static constexpr double monday = 1772452800; // 2026-03-02, at noon in UTC.

    TempleInTheGame()
    {
        // Runs before the body of a test, so the first launch already sees the Monday.
        os::clock::freeze(monday);
        allowedOffer = "HiddenTemple";
    }

    // Through the popup that starts the round, or else through the entry.
    void enterTemple(std::optional<int> level = {})
    {
        launch(level);
        pass(1);
        openTemple();
    }

    // The popup goes first, since the entry is only tapped when no start button is there. A failed
    // ASSERT leaves this helper but not the test that called it.
    void openTemple()
    {
        if (!pressIfThere({ "temple_start" }))
            tap(actlib::worldPlaceOf(named("隐藏神庙活动_活动入口")));
        ASSERT_TRUE(shows(templePage));
    }

    // The walk does not stop at a match, so the last fitting node wins; null means that none fits.
    vestra::Node* find(const std::function<bool(vestra::Node*)>& fits) const
    {
        vestra::Node* found = nullptr;
        kivutils::iterateNode(scene, [&](vestra::Node* node) { found = fits(node) ? node : found; });
        return found;
    }

    vestra::Node* named(const std::string& name) const
    {
        return find([&name](vestra::Node* node) { return node->getName() == name; });
    }

    // The dynamic_cast in the search has already proved the type, so the static_cast is sound. The
    // result is null when no pit is in the scene.
    DigGameLayer* pit() const
    {
        return static_cast<DigGameLayer*>(find([](vestra::Node* node) { return dynamic_cast<DigGameLayer*>(node); }));
    }

    void followGuide()
    {
        for (const char* button : { "第一块", "第二块", "镐子继续", "宝箱继续" })
            press(button);
        pass(0.2F);
    }

    // Returns at the tap that uncovers the last gem.
    void digUpAllGems(float secondsBeforeEachTap = 0)
    {
        DigGameLayer* layer = pit();
        ASSERT_TRUE(layer);
        // The places come from the level's own layout, so the taps hit gems and no other bricks,
        // and no pickaxe is spent on a miss.
        for (const auto& [id, grids] : layer->board().level().layout()) {
            for (const DigGrid grid : grids) {
                pass(secondsBeforeEachTap);
                tap(layer->gridToWorld(grid));
            }
        }
        ASSERT_TRUE(layer->board().isEverythingCollected());
    }

    // All but the first hold a pack of cards, which opens when the other rewards have been seen.
    void claimBox(int box)
    {
        press("宝箱按钮" + std::to_string(box));
        if (box == 1)
            return;
        pass(1);
        // The pack must not show while the other rewards are still on screen; openPack then waits
        // for its turn.
        EXPECT_FALSE(pressIfThere({ "点击卡包" }));
        openPack();
    }

    // Each win brings three pickaxes while the temple's days last. Zero times reports nothing.
    static void win(int times)
    {
        while (times-- > 0)
            ActivityManager::getInstance()->onLevelFinished({ .levelId = 44, .won = true });
    }

    // A new object is made at each call, so a test sees what is stored now. Tests also write the
    // stage through it, between a kill and the next launch, so that the launched game starts from
    // it.
    static actlib::HTempleUserData saved() { return actlib::HTempleUserData("hiddenTemple"); }
    static int pickaxes() { return actlib::DigModule::getInstance()->getPickaxesCount(); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
};

TEST_F(TempleInTheGame, allFourGatesAreOpenedByTapsAndNextWeekBeginsAfresh)
{
    enterTemple(45);
    // Five are shown and the guide digs twice, which leaves the three that are checked below.
    EXPECT_TRUE(shows("5")) << "the guide's two digs are free";
    followGuide();
    EXPECT_EQ(pickaxes(), 3);
    // Three pickaxes meet four taps, so the last tap must bring the message instead of a dig. Of
    // 16 bricks the guide took two and these taps three, which leaves 11.
    for (int column = 0; column < 4; column++)
        tap(pit()->gridToWorld({ column, 3 }));
    EXPECT_TRUE(shows("temple_no_pickaxes"));
    EXPECT_EQ(pit()->board().getBricksLeftInLevel(), 11);

    // Thirty wins give 90 pickaxes, enough for three stages by hand and the 49 of the quick pass.
    win(30);
    const int before = coins();
    for (int stage = 1; stage <= 3; stage++) {
        digUpAllGems();
        // The last gem is still on its way when digUpAllGems returns; the stage and its chest need
        // these seconds.
        pass(5);
        claimBox(stage);
    }
    press("宝箱按钮1");
    EXPECT_TRUE(shows("temple_claimed"));
    const int left = pickaxes();
    press("temple_quick_pass");
    EXPECT_EQ(pickaxes(), left - 49);
    pass(2);
    EXPECT_TRUE(shows("temple_complete"));
    win(1);
    EXPECT_EQ(pickaxes(), left - 49) << "there is nothing left to dig";
    claimBox(4);
    // The four chests hold 50 + 100 + 200 + 600 coins. The second press on the first chest has
    // added nothing.
    EXPECT_EQ(coins() - before, 950);
    press("点击关闭按钮");
    EXPECT_TRUE(closes("隐藏神庙活动_活动入口"));

    kill();
    os::clock::shiftWall(7 * actlib::secondsPerDay);
    enterTemple();
    // Pickaxes left from last week are not carried over: the new round has its own three and a
    // whole board.
    EXPECT_EQ(pickaxes(), 3);
    EXPECT_EQ(pit()->board().getBricksLeftInLevel(), 16);
    pass(10.5F);
    EXPECT_TRUE(named("手"));
}

TEST_F(TempleInTheGame, aRoundWhoseDaysAreOverEndsWhenItsPageCloses)
{
    enterTemple(45);
    followGuide();
    // The days run out while the page is open. The win that follows brings no pickaxes, and the
    // entry goes only when the page is closed.
    os::clock::shiftWall(3 * actlib::secondsPerDay);
    win(1);
    EXPECT_EQ(pickaxes(), 3);
    EXPECT_TRUE(shows("Finished"));
    press("点击关闭按钮");
    EXPECT_TRUE(closes("隐藏神庙活动_活动入口"));
}

// They would bring no more pickaxes.
TEST_F(TempleInTheGame, afterItsDaysNothingAsksForWonLevels)
{
    enterTemple(45);
    followGuide();
    EXPECT_TRUE(shows("temple_rule_pickaxes"));
    kill();
    os::clock::shiftWall(3 * actlib::secondsPerDay);
    enterTemple();
    EXPECT_TRUE(closes("temple_rule_pickaxes"));
    press("点击活动详情按钮");
    EXPECT_TRUE(shows("temple_rule_dig"));
    EXPECT_TRUE(closes("temple_rule_pickaxes"));
}

// Its round has begun: by a tap on the entry, whose invitation was closed again, or by a won level.
TEST_F(TempleInTheGame, staysAwayAfterItsDaysWhenItWasRefused)
{
    for (const bool isEntryTapped : { false, true }) {
        SCOPED_TRACE(isEntryTapped);
        becomeNewPlayer();
        // The pass before has moved the clock three days on, so it is set back to the Monday for
        // each new player.
        os::clock::freeze(monday);
        launch(45);
        pass(1);
        press("关闭");
        if (isEntryTapped) {
            pass(1);
            tap(actlib::worldPlaceOf(named("隐藏神庙活动_活动入口")));
            press("关闭");
        }
        win(1);
        kill();
        os::clock::shiftWall(3 * actlib::secondsPerDay);
        launch();
        pass(1);
        EXPECT_FALSE(named("隐藏神庙活动_活动入口"));
    }
}

// The player comes back after the temple's days and closes its page, or only when the next week begins.
TEST_F(TempleInTheGame, theChestsThatAreLeftAreGivenWithTheEndOfTheRound)
{
    // Stage 4 means that three chests are earned: 50 + 100 + 200 coins, but only two packs, since
    // the first chest has none. Stage 5 adds the last chest with 600 coins and a third pack.
    const struct {
        int days, stage, coins, packs;
        bool closesPage;
    } cases[] { { 3, 4, 50 + 100 + 200, 2, true }, { 7, 5, 50 + 100 + 200 + 600, 3, false } };
    for (const auto& [days, stage, gain, packs, closesPage] : cases) {
        SCOPED_TRACE(days);
        becomeNewPlayer();
        os::clock::freeze(monday);
        enterTemple(45);
        followGuide();
        const int before = coins();
        kill();
        // Written while the game is dead, this leaves chests that are earned but not claimed,
        // without any digging.
        saved().setStage(stage);
        os::clock::shiftWall(days * actlib::secondsPerDay);
        launch();
        pass(1);
        if (closesPage) {
            openTemple();
            press("点击关闭按钮");
        }
        for (int pack = 0; pack < packs; pack++)
            openPack();
        EXPECT_EQ(coins() - before, gain);
        // A second launch must find nothing left to give.
        kill();
        launch();
        EXPECT_EQ(coins() - before, gain);
    }
}

TEST_F(TempleInTheGame, aGemThatIsStillFlyingCompletesItsStageWhenTheRoundEnds)
{
    enterTemple(45);
    followGuide();
    // The win has to come before the clock moves, because a level won after the temple's days
    // brings no pickaxes.
    win(1);
    const int before = coins();
    os::clock::shiftWall(3 * actlib::secondsPerDay);
    digUpAllGems();
    // The page closes right after the last tap, with no time passed, so the gem has not landed
    // yet. The 50 coins are those of the first chest.
    press("点击关闭按钮");
    pass(5);
    EXPECT_EQ(coins() - before, 50);
}

class TempleKilled : public KilledInEveryFrame, public TempleInTheGame {
protected:
    using TempleInTheGame::win;

    // Reads the album anew from its file, so it also tells the truth right after a relaunch. One
    // unlocked card is enough.
    static bool hasCards()
    {
        const actlib::MergeCardUserData album(z5CardTab::files.userData);
        for (int group = 1; group <= 6; group++) {
            for (int card = 1; card <= 9; card++) {
                if (album.getCardIsUnlocked(group, card))
                    return true;
            }
        }
        return false;
    }
};

// The six pickaxes are just enough for the two gems that the guide leaves.
TEST_F(TempleKilled, theDigsOfAStageAndItsChest)
{
    enterTemple(45);
    followGuide();
    win(1);
    const auto finishStage = [this] {
        // After a kill the stage may be half dug, fully dug or already completed. The stage is
        // asked first, so the pit is consulted only while the first stage lasts.
        if (saved().getStage() == 1 && !pit()->board().isEverythingCollected())
            digUpAllGems(0.1F);
        pass(5);
        press("宝箱按钮1");
        pass(0.1F);
    };
    killThroughout(finishStage, [&] {
        openTemple();
        pass(0.5F);
        finishStage();
        // Wherever the kill fell, the stage has moved on once, all six pickaxes are spent and the
        // chest has paid once.
        EXPECT_EQ(saved().getStage(), 2);
        EXPECT_EQ(pickaxes(), 0);
        EXPECT_EQ(gained(), 50);
    });
}

TEST_F(TempleKilled, theQuickPassAndTheLastChest)
{
    enterTemple(45);
    followGuide();
    win(16);
    kill();
    saved().setStage(4);
    enterTemple();
    killThroughout(
        [this] {
            press("temple_quick_pass");
            pass(6);
            claimBox(4);
        },
        [this] {
            // The three at the start and 48 from sixteen wins make 51; the quick pass takes 49 and
            // leaves 2, and a kill must not charge it again.
            EXPECT_EQ(pickaxes(), 3 + 16 * 3 - 49);
            // The coins and the mark of the chest have to be saved together: 600 with the mark,
            // none without it.
            EXPECT_EQ(gained(), saved().isBoxCollected(4) ? 600 : 0);
            // The pack is either still stashed or already opened into cards, and the two together
            // count as one. An unclaimed chest has left neither.
            EXPECT_EQ(actlib::DrawCardHelper::getStashCardCounts() + (hasCards() ? 1 : 0), saved().isBoxCollected(4) ? 1 : 0);
            if (!saved().isBoxCollected(4)) {
                openTemple();
                EXPECT_TRUE(shows("temple_complete"));
            }
        });
    EXPECT_EQ(gained(), 600);
}

}
