/*
 * Plays the daily socks race through its page, its boxes and its clock. A test begins a round,
 * finishes levels, moves the time on and then compares the rewards noted by the host with the
 * saved data. Launching again in the middle of a test plays a restart of the app, after which a
 * reward must be neither lost nor paid twice.
 */
#include "app/screen_reader.h"
#include "src/activity_lib/socks/socks_runtime.h"
#include "tests/activity_lib/races/race_fixture.h"

using namespace actlib;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class SockRace : public RaceTest<SocksSystem> {
protected:
    SockRace() : RaceTest("socks-v2_nocard.json") { }

    SocksUserData& socks() const { return SocksCtlRuntime::of(runtime()).saved(); }
    void tapBox(int box)
    {
        std::vector<screen_reader::Button> boxes = screen_reader::buttons();
        std::erase_if(boxes, [](const auto& button) { return std::ranges::count(button.names, "礼盒按钮") == 0; });
        // The buttons are listed with the highest box first, so box 1 is at index sockBoxCount -
        // 1. A missing box makes at() throw.
        tap(boxes.at(sockBoxCount - box).middle);
        pass(0.5F);
    }
};

TEST_F(SockRace, aStreakClimbsTheLadderAndALossFallsBack)
{
    startAfresh();
    std::vector<int> scores;
    // Six wins in a row add 1, 2, 3, 5, 10 and 10. The loss adds nothing and sends the next win
    // back to 1.
    for (const bool won : { true, true, true, true, true, true, false, true }) {
        // This is asked before the level is played, so it is a forecast: at 11 points the next win
        // adds 10 and is the one expected to unlock a reward.
        EXPECT_EQ(race->hasRewardUnlock(100), saved().getCntResourcesGot() == 11);
        finishLevel(won);
        scores.push_back(saved().getCntResourcesGot());
    }
    EXPECT_THAT(scores, testing::ElementsAre(1, 3, 6, 11, 21, 31, 31, 32));
    EXPECT_EQ(socks().getCnt2Collect(), 32);
    EXPECT_TRUE(socks().canCollectBox());

    int collects = 0;
    race->updateForCollect([&] { collects++; });
    pass(5);
    EXPECT_EQ(collects, 1);
    EXPECT_TRUE(shows("x2"));
}

TEST_F(SockRace, aBoxShowsItsContentUntilItIsReachedAndPaysOnce)
{
    startAfresh();
    finishLevel(true, 25);
    openPage();
    tapBox(2);
    EXPECT_TRUE(shows("15m"));
    tap({ 540, 400 });
    EXPECT_TRUE(closes("15m"));
    tapBox(1);
    tapBox(1);
    launch();
    openPage();
    tapBox(1);
    EXPECT_THAT(host->given, UnorderedElementsAre("coin:30", "锤子:1"));
    EXPECT_FALSE(socks().canCollectBox());
    EXPECT_EQ(socks().getCnt2Collect(), 0);
}

TEST_F(SockRace, theRewardOfTheTrackSurvivesAKillAtAnyFrame)
{
    // Twenty kills, three frames apart, cover the first second after the page was opened.
    for (int frames = 0; frames < 60; frames += 3) {
        startAfresh();
        finishLevel(true, 120);
        race->showDetailPage({});
        pass(static_cast<float>(frames) / 60);
        launch();
        // If the reward has already been given by now, the page has just its closing button left
        // to press. Otherwise the reward still has to be taken.
        const bool isPaid = !host->given.empty();
        openPage();
        pressThrough(isPaid ? Rewards { "race_go_on" } : Rewards { "race_go_on", "reward_take" });
        EXPECT_THAT(host->given, UnorderedElementsAre("coin:200")) << frames;
    }
}

TEST_F(SockRace, theDayEndsWithBothClaimsAndTheNextBeginsEmpty)
{
    startAfresh();
    scriptBots({ 500, 400, 300, 200, 100 });
    finishLevel(true, 100);
    skip(3 * secondsPerDay);
    launch();
    race->updateForPopUp({});
    pressThrough({ "race_collect", "reward_take" });
    pressThrough({ "reward_take" });
    EXPECT_THAT(
        host->given, UnorderedElementsAre("coin:390", "锤子:2", "魔棒:1", "时间冻结:1", "life:45m", "coin:50", "life:15m"));
    EXPECT_EQ(host->events.back(), "onRewardEnd");

    race->init(true);
    race->updateForPopUp({});
    pressThrough({ "race_join" });
    EXPECT_EQ(SocksCtlRuntime::of(runtime()).ctSystem->getPercentInCurStep(), 0);
    EXPECT_EQ(socks().isBoxCanCollectCounts(), 0);
}

TEST_F(SockRace, botsStopAtTheEndOfTheDay)
{
    startAfresh(); // At noon, so twenty hours are left.
    // The 21 hours lie one hour beyond the end of the round, so the 500 points must not count,
    // however late the page is opened.
    scriptBots({ 500 }, 21 * secondsPerHour);
    finishLevel(true);
    skip(3 * secondsPerDay);
    openPage();
    pass(1);
    EXPECT_EQ(saved().getRank(), 1);
}

TEST_F(SockRace, joiningInTheLastMinuteWinsNothing)
{
    setClock("2026-03-05 07:59:30");
    launch();
    runtime().startANewRound();
    skip(60);
    openPage();
    pressThrough({ "race_go_on" });
    EXPECT_THAT(host->given, IsEmpty());
    EXPECT_FALSE(runtime().isRoundRunning());
}

TEST_F(SockRace, aSteadyPlayerWinsAndAnIdleOneStaysInViewAtTheFoot)
{
    for (const int levels : { 0, 40 }) {
        startAfresh();
        // Forty levels at 450 seconds take five hours. With the fourteen below that makes nineteen
        // of the twenty, so the race is still running when the page opens.
        for (int level = 0; level < levels; level++, skip(450))
            finishLevel(true);
        skip(14 * secondsPerHour);
        openPage();
        EXPECT_TRUE(shows("race_you"));
        skip(secondsPerDay);
        EXPECT_TRUE(shows("race_result"));
        EXPECT_EQ(saved().isWon(), levels > 0);
    }
}

}
