/*
 * Checks rewards that come step by step: a clover track filled by reported levels, and island
 * steps of which some are bought. The settlement chain shows the pages that the reported levels
 * have earned. A purchase stays open in IslandStore until the test answers it, so a kill can
 * follow the payment at once. Coins are compared again after a relaunch.
 */
#include "src/activity_lib/framework/activity_utils.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;

namespace {

struct IslandStore : Registered<IBillingService> {
    void purchase(const std::string& productId, std::function<void(bool)> done) override
    {
        product = productId;
        answer = std::move(done);
    }
    void confirmDelivery(const std::string&) override { }

    std::string product;
    std::function<void(bool)> answer;
};

class TracksInTheGame : public PlayedProject {
protected:
    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
};

TEST_F(TracksInTheGame, cloversOfManyLevelsFillTheTrackToItsLastReward)
{
    launch(14);
    pass(1);
    const int before = coins();
    manager().onLevelFinished({ .levelId = 13, .won = true, .goldSheets = 100, .isDoubleCollect = true });
    manager().onLevelFinished({ .levelId = 14, .won = true, .goldSheets = 118 });
    EXPECT_TRUE(manager().getActivityResources().empty()) << "levels no longer bring clovers";
    settlementChain.run(manager().getGameOverTaskList({}), [] {});
    // Tries once a second, for forty seconds at most, and stops at the first button it can press.
    for (int second = 0; second < 40 && !pressIfThere({ "reward_take" }); second++)
        pass(1);
    EXPECT_EQ(coins() - before, 1280);
    EXPECT_TRUE(shows("30/30"));

    kill();
    os::clock::shiftWall(7 * actlib::secondsPerDay);
    launch();
    EXPECT_TRUE(shows("0/3"));
    EXPECT_EQ(coins() - before, 1280);
}

TEST_F(TracksInTheGame, aBoughtIslandStepSurvivesAKillInTheFrameOfItsPayment)
{
    allowedOffer = "IslandTreasure"; // The clock starts on a Tuesday, which is one of its days.
    launch(30);
    IslandStore store;
    for (int step = 0; step < 3; step++) {
        press("购买按钮");
        pass(1.5F);
    }
    // Read only after the three earlier steps, so the 600 coins below belong to the bought step
    // alone.
    const int before = coins();
    press("$1.99");
    pass(0.5F);
    ASSERT_EQ(store.product, "hobbenklaud.island_treasure_1");
    store.answer(true);
    // No time passes between the answer and the kill, so the reward must be saved within the
    // callback itself.
    kill();
    launch();
    EXPECT_EQ(coins() - before, 600);
    EXPECT_TRUE(shows("$4.99"));
    EXPECT_TRUE(closes("$1.99"));
}

}
