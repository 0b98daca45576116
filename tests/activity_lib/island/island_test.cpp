/*
 * Plays the island track through its pages: it opens them at a chosen step, presses buttons and
 * compares what the host was told to give. The step lives in the saved user data and outlasts a
 * launch, while the list of given rewards belongs to the host and begins empty with each new one.
 * Moving the clock by a week ends the round, which shows what becomes of open steps and late
 * payments.
 */
#include "src/activity_lib/island/island_system.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using namespace actlib;
using testing::ElementsAre;

namespace {

struct IslandHost : FakeActivityHost, IslandTreasureDelegate {
    int getLeftTime() override { return secondsLeft; }

    void userWantToBuy(const std::string& id, const std::string& price, int, int, Done done, Done failed) override
    {
        // The payment is kept as a closure, so that a test with a slow store can answer it later
        // through pay. The strings are captured as copies, because the references may be gone by
        // then.
        pay = [=, this] { FakeActivityHost::userWantToBuy(id, price, 0, 0, done, failed); };
        if (!isStoreSlow)
            pay();
    }

    int secondsLeft = 5000;
    bool isStoreSlow = false;
    Done pay;
};

// In the game's own track the first three steps are free, the fourth has a price, and the eighth is a box.
class IslandTrack : public ActivityTest {
protected:
    void launch()
    {
        // The pages of the last launch must go before their track and host do, or a button press
        // could still find them.
        if (host)
            host->pages->removeAllChildren();
        track = nullptr;
        host = vestra::makeRef<IslandHost>();
        track = IslandTreasureSystem::create("islandTreasure.json");
        track->setDelegate(host);
        track->init(false);
    }

    void openAt(int step)
    {
        launch();
        // Set before the page opens, which is then built for this step.
        saved().setCurrentStep(step);
        track->showDetailPage([this] { closings++; });
    }

    IslandUserData& saved() const { return static_cast<IslandCtlRuntime&>(*track->runtime).saved(); }

    vestra::RefPtr<IslandHost> host;
    vestra::RefPtr<IslandTreasureSystem> track;
    int closings = 0;
};

// A track of 30 repeats its last twelve rewards: step 41 gives 18 + (41 - 30) % 12 = 29, and step
// 42 begins again at 18. The tracks of 18 and 3 stay on their last reward instead.
TEST_F(IslandTrack, pastItsEndTheTrackRepeats)
{
    const struct {
        int total, step, index;
    } cases[] { { 30, 29, 29 }, { 30, 30, 18 }, { 30, 41, 29 }, { 30, 42, 18 }, { 18, 25, 17 }, { 3, 3, 2 } };
    for (const auto& [total, step, index] : cases) {
        const std::string text = R"({"global": {"name": "x"}, "steps": {"total": ")" + std::to_string(total) + "\"}}";
        const auto conf = vestra::makeRef<IslandConf>(ALBaseConf::load(writeFile("island.json", text)));
        EXPECT_EQ(conf->getRewardIndex(step), index) << total << ' ' << step;
    }
}

TEST_F(IslandTrack, freeStepsAreTakenInOrderAndAPaidOneOnlyAfterItsPurchase)
{
    openAt(0);
    press("锁定按钮");
    EXPECT_TRUE(shows("island_locked"));
    for (int step = 0; step < 3; step++) {
        press("购买按钮");
        pass(1.5F);
    }
    EXPECT_THAT(host->given, ElementsAre("coin:20", "life:15m", "锤子:1"));
    host->purchasesSucceed = false;
    press("$1.99");
    pass(1.5F);
    EXPECT_EQ(saved().getCurrentStep(), 3);
    host->purchasesSucceed = true;
    press("$1.99");
    pass(1.5F);
    EXPECT_EQ(host->events.back(), "buy hobbenklaud.island_treasure_1");
    // Three rewards from the free steps and two from the paid one. The failed purchase before has
    // added nothing and left the step at 3.
    EXPECT_EQ(host->given.size(), 5U);
    press("点击关闭按钮");
    pass(1);
    EXPECT_EQ(closings, 1);
    EXPECT_EQ(host->pages->getChildrenCount(), 0U);
}

TEST_F(IslandTrack, theFreeStepsAfterAPurchaseAreGivenWhenTheRoundEnds)
{
    openAt(3);
    press("$1.99");
    pass(1.5F);
    press("购买按钮");
    skip(7 * secondsPerDay);
    launch();
    // The new host's list holds only what the end of the round hands out, so the purchased goods
    // are missing. The last four rewards are those of the box, where the free steps end.
    EXPECT_THAT(host->given, ElementsAre("coin:60", "life:30m", "时间冻结:1", "coin:100", "锤子:1", "魔棒:1", "life:30m"));
}

TEST_F(IslandTrack, aPaymentThatIsAnsweredInTheNextWeekGivesItsGoodsAndSkipsNoStep)
{
    openAt(3);
    host->isStoreSlow = true;
    press("$1.99");
    // The first init finds the old round over; after the second, a second later, the track must
    // stand at the start of a new one. It remains the same track, so the open payment can still
    // reach it.
    for (const int seconds : { 7 * secondsPerDay, 1 }) {
        skip(seconds);
        track->init(false);
    }
    ASSERT_EQ(saved().getCurrentStep(), 0);
    host->pay();
    EXPECT_THAT(host->given, ElementsAre("coin:600", "锤子:2"));
    // The late payment belongs to the fourth step of the old round, so it must not move the new
    // one forward.
    EXPECT_EQ(saved().getCurrentStep(), 0);
}

TEST_F(IslandTrack, aLockedStepExplainsItselfAlsoWhenTheTrackHasMovedOnBehindThePage)
{
    openAt(3);
    // The page still shows the track as it was at step 3.
    saved().setCurrentStep(12);
    press("锁定按钮");
    EXPECT_TRUE(shows("island_locked"));
}

TEST_F(IslandTrack, aBoxIsGivenAndStoredInTheFrameOfTheTap)
{
    openAt(7);
    press("详情按钮");
    EXPECT_TRUE(shows("common_奖励提示_内容"));
    press("购买按钮");
    // No time passes between the tap and this check, and the launch after it reads the step back
    // from the saved data.
    EXPECT_THAT(host->given, ElementsAre("coin:100", "锤子:1", "魔棒:1", "life:30m"));
    launch();
    EXPECT_EQ(saved().getCurrentStep(), 8);
}

TEST_F(IslandTrack, itPopsUpOnlyForAFreeStepAndSellsNothingAfterItsDays)
{
    launch();
    saved().setCurrentStep(3);
    track->updateForPopUp(Done([this] { closings++; }));
    // A step with a price opens no page, so the callback comes at once. For the free step below it
    // stays out, because the page is open.
    EXPECT_EQ(closings, 1);
    saved().setCurrentStep(4);
    track->updateForPopUp(Done([this] { closings++; }));
    EXPECT_EQ(closings, 1);
    host->secondsLeft = -1;
    press("购买按钮");
    EXPECT_TRUE(shows("island_stopped"));
    EXPECT_TRUE(host->given.empty());

    skip(7 * secondsPerDay);
    launch();
    skip(1);
    launch();
    EXPECT_EQ(saved().getCurrentStep(), 0);
}

}
