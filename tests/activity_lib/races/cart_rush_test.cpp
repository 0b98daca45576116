/*
 * Plays the cart race from invitation to prize on its real configuration, with time and bots under
 * the test's control. A race is won with ten tokens, one for each won level, and bots score
 * according to the track written for them. Tests restart the race with launch to see which results
 * are kept, and with startAfresh to begin as a new player with a running round.
 */
#include "src/activity_lib/cart_rush/cart_runtime.h"
#include "src/kivutils/node_helpers.h"
#include "tests/activity_lib/races/race_fixture.h"

using namespace actlib;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class CartRace : public RaceTest<ShoppingCartRushSystem> {
protected:
    CartRace() : RaceTest("ShoppingCartRush_nocard.json") { }

    ShoppingCartCtlRuntime& carts() const { return ShoppingCartCtlRuntime::of(runtime()); }
    // The clock moves on before each level, so bots can score in between: five wins at the default
    // take 50 seconds.
    void win(int levels, int secondsEach = 10)
    {
        for (int level = 0; level < levels; level++) {
            skip(secondsEach);
            finishLevel(true);
        }
    }
};

TEST_F(CartRace, isPlayedFromItsInvitationToItsPrizeAndBeginsAgain)
{
    launch();
    race->updateForPopUp({});
    pressThrough({ "详情按钮点击", "got_it", "race_join", "2" });
    EXPECT_TRUE(shows("race_prize_of"));
    pressThrough({ "页面被点击", "去闯关" });
    EXPECT_EQ(host->events.back(), "playMetaGame");

    // No bot ever scores here, so the player comes first. Nine wins and a lost level leave the
    // race one token short, and hasRewardUnlock already announces the prize.
    scriptBots({});
    win(9);
    finishLevel(false);
    EXPECT_TRUE(race->hasRewardUnlock(100));
    win(1);
    bool hasFlown = false;
    race->showEfxWhileCollectingRes(10, false, [&] { hasFlown = true; });
    pass(1);
    EXPECT_TRUE(hasFlown);
    race->updateForPopUp({});
    pressThrough({ "用户点击奖励", "reward_take" });
    EXPECT_THAT(host->given, UnorderedElementsAre("coin:300", "life:60m", "时间冻结:1", "魔棒:1"));

    race->init(true);
    race->updateForPopUp({});
    EXPECT_TRUE(shows("Race 2"));
}

TEST_F(CartRace, theShelfStaysOutWhereTheScreenHasNoRoom)
{
    for (const float height : { 2080.F, 2340.F }) {
        startAfresh();
        host->pages->setContentSize({ 1080, height });
        openPage();
        int shelves = 0;
        kivutils::iterateNode(
            host->pages, [&](vestra::Node* node) { shelves += node->getName() == "货架2" && node->isVisible() ? 1 : 0; });
        EXPECT_EQ(shelves, height > 2080 ? 1 : 0) << height;
    }
}

TEST_F(CartRace, aThirdPlaceStaysThirdUntilItIsClaimed)
{
    startAfresh();
    // Two bots hold all ten tokens from the first second on, so the player's tenth can only be
    // third. The rank must then outlast days away, restarts and a lost level.
    scriptBots({ 10, 10 });
    win(5);
    openPage();
    pressThrough({ "关闭" });
    win(5);
    for (int visit = 0; visit < 2; visit++) {
        openPage();
        pressThrough({ "关闭" });
        skip(2 * secondsPerDay);
        launch();
        finishLevel(false);
        EXPECT_EQ(carts().saved().getUserRank(), 3);
    }
    EXPECT_THAT(host->given, IsEmpty());
}

TEST_F(CartRace, aRaceLostWhileAwayShowsItsResultAndMakesRoomForTheNext)
{
    startAfresh();
    win(3);
    skip(3 * secondsPerDay);
    launch();
    EXPECT_TRUE(race->isWithoutEntry());
    race->updateForPopUp({});
    EXPECT_TRUE(shows("cart_lost"));
    pressThrough({ "race_go_on" });
    EXPECT_THAT(host->given, IsEmpty());

    race->init(true);
    race->updateForPopUp({});
    pressThrough({ "race_join" });
    EXPECT_EQ(countFinishedBots(carts().lanes()), 0);
    // A rank left over from the lost race would give a lane of the new one its place before anyone
    // has driven.
    EXPECT_TRUE(std::ranges::all_of(carts().lanes(), [](const LaneRank& lane) { return lane.fixedRank == 0; }));
}

TEST_F(CartRace, botsWaitForTheNetworkAndThenCatchUp)
{
    startAfresh();
    scriptBots({ 10, 10, 10 }, 600);
    isOnline = false;
    // The bots would finish after 600 seconds, but 1200 pass offline and the player still leads.
    win(4, 300);
    EXPECT_EQ(carts().saved().getUserRank(), 1);
    isOnline = true;
    win(1);
    EXPECT_TRUE(carts().raceOver);
    // Back online, the bots catch up before the fifth win is counted. The race is over by then, so
    // the tokens stay at 4.
    EXPECT_EQ(saved().getCntResourcesGot(), 4);
}

TEST_F(CartRace, aSteadyPlayerFinishesWithAnyNumberOfBots)
{
    for (const int players : { 1, 2, 3, 4, 12 }) {
        // The number is written to the configuration, which is read only at launch, so this has to
        // come before startAfresh.
        usePlayers(players);
        startAfresh();
        win(10, 120);
        openPage();
        pressThrough({ "用户点击奖励", "reward_take" });
        EXPECT_THAT(host->given, testing::Contains("coin:300")) << players;
    }
}

TEST_F(CartRace, aKillDuringTheClaimPaysOnce)
{
    // Runs again for each moment of the kill, after a fresh start, and so has to lead from an
    // empty race to the prize every time.
    const auto comeFirst = [this] {
        win(10);
        carts().saved().setProgressDisplayedInTrack(1, 10);
    };
    expectPaidOnceDespiteKills(comeFirst, "用户点击奖励", { "coin:300", "life:60m", "时间冻结:1", "魔棒:1" });
}

TEST_F(CartRace, theInvitationLastsADayFromEightInAnyZone)
{
    for (const char* zone : { "UTC0", "JST-9", "PST8" }) {
        useZone(zone);
        becomeNewPlayer();
        setClock("2026-03-04 12:00");
        launch();
        // The day ends at eight in the morning and not at midnight, so an invitation seen at noon
        // lasts 20 hours. One minute before eight the entry is still there.
        setClock("2026-03-05 07:59");
        pass(2);
        EXPECT_FALSE(race->isWithoutEntry()) << zone;
        skip(60);
        pass(2);
        EXPECT_TRUE(race->isWithoutEntry()) << zone;
    }
}

TEST_F(CartRace, whoDidNotJoinOnFridayCanJoinOnSaturday)
{
    changeSetting("timeLimit", "Fri,Sat");
    setClock("2026-03-06 12:00");
    launch();
    // March 7 is a Saturday. Friday's invitation ends at eight, and the next init has to offer a
    // new one instead of treating the player as done.
    setClock("2026-03-07 08:00");
    pass(3);
    EXPECT_TRUE(race->isWithoutEntry());
    race->init(true);
    race->updateForPopUp({});
    pressThrough({ "race_join" });
    EXPECT_TRUE(race->participated());
}

TEST_F(CartRace, theBannerStartsARace)
{
    launch();
    race->showActivityAtPlayGameBanner(host->pages);
    press("race_join");
    EXPECT_TRUE(shows("You"));
}

}
