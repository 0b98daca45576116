/*
 * Plays the cauldron event inside the whole game by taps, and reads tokens, step and potion order
 * from its saved data. startAt() writes a chosen step and purse into that data and relaunches, so
 * a test can begin at the stage it needs; later checks compare coins, wands and tokens with
 * earlier counts. CauldronKilled hands a stretch of play to killThroughout(), together with checks
 * that nothing was lost or paid twice. The end of the event's days is crossed by shifting the wall
 * clock.
 */
#include "src/activity_lib/cauldron/magic_system.h"
#include "tests/marbo_proj/support/killed_project.h"
#include "tests/marbo_proj/support/played_cauldron.h"

#include <algorithm>

using namespace z5;

namespace {

class CauldronInTheGame : public PlayedCauldron {
protected:
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int wands() { return feature<IGamePlayFeature>().getPropCount(z5GameAssetType::magicWand); }
    int tokens() const { return saved->getCntResourcesGot(); }

    // Starts a round and then overwrites its saved data. reset() has to come before the step and
    // the tokens, which it would otherwise wipe. The kill and relaunch make the game read the new
    // state instead of going on with the one in memory.
    void startAt(int step, int tokensToSpend)
    {
        launch(45);
        saved->setIsNewUser(false);
        press("点击start");
        pass(1.5F);
        saved->reset();
        saved->popupShowed(true);
        saved->updateStepIndex(step);
        saved->someResourcesGot(tokensToSpend);
        comeBackAfterAKill();
    }

    void comeBackAfterAKill()
    {
        kill();
        launch();
        pass(1);
        openFromEntry();
    }

    void openFromEntry()
    {
        tap(actlib::worldPlaceOf(entry()));
        pass(2);
    }

    vestra::Node* entry() const
    {
        vestra::Node* found = nullptr;
        // The last match visited wins, and null means that the event has no entry. openFromEntry()
        // therefore needs the entry to be on the stage.
        kivutils::iterateNode(scene, [&](vestra::Node* node) { found = node->getName() == "magic_入口" ? node : found; });
        return found;
    }
};

TEST_F(CauldronInTheGame, aNewPlayerIsGuidedToTheFirstReward)
{
    launch(45);
    const int before = coins();
    press("点击start");
    ASSERT_TRUE(shows("magic_guide_place"));
    pass(0.5F);
    const actlib::Potions pool = saved->getContainColor();
    tapPotions(pool);
    ASSERT_TRUE(shows("magic_guide_right"));
    comeBackAfterAKill();
    press("点击按钮");
    ASSERT_TRUE(shows("magic_guide_wrong"));
    press("点击按钮");
    press("点击进度条按钮");
    ASSERT_TRUE(shows("magic_recipes"));
    press("continue");
    pass(1.2F);
    press("点击按钮");
    tapPotions({ pool[1], pool[2] });
    EXPECT_TRUE(shows("magic_tip_repeat"));
    pass(1);
    tapPotions({ pool[2], pool[2], pool[2], pool[1] });
    pass(14);
    EXPECT_EQ(coins() - before, 30);
    EXPECT_EQ(saved->getStepIndex(), 2);

    tapPotions(saved->getContainColor());
    EXPECT_TRUE(shows("magic_no_tokens"));
    press("开始退出");
    ASSERT_TRUE(closes("magic_主界面"));
    ActivityManager::getInstance()->onLevelFinished({ .levelId = 45, .won = true });
    // The first step used up the purse, so these 5 are from the one win above.
    EXPECT_EQ(tokens(), 5);
}

TEST_F(CauldronInTheGame, theGuideTakesNoOrbsAway)
{
    launch(45);
    press("点击start");
    pass(1);
    kill();
    launch();
    for (int level = 45; level < 48; level++)
        ActivityManager::getInstance()->onLevelFinished({ .levelId = level, .won = true });
    // The three wins bring 15; the other 5 were there for the guide.
    ASSERT_EQ(tokens(), 20);
    pass(1);
    openFromEntry();
    EXPECT_TRUE(shows("magic_guide_place"));
    EXPECT_EQ(tokens(), 20);
}

TEST_F(CauldronInTheGame, theLastStepOpensTheChestAndTheNextWeekBeginsAfresh)
{
    // Seven attempts with seven potions cost 49 orbs, which leaves 10 for the exchange at the end.
    startAt(12, 7 * 7 + 10);
    const int before = coins();
    actlib::Potions guess = saved->getCorrectSort();
    for (int attempt = 1; attempt <= 7; attempt++) {
        if (attempt == 6) {
            drag({ 40, 1150 }, { 40, 600 });
            letGo({ 40, 600 });
            pass(1);
        }
        // The guess starts as the right order of seven and turns by one before an attempt, so it
        // is wrong six times and comes round to the right order on the seventh.
        std::ranges::rotate(guess, guess.begin() + 1);
        for (const int colour : guess) {
            tapPotions({ colour });
            pass(attempt == 6 ? 1.5F : 0);
        }
        pass(4);
    }
    pass(10);
    ASSERT_TRUE(shows("magic_complete"));
    EXPECT_EQ(coins() - before, 1250);
    comeBackAfterAKill();
    press("完成按钮");
    ASSERT_TRUE(shows("magic_exchange"));
    press("continue");
    press("reward_take");
    EXPECT_TRUE(closes("magic_入口"));
    EXPECT_EQ(coins() - before, 1250);

    kill();
    os::clock::shiftWall(7 * actlib::secondsPerDay);
    launch();
    press("点击start");
    pass(1);
    EXPECT_EQ(saved->getStepIndex(), 1);
    EXPECT_EQ(saved->getCorrectSort().size(), 3U);
}

TEST_F(CauldronInTheGame, afterItsDaysThePlayerHasALastChanceAndLosesTheRest)
{
    startAt(2, 4);
    // 66 hours pass while the page is open, enough to go beyond the event's days.
    os::clock::shiftWall(2.75 * actlib::secondsPerDay);
    press("开始退出");
    press("magic_stay");
    tapPotions({ saved->getContainColor()[0] });
    // One of the 4 orbs is spent on the last chance; leaving gives up the other 3.
    EXPECT_EQ(tokens(), 3);
    press("开始退出");
    press("magic_leave");
    EXPECT_TRUE(closes("magic_入口"));
    EXPECT_EQ(tokens(), 0);
}

// They would bring no more orbs.
TEST_F(CauldronInTheGame, afterItsDaysNothingAsksForWonLevels)
{
    // A single orb cannot fill a shelf, so tapping the whole pool runs out of orbs. After the
    // event's days that shows magic_cooldown, not magic_no_tokens.
    startAt(2, 1);
    os::clock::shiftWall(2.75 * actlib::secondsPerDay);
    press("次数按钮");
    EXPECT_TRUE(shows("magic_tip_last"));
    tapPotions(saved->getContainColor());
    EXPECT_TRUE(shows("magic_cooldown"));
    press("ok");
    EXPECT_TRUE(closes("magic_cooldown"));
    press("次数按钮");
    EXPECT_TRUE(shows("magic_cooldown"));
}

// A tap on the entry begins the round before the invitation is answered.
TEST_F(CauldronInTheGame, staysAfterItsDaysOnlyIfItWasVisitedOrHasOrbsToSpend)
{
    const struct {
        bool isVisited, hasWon, stays;
    } cases[] { { false, false, false }, { false, true, true }, { true, false, true } };
    for (const auto& [isVisited, hasWon, stays] : cases) {
        SCOPED_TRACE(testing::Message() << isVisited << hasWon);
        becomeNewPlayer();
        os::clock::freeze(wednesdayNoon);
        launch(45);
        pass(1);
        press("关闭按钮");
        pass(1);
        openFromEntry();
        press(isVisited ? "点击start" : "关闭按钮");
        pass(2);
        saved->someResourcesGot(-tokens()); // Those of the guide.
        if (hasWon)
            ActivityManager::getInstance()->onLevelFinished({ .levelId = 45, .won = true });
        kill();
        os::clock::shiftWall(3 * actlib::secondsPerDay);
        launch();
        pass(1);
        // Either flag keeps the entry: a won level leaves orbs to spend, and a visit counts even
        // with an empty purse.
        EXPECT_EQ(entry() != nullptr, stays);
    }
}

TEST_F(CauldronInTheGame, whatTheLastVisitHasWonIsGivenWhenTheNextWeekBegins)
{
    // The brew takes 7 of the 17 orbs, and the remaining 10 make 2 wands at 5 orbs each. The kill
    // follows the last tap directly, so the rewards are left for the launch a week later.
    startAt(12, 7 + 10);
    const int coinsBefore = coins(), wandsBefore = wands();
    const actlib::Potions order = saved->getCorrectSort();
    tapPotions(order);
    kill();
    os::clock::shiftWall(7 * actlib::secondsPerDay);
    launch();
    pass(1);
    EXPECT_EQ(coins() - coinsBefore, 1250);
    EXPECT_EQ(wands() - wandsBefore, 3 + 2) << "from the chest, and for the last orbs";
}

TEST_F(CauldronInTheGame, theFailurePageCallsBackWhenItIsClosed)
{
    launch(45);
    press("关闭按钮");
    pass(1);
    // A second system beside the game's own, so that the test can open the page with a callback it
    // counts.
    const vestra::RefPtr<actlib::MagicCauldronSystem> system = actlib::MagicCauldronSystem::create("magicCauldron_card.json");
    system->setDelegate(ActivityManager::getInstance()->adapterOf(ActivityType::magicCauldron));
    int closed = 0;
    system->magic().showCooldown4Failure([&] { closed++; });
    press("ok");
    EXPECT_TRUE(closes("magic_失败等待"));
    EXPECT_EQ(closed, 1);
}

class CauldronKilled : public KilledInEveryFrame, public CauldronInTheGame {
protected:
    // Counts the filled places: the length of a shelf less its empty ones, summed over the
    // shelves.
    int potionsOnShelves() const
    {
        int count = 0;
        for (const actlib::Potions& shelf : saved->getOperateData())
            count += static_cast<int>(std::ssize(shelf) - std::ranges::count(shelf, actlib::noPotion));
        return count;
    }
};

// No potion of the first attempt stands right, so none is carried over for free.
TEST_F(CauldronKilled, everyOrbIsInThePurseOrOnAShelf)
{
    startAt(1, 10);
    const actlib::Potions order = saved->getCorrectSort();
    killThroughout(
        [&] {
            tapPotions({ order[0], order[0] }); // The second tap takes it back.
            pass(0.3F);
            // For an order a, b, c this attempt is b, c, a. It costs 3 orbs and the tap after it
            // 1, so the purse goes from 10 to 6.
            tapPotions({ order[1], order[2], order[0] });
            pass(3);
            tapPotions({ order[0] });
            ASSERT_EQ(tokens(), 6);
        },
        [&] {
            openFromEntry();
            pass(2);
            // A spent orb has to reappear as a potion on a shelf, wherever the kill falls: 10 + 0
            // at the start, 6 + 4 at the end.
            EXPECT_EQ(tokens() + potionsOnShelves(), 10);
            EXPECT_EQ(saved->getCorrectSort(), order);
            EXPECT_GT(std::ranges::count(saved->getOperateData().back(), actlib::noPotion), 0) << "a full shelf gets its verdict";
        });
}

TEST_F(CauldronKilled, theLastBrewAndTheGrandChestPayOnce)
{
    startAt(12, 7);
    const actlib::Potions order = saved->getCorrectSort();
    tapPotions({ order.begin(), order.end() - 1 });
    killThroughout([&] { tapPotions({ order.back() }), pass(14); },
        [&] {
            // If the step is still 12, the kill came before the brew was settled, and opening the
            // event has to finish it.
            if (saved->getStepIndex() == 12)
                openFromEntry(), pass(13);
            EXPECT_EQ(gained(), 1250);
            EXPECT_EQ(tokens(), 0);
        });
}

TEST_F(CauldronKilled, theLastOrbsBecomeWandsOnce)
{
    startAt(13, 10);
    const int before = wands();
    // Five orbs make a wand, so the wands gained plus tokens / 5 must stay 2: 0 + 10 / 5 before
    // the exchange, 2 + 0 after it. Losing the orbs without the wands, or keeping both, would
    // change the sum.
    killThroughout(
        [&] {
            press("完成按钮");
            pressAll({ "continue", "reward_take" });
        },
        [&] { EXPECT_EQ(wands() - before + tokens() / 5, 2); });
    EXPECT_EQ(tokens(), 0);
}

}
