/*
 * Plays the stars rush, a race of about an hour against bots, from the invitation to the prize.
 * The tests script the bots' scores, finish levels and let the time run out, with the page open or
 * closed. What counts is the final rank, whether the network lets it be confirmed, and that the
 * prize is paid once. The banner and the rules page are visited as further ways into a round or a
 * level.
 */
#include "tests/activity_lib/races/race_fixture.h"

using namespace actlib;
using testing::Contains;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class StarsRush : public RaceTest<StarsRushSystem> {
protected:
    StarsRush() : RaceTest("stars_rush-v1nocard.json") { }
};

TEST_F(StarsRush, isPlayedFromItsInvitationToItsPrizeAndBeginsAgain)
{
    launch();
    std::optional<CallBackType> outcome;
    race->updateForPopUp([&](CallBackType given) { outcome = given; });
    EXPECT_TRUE(shows("200"));
    press("race_join");
    EXPECT_TRUE(shows("race_you"));
    pass(1);
    press("奖品按钮");
    EXPECT_TRUE(shows("common_奖励提示_内容"));
    pressThrough({ "race_go_on" });
    EXPECT_EQ(outcome, CallBackType::entered);

    // The player's 40 equals the best bot's, and a tie goes to the player, so this is a win.
    scriptBots({ 40, 30 });
    finishLevel(true, 40);
    finishLevel(false, 99);
    EXPECT_FALSE(race->hasRewardUnlock(100));
    skip(secondsPerHour);
    launch();
    EXPECT_TRUE(race->hasRewardUnlock(100));
    race->updateForPopUp({});
    pressThrough({ "race_collect", "reward_take" });
    EXPECT_THAT(host->given, UnorderedElementsAre("coin:200", "life:30m", "锤子:2"));
    EXPECT_THAT(host->statistics, testing::ElementsAre(std::pair(5, 0), std::pair(21, 0)));
    EXPECT_EQ(std::ranges::count(host->events, "onClaimRewards"), 1);
    // After the claim the entry stays away until a later init brings the next invitation.
    EXPECT_TRUE(race->isWithoutEntry());

    skip(secondsPerHour);
    race->init(true);
    race->updateForPopUp({});
    pressThrough({ "race_join" });
    EXPECT_TRUE(runtime().isRoundRunning());
    EXPECT_EQ(saved().getCntResourcesGot(), 0);
}

TEST_F(StarsRush, botsRaceOnWhileThePlayerIsAway)
{
    startAfresh();
    scriptBots({ 50, 40, 30 }, 3000);
    finishLevel(true, 20);
    skip(5 * secondsPerDay);
    openPage();
    // All three bots have passed the player's 20, and the fourth place brings no prize.
    EXPECT_EQ(saved().getRank(), 4);
    pressThrough({ "race_go_on" });
    EXPECT_THAT(host->given, IsEmpty());
    EXPECT_EQ(pagesClosed, 1);
    EXPECT_FALSE(runtime().isRoundRunning());
}

TEST_F(StarsRush, theResultWaitsForTheNetwork)
{
    startAfresh();
    scriptBots({ 50 }, 3000);
    finishLevel(true, 20);
    skip(2 * secondsPerHour);
    isOnline = false;
    openPage();
    EXPECT_TRUE(shows("race_looking"));
    pressThrough({ "race_go_on" });
    // Being online is not enough: without a network time the rank stays unconfirmed. Once the time
    // is there, the page that is already open moves on to the claim.
    isOnline = true, hasNetworkTime = false;
    openPage();
    EXPECT_FALSE(saved().isRankConfirmed());
    hasNetworkTime = true;
    pressThrough({ "race_collect", "reward_take" });
    EXPECT_THAT(host->given, UnorderedElementsAre("coin:100", "魔棒:1"));
}

TEST_F(StarsRush, theResultComesAlthoughTheBotsSeemToBeFromTheFuture)
{
    startAfresh();
    // A creation time far ahead of the clock gives the bots a negative age. The end of the round
    // must not wait for it to pass.
    saved().setTSBotsCreated(ActivityUtils::getUTC() + 1000 * secondsPerDay, true);
    skip(2 * secondsPerHour);
    openPage();
    EXPECT_TRUE(shows("race_result"));
}

TEST_F(StarsRush, theTimeMayRunOutWhileThePageIsOpen)
{
    startAfresh();
    scriptBots({});
    finishLevel(true, 1);
    openPage();
    // The page is not opened again, so it has to notice the end by itself.
    skip(secondsPerHour);
    EXPECT_TRUE(shows("race_result"));
}

TEST_F(StarsRush, aSteadyPlayerWinsAndAnIdleOneDoesNot)
{
    for (const int players : { 2, 5, 100 }) {
        usePlayers(players);
        for (const int levels : { 0, 24 }) {
            startAfresh();
            // 24 levels at 140 seconds take 3360 seconds, so the last one is still finished within
            // the hour.
            for (int level = 0; level < levels; level++, skip(140))
                finishLevel(true, 7);
            skip(secondsPerHour);
            openPage();
            EXPECT_EQ(saved().isWon(), levels > 0) << players;
            // The player is counted among the players but has no entry in the bots' data.
            EXPECT_EQ(runtime().bots->getBotsData().size(), players - 1U);
        }
    }
}

TEST_F(StarsRush, aKillDuringTheClaimPaysOnce)
{
    const auto comeSecond = [this] {
        // The bot's 9 beats the 5, which leaves a second prize waiting when the kills begin.
        scriptBots({ 9 });
        finishLevel(true, 5);
        skip(2 * secondsPerHour);
    };
    expectPaidOnceDespiteKills(comeSecond, "race_collect", { "coin:100", "魔棒:1" });
}

TEST_F(StarsRush, theRulesLeadToALevelAndEndThePage)
{
    startAfresh();
    openPage();
    pressThrough({ "点击提示", "race_play" });
    EXPECT_EQ(pagesClosed, 1);
    EXPECT_THAT(host->events, Contains("playMetaGame"));
    EXPECT_FALSE(ActivityPage::isAnyOpenOn(host->pages));
}

TEST_F(StarsRush, theBannerStartsARoundAndShowsTheRacers)
{
    launch();
    race->showActivityAtPlayGameBanner(host->pages);
    press("race_join");
    EXPECT_TRUE(shows("You"));
    scriptBots({ 777 });
    skip(10);
    runtime().syncBotsWithNetworkTime();
    // The banner is shown anew after the bots were synchronised, and then has to carry the new
    // score.
    race->showActivityAtPlayGameBanner(host->pages);
    EXPECT_TRUE(shows("777"));
    race->removeActivityPlayGameBanner();
    EXPECT_TRUE(closes("pp_弹窗底部模块"));
}

}
