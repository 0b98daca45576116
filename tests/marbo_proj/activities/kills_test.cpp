// A reward is given once, never twice and never lost, in whichever frame of its claim or purchase the game is killed.
#include "platform/base/random.h"
#include "src/activity_lib/endless_energy/endless_energy_model.h"
#include "src/activity_lib/ruzi_fortune/ruzi_data.h"
#include "src/activity_lib/tile_pass/tile_pass_data.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "tests/marbo_proj/support/killed_project.h"

using namespace z5;

namespace {

// --- Claims -----------------------------------------------------------------------------------------------------------

TEST_F(KilledInEveryFrame, theDailyTasksAndTheirChest)
{
    joinGroup(67); // Its tasks are not drawn.
    launchOnly("DailyTaskNew", 12);
    for (const int id : { 4, 5, 12 })
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID { id }, 1000);
    pass(1.1F);
    // It can run again on what a kill has left: without an "unlocked" button nothing waits and it
    // returns at once, and the loop ends when no more rewards can be pressed, however many had
    // been taken before.
    const auto takeAll = [this] {
        if (!pressIfThere({ "unlocked" }))
            return;
        pass(0.6F);
        while (pressIfThere({ "btn_get_reward" }))
            pass(2.5F);
        press("btn_big_reward");
        takeWhatWaits();
    };
    std::optional<int> withoutKill;
    // The comma makes gained() run after the whole claim, so withoutKill holds what an uncut claim
    // pays. The check then finishes a claim that was cut short and must come to the same sum.
    killThroughout([&] { takeAll(), withoutKill = gained(); },
        [&] {
            takeAll();
            EXPECT_EQ(gained(), withoutKill);
        });
    // An empty optional is not greater than 50, so this also fails if takeAll() never came to its
    // end.
    EXPECT_GT(withoutKill, 50);
}

TEST_F(KilledInEveryFrame, theStarChest)
{
    launchOnly("StarChest", 12);
    // 15 wins with 8 stars make 120. The first chest takes 100 of them, which leaves the 20/150
    // expected below.
    win(15, 8);
    const auto comeHome = [this] {
        settlementChain.run(ActivityManager::getInstance()->getGameOverTaskList({}), [] {});
        pass(2);
        takeWhatWaits();
    };
    // The check takes a reward that still waits after the kill, so the sum must be exactly 50: 0
    // would be a lost chest and 100 a doubled one.
    killThroughout(comeHome, [this] {
        takeWhatWaits();
        EXPECT_EQ(gained(), 50);
        EXPECT_TRUE(shows("20/150"));
    });
}

TEST_F(KilledInEveryFrame, aSpinOfTheWheel)
{
    launchOnly("Roulette", 8);
    const auto spinsToday = [] { return stored().getIntegerForKey("RouletteLastOpenDayOpenTimes"); };
    const auto spin = [&] {
        pressAll({ "wheel_free_spin" });
        EXPECT_EQ(spinsToday(), 1) << "it counts while the wheel is still turning";
        pressAll({ "reward_take" });
    };
    // A spin is either not counted and not paid, or counted and paid: 0 or 150. A count that is
    // stored in an earlier frame than the coins would fail here.
    killThroughout(spin, [&] { EXPECT_EQ(gained(), 150 * spinsToday()); });
}

TEST_F(KilledInEveryFrame, aSpinThatFillsAStepOfBones)
{
    actlib::RuziUserData saved("RuziFortune");
    saved.setIsNewUser(false);
    launchOnly("RuziFortune", 43);
    pressAll({ "点击start" });
    saved.setCurBoneCnt(14);
    // The same seed gives the same random numbers, so the outcome of the spin can be relied on
    // below.
    os::seedRandom(3);
    const auto spin = [this] { pressAll({ "转动按钮" }), pass(3); };
    // The round has 5 spins at first. Fewer than 5 means that this one is used up, and then its 20
    // coins must be there too.
    killThroughout(spin, [&] { EXPECT_EQ(gained(), saved.getCntResourcesGot() < 5 ? 20 : 0); });
    // The check above would also hold if no spin had ever begun. This makes sure that one did.
    EXPECT_EQ(gained(), 20);
}

TEST_F(KilledInEveryFrame, theEndOfASeason)
{
    actlib::TPUserData("TilePass").setTutorialFinished();
    launchOnly("TilePass", 26);
    setDay(32);
    pass(1.5F);
    // After a kill that follows the settlement there is no "Finished" to press, so the second call
    // from the check does nothing. After an earlier kill it settles what is left.
    const auto settle = [this] {
        if (!pressIfThere({ "Finished" }))
            return;
        pass(1);
        pressAll({ "关闭按钮", "reward_take" });
    };
    killThroughout(settle, [&] {
        settle();
        EXPECT_EQ(gained(), 20);
    });
}

TEST_F(KilledInEveryFrame, aFreeStepOfTheLadder)
{
    launchOnly("EndlessEnergy", 28);
    killThroughout(
        [this] { pressAll({ "buyBtn" }); }, [this] { EXPECT_EQ(gained(), 20 * actlib::EndlessEnergyUserData().getUserLevel()); });
    EXPECT_EQ(gained(), 20);
}

TEST_F(KilledInEveryFrame, fourStepsOfTheCloverTrack)
{
    launchOnly("CloverTreasure", 14);
    const auto winAndComeHome = [this] {
        // 24 sheets in a single win fill four steps exactly, so the next one stands at 0/9.
        ActivityManager::getInstance()->onLevelFinished({ .levelId = 14, .won = true, .goldSheets = 24 });
        settlementChain.run(ActivityManager::getInstance()->getGameOverTaskList({}), [] {});
        pass(6);
        takeWhatWaits();
    };
    killThroughout(winAndComeHome, [this] {
        takeWhatWaits();
        EXPECT_EQ(gained(), 20 + 40);
        EXPECT_TRUE(shows("0/9"));
    });
}

// --- Purchases: the goods are there from the frame in which the store has taken the money -----------------------------------

TEST_F(KilledInEveryFrame, thePiggyBank)
{
    launchOnly("PiggyBank", 25);
    // Each win puts 100 coins into the bank, 1500 in all.
    win(15, 0);
    killThroughout(
        [this] {
            pressAll({ "点击", "点击购买", "purchase_continue" });
        },
        [this] {
            EXPECT_EQ(gained(), 1500 * store.payments);
            // Bank and purse together hold 1500 coins throughout. The bank must be emptied in the
            // same stroke as the purse is filled, or a kill between the two would double or lose
            // them.
            EXPECT_EQ(stored().getIntegerForKey("piggyBank.coins"), 1500 - gained());
        });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, theGoldOffer)
{
    launchOnly("GoldPurchase", 22);
    killThroughout(
        [this] {
            pressAll({ "showBtn", "buyBtn", "purchase_continue" });
        },
        [this] { EXPECT_EQ(gained(), 6000 * store.payments); });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, theRemovalOfAds)
{
    launchOnly("SimpleNoAds", 20);
    killThroughout(
        [this] {
            pressAll({ "点击永久免广告购买", "点击继续按钮" });
        },
        [this] {
            EXPECT_EQ(gained(), 800 * store.payments);
            // The coins and the freedom from ads are one purchase: neither may be stored without
            // the other.
            EXPECT_EQ(feature<IActvityFeature>().isNoADs(), store.payments == 1);
        });
    EXPECT_EQ(store.payments, 1);
}

TEST_F(KilledInEveryFrame, threeFreeStepsOfTheIslandAndABoughtOne)
{
    setDay(3);
    launchOnly("IslandTreasure", 30);
    const auto step = [] { return stored().getIntegerForKey("islandTreasure.step.current"); };
    // The coins that belong to each number of steps, noted while the steps are taken. The entry
    // for 0 covers a kill before the first step.
    std::map<int, int> gainedAtStep { { 0, 0 } };
    const auto takeFour = [&] {
        while (step() < 4) {
            press("购买按钮");
            pass(1.5F);
            // emplace() refuses a step that is already noted. A press that leads nowhere thus ends
            // the loop, which would otherwise never reach step 4.
            ASSERT_TRUE(gainedAtStep.emplace(step(), gained()).second);
        }
    };
    killThroughout(takeFour, [&] {
        // at() throws for a step that was never noted, where [] would quietly compare with 0.
        EXPECT_EQ(gained(), gainedAtStep.at(step()));
        EXPECT_EQ(step() == 4, store.payments == 1);
    });
    EXPECT_EQ(gained() - gainedAtStep[3], 600);
}

TEST_F(KilledInEveryFrame, thePremiumPass)
{
    actlib::TPUserData("TilePass").setTutorialFinished();
    launchOnly("TilePass", 26);
    killThroughout(
        [this] {
            pressAll({ "点击", "点击激活", "点击购买", "purchase_continue" });
        },
        [this] { EXPECT_EQ(feature<IActvityFeature>().isTilePassActivated(), store.payments == 1); });
    EXPECT_EQ(store.payments, 1);
}

}
