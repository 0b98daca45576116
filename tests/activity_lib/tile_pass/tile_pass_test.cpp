/*
 * Tests the tile pass, a season of one local month in which keys fill the steps of a track and
 * then a safe with coins. A first test covers the arithmetic of the track. The others launch the
 * system with a fake host, win keys, let the page catch up with them and claim rewards. Clock and
 * time zone are moved to see when a season ends, and a purchase is answered when the test chooses.
 * A paid season is held to stricter rules than an unpaid one, because its end takes away something
 * that was bought.
 */
#include "app/screen_reader.h"
#include "src/activity_lib/tile_pass/tile_pass_system.h"
#include "tests/support/activity_fixture.h"
#include "tests/support/log_lines.h"

using namespace actlib;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST(PassTrack, keysGiveAPosition)
{
    // Step 1 needs no keys, so even a negative count stands at step 2. The four steps take 50
    // keys, and each fill of the safe counts as a further step: 85 keys are 35 beyond the track,
    // one fill of 20 and 15 more, hence step 6.
    const PassTrack track { { 0, 10, 30, 10 }, { .capacity = 100, .keysPerFill = 20, .coinsPerFill = 30 } };
    const std::pair<int, TrackPosition> cases[] { { -3, { 2, 0 } }, { 0, { 2, 0 } }, { 10, { 3, 0 } },
        { 35, { 3, 25 } }, // A step may need more keys than a fill of the safe.
        { 50, { 5, 0 } }, { 65, { 5, 15 } }, { 85, { 6, 15 } } };
    for (const auto& [keys, position] : cases)
        EXPECT_EQ(track.positionOf(keys), position) << keys;
    EXPECT_EQ(track.filledSteps(999), 4);
    // A stretch holds the step, the keys from and to, and the keys that the step needs. The first
    // runs from 8 to 10 of 10, the second from 0 to 3 of 30.
    EXPECT_THAT(
        track.stretchesBetween({ 2, 8 }, { 3, 3 }), ElementsAre(TrackStretch { 2, 8, 10, 10 }, TrackStretch { 3, 0, 3, 30 }));
    EXPECT_THAT(track.stretchesBetween({ 3, 3 }, { 3, 3 }), IsEmpty());
    EXPECT_EQ(track.coinsEarned(2, 4), 0);
    // Reaching step 5 completes the track and already earns one portion of 30. From 5 to 7 there
    // are two fills, so 60.
    EXPECT_EQ(track.coinsEarned(2, 5), 30);
    EXPECT_EQ(track.coinsEarned(5, 7), 60);
    EXPECT_EQ((PassTrack { { 0, 10 }, {} }.positionOf(999)), (TrackPosition { 3, 0 })) << "without a safe";
}

struct PassHost : FakeActivityHost, TilePassDelegate {
    void passActivated(Stamp end) override { seasonEnd = end; }
    // The answer to a purchase is kept instead of given, so a test can let it come late, even
    // after the pages have closed.
    void userWantToBuy(const std::string&, const std::string&, int, int, Done bought, Done) override { pay = std::move(bought); }

    Stamp seasonEnd = 0;
    Done pay;
};

class TilePass : public ActivityTest {
protected:
    // The keys that complete the track in TilePass_card.json. Tests add to it to reach the safe,
    // so it has to follow that file.
    static constexpr int keysOfAllSteps = 142;

    void TearDown() override
    {
        // activityScene is a plain pointer to the host's pages, so the system must be gone before
        // the host.
        system = nullptr;
        host = nullptr;
        ActivityTest::TearDown();
    }

    void launch()
    {
        // The save outlives the system, so a second launch acts as a restart of the app. The new
        // host starts its own list of given rewards.
        system = nullptr;
        host = vestra::makeRef<PassHost>();
        system = TilePassSystem::create("TilePass_card.json");
        system->setDelegate(host);
        system->activityScene = host->pages.get();
        system->init(true);
    }

    void win(int keys) { system->levelFinished(30, true, false, { { "keys", keys } }); }

    void openAndCatchUp()
    {
        system->showDetailPage([this] { closings++; });
        // The page moves the saved step towards the position of all keys. The limit of 100 waits,
        // or 50 seconds, turns a page that stands still into a failed test instead of an endless
        // loop.
        for (int waits = 0; waits < 100 && saved().getCurrentStep() != season().positionOfAllKeys().step; waits++)
            pass(0.5F);
        // The step is reached before the progress within it, which needs this extra time.
        pass(1.5F);
    }

    // The cards of the rows that are in view lie in two columns.
    void tapReward(bool free, size_t row)
    {
        std::vector<vestra::Vec2> places;
        for (const auto& button : screen_reader::buttonsThatCanBeHit()) {
            // Free rewards lie in the left half, paid ones in the right.
            if (std::ranges::count(button.names, "奖励按钮") && (button.middle.x < 540) == free)
                places.push_back(button.middle);
        }
        // The greatest y is the top of the screen, so row 0 is the uppermost card in view, which
        // is not necessarily step 1.
        std::ranges::sort(places, std::greater(), &vestra::Vec2::y);
        ASSERT_LT(row, places.size());
        tap(places[row]);
        pass(0.05F);
    }

    TPCtlRuntime& season() const { return system->pass(); }
    TPUserData& saved() const { return season().saved(); }

    vestra::RefPtr<PassHost> host;
    vestra::RefPtr<TilePassSystem> system;
    int closings = 0;
};

TEST_F(TilePass, aSeasonEndsWithItsLocalMonth)
{
    const struct {
        const char *zone, *begins, *now;
        int secondsLeft;
    } cases[] {
        { "UTC0", "2026-12-31 10:00", "2026-12-31 10:00", 14 * secondsPerHour },
        { "UTC0", "2026-12-31 10:00", "2026-12-31 23:59:59", 1 }, { "UTC0", "2026-12-31 10:00", "2027-01-01 00:00", -1 },
        { "UTC0", "2028-02-01 00:00", "2028-02-01 00:00", 29 * secondsPerDay },
        { "CET-1CEST,M3.5.0,M10.5.0/3", "2026-03-04 12:00", "2026-03-28 00:00", 4 * secondsPerDay - secondsPerHour },
        { "CET-1CEST,M3.5.0,M10.5.0/3", "2026-10-04 12:00", "2026-10-24 00:00", 8 * secondsPerDay + secondsPerHour },
        { "NZST-12", "2026-04-01 00:30", "2026-04-30 23:00", secondsPerHour },
        { "HST10", "2026-03-31 23:00", "2026-04-01 00:00", -1 },
        { "UTC0", "2026-04-02 12:00", "2026-03-31 00:00", secondsPerDay }, // The clock was set back.
    };
    for (const auto& [zone, begins, now, secondsLeft] : cases) {
        SCOPED_TRACE(std::string(zone) + ' ' + now);
        becomeNewPlayer();
        useZone(zone);
        setClock(begins);
        // The first launch begins the season and thereby fixes its month, the second looks at it
        // from the later or earlier date.
        launch();
        setClock(now);
        launch();
        EXPECT_EQ(season().getSecsLeft(), secondsLeft);
        EXPECT_EQ(saved().isWon(), secondsLeft < 0);
        EXPECT_TRUE(system->isActive());
    }
}

TEST_F(TilePass, aSeasonOutlastsAFlightToTheWest)
{
    useZone("LINT-14");
    setClock("2026-04-01 00:30");
    launch();
    // The flight goes from UTC+14 to UTC-12, which turns the local date back into March although
    // real time goes on. The season still has to last until the end of April.
    useZone("AOE12");
    for (const char* date : { "2026-03-31 12:00", "2026-04-01 00:00", "2026-04-30 23:59" }) {
        setClock(date);
        launch();
        EXPECT_FALSE(season().isOver()) << date;
    }
    setClock("2026-05-01 00:00");
    EXPECT_TRUE(season().isOver());
}

TEST_F(TilePass, theTutorialLeadsToTheFirstRewardAndTheOfferOnce)
{
    launch();
    win(4);
    system->showTutorial([this] { closings++; });
    press("入口按钮");
    press("免费按钮");
    EXPECT_TRUE(shows("pass_guide_keys") && closes("tp_教程_奖励")) << "the hand would go on tapping it";
    press("进度按钮");
    press("结束按钮");
    EXPECT_THAT(host->given, ElementsAre("coin:20"));
    EXPECT_TRUE(shows("$9.99"));
    press("关闭按钮");
    EXPECT_TRUE(closes("tp_购买界面"));
    EXPECT_EQ(closings, 0);
    press("关闭按钮");
    pass(1);
    EXPECT_EQ(closings, 1);
    launch();
    system->showTutorial([this] { closings++; });
    // The tutorial is shown once, so now the callback comes at once and without a page.
    EXPECT_EQ(closings, 2);
}

TEST_F(TilePass, aTapClaimsOnceOrTellsWhyNot)
{
    launch();
    win(1);
    system->showDetailPage({});
    pass(0.3F);
    tapReward(true, 0);
    // A tap during the catch-up is ignored, as the saved position is still on its way.
    EXPECT_THAT(host->given, IsEmpty()) << "the page is still catching up";
    pass(2);
    // The first tap claims the reward of step 2, the second one merely gets the hint that it is
    // taken.
    for (int taps = 0; taps < 2; taps++)
        tapReward(true, 1);
    EXPECT_THAT(host->given, ElementsAre("锤子:1"));
    EXPECT_TRUE(shows("tip_pass_claimed"));
    tapReward(false, 1);
    EXPECT_TRUE(shows("tip_pass_needs_pass"));
    tapReward(true, 2);
    EXPECT_TRUE(shows("tip_pass_more_keys"));
    EXPECT_EQ(host->given.size(), 1U);
    EXPECT_EQ(season().countClaimable(), 1);
    EXPECT_EQ(system->hasRewardUnlock(30), 2);
    press("点击提示");
    EXPECT_TRUE(shows("pass_rule_keys"));
}

TEST_F(TilePass, aPurchaseCountsAtOnceAlsoWhenItsPagesHaveGone)
{
    launch();
    openAndCatchUp();
    press("点击激活");
    press("点击购买");
    press("关闭按钮");
    EXPECT_TRUE(closes("tp_购买界面"));
    press("关闭按钮");
    pass(1);
    // The payment arrives when neither the purchase page nor the detail page exists, so the answer
    // must not depend on them.
    host->pay();
    EXPECT_TRUE(system->isActivated());
    EXPECT_EQ(host->seasonEnd, localStamp("2026-04-01 00:00"));
    openAndCatchUp();
    tapReward(false, 0);
    EXPECT_THAT(host->given, ElementsAre("coin:300"));
}

TEST_F(TilePass, closingDuringTheCatchUpSavesWhatTheWholeOfItWould)
{
    for (const float seconds : { 0.F, 0.5F, 3.F, 17.F, 25.F }) {
        becomeNewPlayer();
        launch();
        win(keysOfAllSteps + 23);
        system->showDetailPage({});
        pass(seconds);
        press("关闭按钮");
        pass(0.5F);
        // The 23 extra keys are two fills of 10 and 3 left over. The safe holds 100 coins for the
        // finished track and 100 for each fill, so 300.
        EXPECT_EQ(saved().getCurrentStep(), 29) << seconds;
        EXPECT_EQ(saved().getProgressInCurrentStepIdx(), 3) << seconds;
        EXPECT_EQ(saved().getCntCoins(), 300) << seconds;
    }
}

TEST_F(TilePass, theSafePaysOneFillingAtATimeToThoseWithThePass)
{
    launch();
    win(keysOfAllSteps + 240);
    // This takes the place of the page's catch-up, so that the keys count without one.
    season().setResUpdated();
    EXPECT_EQ(season().claimCoinsInSteelSafe(), 0);
    season().activatePass();
    openAndCatchUp();
    // 24 fills and the finished track make 2500 coins. A claim pays at most one filling of 2000,
    // which leaves 500 for the second.
    press("领取金币");
    EXPECT_TRUE(shows("500/2000"));
    press("领取金币");
    EXPECT_EQ(season().claimCoinsInSteelSafe(), 0);
    EXPECT_THAT(host->given, ElementsAre("coin:2000", "coin:500"));
}

TEST_F(TilePass, theSafesCoinsAreLeftToThoseWithThePassAlsoBeforeThePageHasShownThem)
{
    for (const bool isPaid : { false, true }) {
        becomeNewPlayer();
        launch();
        if (isPaid)
            season().activatePass();
        win(keysOfAllSteps);
        season().setResUpdated();
        for (int step = 1; step <= season().passConf().track().steps(); step++) {
            EXPECT_TRUE(season().isAnythingLeft());
            season().claim(step, true);
            season().claim(step, false);
        }
        season().claimCoinsInSteelSafe();
        EXPECT_FALSE(season().isAnythingLeft());
        win(20);
        // The new keys bring coins to the safe, and those are within reach of pass holders alone.
        // Without the pass they must not count as left.
        EXPECT_EQ(season().isAnythingLeft(), isPaid);
    }
}

TEST_F(TilePass, theEndOfASeasonPaysAllThatIsUnclaimedAndTheNextBeginsAfresh)
{
    launch();
    win(keysOfAllSteps);
    season().activatePass();
    season().setResUpdated();
    season().claim(1, true);
    setClock("2026-03-31 23:59:58");
    // Without a confirmed date a paid season would not be settled yet.
    isDateConfirmed = true;
    openAndCatchUp();
    EXPECT_TRUE(shows("Finished"));
    pass(2);
    press("关闭按钮");
    press("reward_take");
    pass(6);
    EXPECT_EQ(closings, 1);
    // The one is the reward claimed by hand above. The rest is merged by kind, so coins from the
    // steps and the safe arrive as a single entry.
    EXPECT_EQ(host->given.size(), 1 + 11U) << "three kinds have no room on the page";
    EXPECT_THAT(host->given, Contains("coin:4650").Times(1)) << "those of the safe among them";
    EXPECT_THAT(host->given, Contains("life:630m"));
    EXPECT_FALSE(system->isActive());
    EXPECT_THAT(owed::takeAll(), IsEmpty());

    system->init(true);
    EXPECT_TRUE(system->isActive());
    EXPECT_FALSE(system->isActivated());
    EXPECT_FALSE(saved().isRewardClaimed(1, true));
    EXPECT_EQ(saved().getCntResourcesGot(), 0);
    EXPECT_GT(season().getSecsLeft(), 29 * secondsPerDay);
}

TEST_F(TilePass, aPaidSeasonEndsOnlyWithAConfirmedDateAndAnUnpaidOneAlsoOffline)
{
    const auto goesOnAfterVisit = [&](const char* date) {
        setClock(date);
        launch();
        openAndCatchUp();
        press("关闭按钮");
        pass(1);
        return season().roundIsValid();
    };
    for (const bool isPaid : { false, true }) {
        becomeNewPlayer();
        launch();
        win(10);
        if (isPaid)
            season().activatePass();
        EXPECT_TRUE(goesOnAfterVisit("2025-03-04 12:00"));
        // A clock set far ahead ends the unpaid season. The paid one stays until a confirmed date
        // says the same.
        EXPECT_EQ(goesOnAfterVisit("2027-03-04 12:00"), isPaid);
    }
    // The loop ended with the paid season, which must have come through both wrong dates with its
    // pass and its ten keys.
    EXPECT_TRUE(goesOnAfterVisit("2026-03-05 12:00"));
    isDateConfirmed = true;
    EXPECT_TRUE(goesOnAfterVisit("2026-03-05 12:00"));
    EXPECT_TRUE(system->isActivated());
    EXPECT_EQ(saved().getCntResourcesGot(), 10);
    EXPECT_FALSE(goesOnAfterVisit("2026-04-01 00:00"));
}

TEST_F(TilePass, onAPhoneThatIsNeverOnlineAPaidSeasonEndsSomeDaysLate)
{
    launch();
    season().activatePass();
    // The wait of four days runs from the first time the end is noticed, at noon on the 1st, and
    // not from midnight. So 11:59 on the 5th is still too early, and asking in this order matters.
    for (const auto& [date, isEnd] :
        { std::pair("2026-04-01 12:00", false), { "2026-04-05 11:59", false }, { "2026-04-05 12:00", true } }) {
        setClock(date);
        EXPECT_EQ(season().maySettle(), isEnd) << date;
    }
}

TEST_F(TilePass, aPaidSeasonOutlastsDaysWithADateLongPast)
{
    launch();
    win(10);
    season().activatePass();
    // The first two dates are five days apart, longer than the wait for a phone that is offline.
    // Days that pass on a wrong clock must not use up that wait.
    for (const char* date : { "2000-01-01 12:00", "2000-01-06 12:00", "2026-03-20 12:00", "2026-03-25 12:00" }) {
        setClock(date);
        launch();
        EXPECT_TRUE(season().roundIsValid() && !season().isOver() && system->isActivated()) << date;
    }
}

TEST_F(TilePass, nothingIsSoldAfterTheEndAndALatePaymentIsForTheNextSeason)
{
    for (const bool hasLeft : { false, true }) {
        becomeNewPlayer();
        setClock("2026-03-31 23:58");
        launch();
        win(4);
        openAndCatchUp();
        press("点击激活");
        press("点击购买");
        // Taking the callback out empties host->pay, so a second request to buy would be noticed
        // below.
        const Done lateAnswer = std::exchange(host->pay, nullptr);
        setClock("2026-04-01 00:00:05");
        press("点击购买");
        EXPECT_FALSE(host->pay);
        EXPECT_TRUE(closes("tp_购买界面"));
        if (hasLeft)
            press("点击激活");
        pass(1);
        EXPECT_FALSE(screen_reader::shows("tp_购买界面"));

        lateAnswer();
        EXPECT_TRUE(system->isActivated());
        // The payment was begun in March but answered in April, so it buys the pass of the season
        // that ends with April.
        EXPECT_EQ(host->seasonEnd, localStamp("2026-05-01 00:00"));
        press("reward_take");
        pass(4);
        EXPECT_THAT(host->given, Contains("coin:20")) << "of the old season";
        system->init(true);
        openAndCatchUp();
        tapReward(false, 0);
        EXPECT_THAT(host->given, Contains("coin:300"));
    }
}

TEST_F(TilePass, aDamagedFileSwitchesItOffAndADamagedSaveIsMended)
{
    for (const char* text :
        { "", "{\"global\": {\"name\": \"TileP", R"({"global": {"name": "TilePass"}, "steps": {"total": "9"}})" }) {
        const std::string file = writeFile("pass.json", text);
        const LogLines log;
        EXPECT_FALSE(TilePassSystem::create(file.c_str()));
        EXPECT_EQ(log.size(), 1U) << text;
    }
    launch();
    win(3);
    // An impossible step and a count of shown keys far above the three that were won: the catch-up
    // has to work out the position from the keys again.
    saved().updateProgress(-7, 99);
    Stored<int>("TilePass.resource.updated").set(5000);
    openAndCatchUp();
    EXPECT_EQ(saved().getCurrentStep(), 4);
}

}
