/*
 * Plays a sample activity through its pages: starting a round, collecting tokens, claiming
 * rewards, and scrolling or tapping in a list. The fixture builds the system from a written
 * configuration, and a second launch stands for a restart that keeps only saved values. Callbacks
 * are recorded as outcomes or counted in done, because ending exactly once matters as much as what
 * is shown. Rewards on a claim page that is never taken are found again through owed::takeAll.
 */
#include "platform/engine/widget/control.h"
#include "src/activity_lib/pages/prepared_list.h"
#include "src/activity_lib/pages/rewards/reward_process.h"
#include "tests/activity_lib/support/sample_activity.h"
#include "tests/support/activity_fixture.h"

#include <gmock/gmock.h>

using namespace actlib;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ActivityPages : public ActivityTest {
protected:
    // Releases the old system before its successor reads the saved values. The delegate is set
    // before init, so the host is there when the entry is made.
    void launch(json11::Json::object global)
    {
        system = nullptr;
        host = vestra::makeRef<FakeActivityHost>();
        system = sample::System::create(writeFile("sample.json", sample::configuration(std::move(global))));
        system->setDelegate(host);
        system->init(true);
    }

    Outcome keepOutcome()
    {
        return [this](CallBackType outcome) { outcomes.push_back(outcome); };
    }

    Done countDone()
    {
        return [this] { done++; };
    }

    ALBaseRuntime& runtime() { return *system->runtime; }

    vestra::RefPtr<FakeActivityHost> host;
    vestra::RefPtr<sample::System> system;
    std::vector<CallBackType> outcomes;
    int done = 0;
};

TEST_F(ActivityPages, aRoundIsStartedOnceWithItsEntryRewardAndEndsOnTheDetailPage)
{
    // needUserStart keeps the round from starting by itself, so the entry says Start until the
    // player accepts on the startup page.
    launch({ { "needUserStart", "1" }, { "entryRewards", "锤子:2" } });
    EXPECT_TRUE(shows("Start"));
    system->updateForPopUp(keepOutcome());
    press("点击start");
    press("reward_take");
    EXPECT_THAT(host->given, ElementsAre("锤子:2"));
    press("关闭按钮");
    pass(1);
    EXPECT_THAT(outcomes, ElementsAre(CallBackType::entered));
    EXPECT_EQ(runtime().userData->getCntRounds(), 1);
    EXPECT_EQ(host->pages->getChildrenCount(), 0U);
    skip(secondsPerHour);
    EXPECT_TRUE(shows("Finished"));
}

TEST_F(ActivityPages, theStartupPageCanBeDeclinedAndDoesNotComeAgain)
{
    launch({ { "needUserStart", "1" } });
    system->updateForPopUp(keepOutcome());
    press("关闭按钮");
    pass(1);
    system->init(true);
    // No button is pressed after this second call, so its nothingEntered has to come without a
    // page. Only the automatic page is held back: a tap on the entry still opens it.
    system->updateForPopUp(keepOutcome());
    EXPECT_THAT(outcomes, ElementsAre(CallBackType::nothingEntered, CallBackType::nothingEntered));
    press("点击");
    EXPECT_TRUE(shows("example_activity_start"));
}

TEST_F(ActivityPages, aRaceWaitsForTheNetwork)
{
    launch({ { "needUserStart", "1" }, { "playersCnt", "5" } });
    isOnline = hasNetworkTime = false;
    system->updateForPopUp(keepOutcome());
    press("点击start");
    EXPECT_TRUE(shows("lava_联网提示"));
    pass(4);
    isOnline = true;
    pass(2);
    // Being online is not enough by now. The round starts only once the network's time is known as
    // well.
    EXPECT_FALSE(runtime().isRoundRunning()) << "after the sixth tick only the network's time will do";
    hasNetworkTime = true;
    pass(1);
    ASSERT_TRUE(runtime().isRoundRunning());
    // The player is one of the five, which leaves four bots.
    EXPECT_EQ(runtime().bots->getBotsData().size(), 4U);
}

TEST_F(ActivityPages, doubledTokensFlyIntoTheEntryAndLeaveNothingBehind)
{
    launch({});
    // The third argument doubles the tokens, so 7 arrive as 14.
    system->levelFinished(20, true, true, { { "leaf", 7 } });
    system->updateForCollect(countDone());
    EXPECT_TRUE(shows("+14"));
    pass(5);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(runtime().userData->getCntResourcesGot(), 14);
    EXPECT_EQ(host->slot->getChildrenCount(), 1U);
}

TEST_F(ActivityPages, collectingEndsAlsoWhenTheEntryGoes)
{
    launch({});
    // A negative value removes the entry before collecting begins, 0 right after it has begun, and
    // 0.9 while the tokens fly. In each case the callback must come once, or the host would wait
    // forever or go on twice.
    for (const float secondsOfFlight : { -1.F, 0.F, 0.9F }) {
        system->init(true);
        system->levelFinished(20, true, false, { { "leaf", 7 } });
        if (secondsOfFlight < 0)
            system->removeEntry();
        done = 0;
        system->updateForCollect(countDone());
        pass(secondsOfFlight);
        system->removeEntry();
        pass(3);
        EXPECT_EQ(done, 1) << secondsOfFlight;
    }
}

TEST_F(ActivityPages, aClaimMergesAndPaysEverythingOnceHoweverEarlyAndOftenItIsTapped)
{
    launch({});
    const RewardPairs rewards { { "coin", "100" }, { "life", "1h" }, { "coin", "50" }, { "life", "15m" }, { "锤子", "2" },
        { "reward_double", "1d2h" } };
    vestra::RefPtr<quendo::ZappetKivManager> page;
    runtime().showClaimPage(
        "common_奖励_领取", rewards, countDone(), [&](const ScriptScene& opened) { page = opened.scripts(); });
    // Calls the script directly instead of tapping, so that the claim comes before the page has
    // had a single frame. The kept reference lets the second call reach the same page.
    page->runTressilWhitFunName("领取", {}, {});
    pass(0.1F);
    page->runTressilWhitFunName("领取", {}, {});
    EXPECT_TRUE(shows("1h15m"));
    pass(5);
    // Equal kinds are added up and times become minutes: 1h and 15m make 75m, and 1d2h makes 1440
    // + 120 = 1560m.
    EXPECT_THAT(host->given, ElementsAre("coin:150", "life:75m", "reward_double:1560m", "锤子:2"));
    EXPECT_EQ(done, 1);
    EXPECT_THAT(owed::takeAll(), IsEmpty());
    EXPECT_EQ(host->pages->getChildrenCount(), 0U);
}

TEST_F(ActivityPages, aDoubledRewardSaysSoWhereItArrives)
{
    launch({});
    CtlRewardProcess* claim = CtlRewardProcess::create();
    claim->setDelegate(host);
    claim->withDoubleEffect = true;
    claim->initWith("common_奖励_领取", { { .reward = "锤子", .cnt = "4" } });
    claim->acceptItems();
    bool wasShown = false;
    // The label shows only for a while, so five seconds are sampled in steps of a tenth.
    // Afterwards it has to be gone.
    for (int look = 0; look < 50; ++look) {
        pass(0.1F);
        wasShown |= shows("x2");
    }
    EXPECT_TRUE(wasShown);
    EXPECT_FALSE(shows("x2"));
}

TEST_F(ActivityPages, whatAClaimPageShowsIsOwedUntilItIsTaken)
{
    launch({});
    // With no rewards there is nothing to claim, and the callback comes at once.
    runtime().showClaimPage("common_奖励_领取", {}, countDone());
    EXPECT_EQ(done, 1);
    runtime().showClaimPage("common_奖励_领取", { { "coin", "100" }, { "life", "1h" } }, countDone());
    pass(2);
    EXPECT_THAT(host->given, IsEmpty());
    EXPECT_EQ(owed::takeAll(), (RewardPairs { { "coin", "100" }, { "life", "1h" } }));
    EXPECT_THAT(owed::takeAll(), IsEmpty());
}

TEST_F(ActivityPages, entryRewardsThatAKillCutOffComeAfterTheNextLaunch)
{
    launch({ { "entryRewards", "coin:30" } });
    system->levelFinished(20, true, false, {});
    // The first restart opens the claim page, which nobody takes, so done stays 0. The second
    // finds nothing left to show and calls back. The 30 coins are then owed once, neither lost nor
    // doubled.
    for (int launches = 0; launches < 2; launches++) {
        launch({ { "entryRewards", "coin:30" } });
        system->updateForCollect(countDone());
        EXPECT_EQ(done, launches);
    }
    EXPECT_EQ(owed::takeAll(), (RewardPairs { { "coin", "30" } }));
}

TEST_F(ActivityPages, aJumpInAListEndsTheScrollThatIsRunning)
{
    launch({});
    PreparedList list;
    for (int row = 0; row < 20; row++)
        list.addSpacer(400);
    list.show(host->pages);
    list.scrollTo(0);
    const float top = list.view()->getContentOffset().y;
    list.scrollTo(15, 1);
    pass(0.5F);
    ASSERT_NE(list.view()->getContentOffset().y, top);
    // The running scroll has half a second left. Unless the jump cancels it, the list would still
    // travel on to row 15.
    list.scrollTo(0);
    pass(1);
    EXPECT_EQ(list.view()->getContentOffset().y, top);
}

TEST_F(ActivityPages, aTapInAListOpensATipAndASecondOneClosesIt)
{
    launch({});
    PreparedList list;
    list.addSpacer(900);
    const auto addTip = [&](const ScriptCall& call) {
        // The button is captured by value, because call is a parameter that is gone by the time of
        // the tap. The list and the fixture are captured by reference and outlive the handler.
        list.tips().addItemClickable(dynamic_cast<vestra::Control*>(call.node), [&, button = call.node] {
            return CtlTip::showOver(button, host->pages, runtime().conf->withPictures({ { "coin", "500" }, { "锤子", "5" } }));
        });
    };
    list.addRow("example_activity_step", 200, { { "绑定按钮", addTip } }).run("初始化");
    list.addSpacer(2000);
    list.show(host->pages);
    press("宝箱按钮");
    EXPECT_TRUE(shows("x5"));
    EXPECT_TRUE(shows("500"));
    press("宝箱按钮");
    EXPECT_TRUE(closes("x5"));

    CtlTip::showOver(host->slot, host->pages, {}, "tip_reach_step");
    EXPECT_TRUE(shows("Get this far to win it!"));
}

}
