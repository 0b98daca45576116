// The phases with their real scenes, played by taps.
#include "app/screen_reader.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_game/phases/fail/fail_adapter.h"
#include "src/marbo_game/phases/prefail/prefail_adapter.h"
#include "src/marbo_game/phases/prequit/prequit_adapter.h"
#include "tests/marbo_game/phases/run_alone.h"
#include "tests/marbo_game/support/played_level.h"

using kivutils::ScriptScene;
using testing::ElementsAre;

namespace z5 {
namespace {

class PhaseScreens : public PlayedLevel {
protected:
    static constexpr int videoGroup = 58, leanGroup = 29;

    // The tests use three values of reviveOptions: 3 offers the free button as well as the coins,
    // 1 only the coins, and 0 no revive at all.
    void getStuck(int reviveOptions)
    {
        z5GameOverParams over = protocol().makeOverParams(z5GameOverType::noMove);
        over.reviveOptions = reviveOptions;
        notify().onBeforeFailTasks(over);
    }
    // Closes a window known by a text on it. A failed ASSERT leaves only this helper, not the test
    // that called it, so later steps still run and may fail as a consequence.
    void close(const std::string& window)
    {
        ASSERT_TRUE(shows(window));
        press("关闭按钮");
        ASSERT_TRUE(closes(window));
    }
};

TEST_F(PhaseScreens, theStartButtonLeadsThroughLivesAndTheLessonIntoALevel)
{
    // Level 7 lies past this opening level, so the lesson about the streak comes before the start
    // and the streak's label after the win.
    settings.winStreakOpenLevel = 6;
    launch(createPhases());
    system->setLevelID(7);
    system->showButton();
    // Without lives the button opens the window for lives instead of the level. 29:59 is the fixed
    // text of the host for the time to the next life.
    host.setLives(0);
    press("Level 7");
    EXPECT_TRUE(shows("29:59"));
    close("no_lives_title");

    // The coins are given only now, for the purchase of lives on the second try.
    host.coins = 900;
    press("Level 7");
    press("生命购买按钮点击");
    press("got_it");
    EXPECT_TRUE(closes("streak_title"));
    pass(2);
    EXPECT_EQ(timesHeard("onGameStart"), 1);

    protocol().succeedGame();
    system->showButton();
    system->playCollectAni();
    EXPECT_TRUE(shows("JRQ_游戏状态模块_按钮_主游戏入口~连胜标签"));
}

TEST_F(PhaseScreens, boostersAreChosenBoughtAndEarnedBeforeAnotherTry)
{
    enter(7);
    // With two hammers taken away, a tap on their slot opens the offer instead of choosing one.
    // The timed booster gets 125 seconds, or 2:05, so 2:04 appears once a second has run off.
    system->addPropCount(z5GameAssetType::preHammer, -2, z5GameEventPlacement::unreported, false);
    system->addPropSecond(z5GameAssetType::timedAddTime, 125, z5GameEventPlacement::unreported, false);
    notify().onBackHome();
    EXPECT_TRUE(shows("2:04"));
    // The three slots lie 250 apart around x = 540: the hammer on the left, the running timed
    // booster in the middle, and on the right one that is still locked at level 7.
    tap({ 540, 1040 });
    EXPECT_TRUE(shows("pre_active"));
    tap({ 540 + 250, 1040 });
    EXPECT_TRUE(shows("Unlocks at level 8"));

    const vestra::Vec2 hammerSlot { 540 - 250, 1040 };
    tap(hammerSlot);
    close("pre_text");
    tap(hammerSlot);
    press("广告");
    // The hammer earned by the video is chosen at once. The timed booster counts as chosen without
    // a tap, and stays so when the next tap takes the hammer back.
    host.videos.at(0).reward();
    EXPECT_THAT(protocol().getPrelevelItemSelectVector(), ElementsAre(z5GameAssetType::preHammer, z5GameAssetType::preAddTime));
    pass(0.5f);
    tap(hammerSlot);
    pass(0.1f);
    EXPECT_THAT(protocol().getPrelevelItemSelectVector(), ElementsAre(z5GameAssetType::preAddTime));

    press("游戏开始按钮点击");
    EXPECT_TRUE(closes("start_boosters"));
    EXPECT_EQ(timesHeard("onGameStart"), 2);
}

TEST_F(PhaseScreens, withoutAStarBarNoDoubleStarsAreSold)
{
    enter(9, leanGroup);
    notify().onBackHome();
    // The text that must be there is checked first: that another is missing proves something only
    // once the window is up.
    EXPECT_TRUE(shows("pre_time"));
    EXPECT_FALSE(screen_reader::shows("pre_stars"));
}

TEST_F(PhaseScreens, whereNoLivesArePlayedWithNoneShowAboveABoosterForSale)
{
    enter(9, leanGroup);
    system->addPropCount(z5GameAssetType::preAddTime, -2, z5GameEventPlacement::unreported, false);
    notify().onBackHome();
    press("点击 in 游戏开始前模块_道具栏");
    EXPECT_TRUE(shows("pre_text"));
    EXPECT_FALSE(screen_reader::shows("lives_full"));
}

TEST_F(PhaseScreens, theSliderPaysWhatThePageShows)
{
    enter(7);
    protocol().succeedGame();
    // Level 7 is the second of the five levels, 6 to 10, that lead to the next chest.
    ASSERT_TRUE(shows("2/5"));
    pass(6); // The pointer keeps swinging for as long as the player hesitates.
    // The middle zone pays five times the plain 20 coins. The tap has to follow directly, since
    // any time passed here would let the pointer swing on into another zone.
    ASSERT_TRUE(shows("+100"));
    tap({ 540, 350 });
    pass(1);
    EXPECT_TRUE(shows("+100")) << "the pointer stands still";
    EXPECT_TRUE(closes("level_won"));
    EXPECT_EQ(host.lastOver.rewardCoins, 100);
    EXPECT_TRUE(shows("Level 8"));
}

TEST_F(PhaseScreens, aChestAndAVideoOnThePageWithTwoButtons)
{
    enter(25, videoGroup);
    // The plain reward depends on how hard the level is, so it is read before the win. Wherever
    // the pointer stands the slider pays at least double, hence the lower bound of 2 * coins
    // below.
    const int coins = protocol().getHardLevel() == z5GameHardType::hard ? 60 : 20;
    protocol().succeedGame();
    host.hasVideo = false;
    press("广告完成按钮点击");
    EXPECT_EQ(timesHeard("showRewardCollectAni"), 1);
    EXPECT_TRUE(shows("video_not_ready"));

    host.hasVideo = true;
    press("广告完成按钮点击");
    host.videos.at(0).reward();
    EXPECT_TRUE(closes("level_won"));
    EXPECT_GE(host.lastOver.rewardCoins, 2 * coins);
    pass(2);
    EXPECT_EQ(timesHeard("onGameQuit"), 1);
    EXPECT_EQ(system->getLeakNodeLog().find("成功模块"), std::string::npos);
}

TEST_F(PhaseScreens, anEarlyWinHasNoSlider)
{
    enter(7, videoGroup);
    protocol().succeedGame();
    // Below level 21 the page of this group has no slider: the video simply doubles 20 to 40, and
    // the other button pays the plain 20.
    EXPECT_TRUE(shows("Collect 40"));
    press("Collect 20");
    EXPECT_TRUE(closes("level_won"));
    EXPECT_EQ(host.lastOver.rewardCoins, 20);
}

TEST_F(PhaseScreens, aDeadEndIsLeftForFreeForCoinsOrAtTheLastChance)
{
    enter(7);
    // Exactly two paid revives: the first dead end is left for free, the second for 900, and the
    // third for 900 at the last chance, which leaves 0.
    host.coins = 1800;
    getStuck(3);
    press("stuck_open_free");
    getStuck(3);
    press("金币购买按钮点击");
    getStuck(1);
    close("level_lost");
    press("继续按钮点击");
    EXPECT_TRUE(closes("stuck_last_chance"));
    EXPECT_EQ(host.coins, 0);
    EXPECT_FALSE(system->isRunGameReliveTasks());
    EXPECT_EQ(timesHeard("onGameFail"), 0);
}

TEST_F(PhaseScreens, onAFullBoardADeadEndOffersNoBottle)
{
    enter(7);
    getStuck(0);
    EXPECT_TRUE(shows("stuck_full"));
    EXPECT_FALSE(screen_reader::shows("stuck_text") || screen_reader::shows("stuck_play_on"));
    press("got_it");
    EXPECT_TRUE(shows("start_again_text"));
}

TEST_F(PhaseScreens, theVideoAtADeadEndHasItsSignAndLeavesNoHoleWhenThereIsNone)
{
    enter(7);
    // Measures the gap from the text down to the first button, after a second for the window to
    // settle. The texts are kept in a variable because the iterator found points into them.
    const auto roomUnderTheText = [this](int reviveOptions, const char* firstButton) {
        getStuck(reviveOptions);
        pass(1);
        const auto texts = screen_reader::texts();
        const auto text = std::ranges::find(texts, "stuck_text", &screen_reader::Text::key);
        return kivutils::worldPosition(text->node).y - screen_reader::findButton(firstButton).value().y;
    };
    const float withVideo = roomUnderTheText(3, "stuck_open_free");
    // Gathered with |= so that a node visited later cannot undo a find. It must happen while the
    // window is open, before the free button closes it.
    bool hasFilmSign = false;
    screen_reader::forEachVisibleNode(
        scene, [&](const vestra::Node* node) { hasFilmSign |= node->getName() == "免费按钮_图标"; });
    EXPECT_TRUE(hasFilmSign);
    press("stuck_open_free");
    // With the free button gone the coin button is the first one and must move up into its place,
    // to within one unit.
    EXPECT_NEAR(roomUnderTheText(1, "金币购买按钮点击"), withVideo, 1);
}

TEST_F(PhaseScreens, theBoardShowsWhileTheEyesAreHeld)
{
    enter(7, plainGroup);
    getStuck(1);
    pass(1);
    // The place is read while the window shows, since the finger is lifted at the same point after
    // the window has gone. Began and Ended are sent apart because the hold between them is what is
    // tested.
    const vestra::Vec2 eyes = screen_reader::findButton("显隐按钮").value();
    touch(Phase::Began, eyes);
    EXPECT_TRUE(closes("level_lost"));
    touch(Phase::Ended, eyes);
    EXPECT_TRUE(shows("level_lost"));
}

TEST_F(PhaseScreens, theShopsOffersAtADeadEndLeaveRoomForAnAdBelow)
{
    constexpr float heightOfAd = 150;
    enter(7);
    getStuck(3);
    pass(1);
    // The fake host only remembers the node where offers were asked for, so the test puts the
    // shop's banner there itself and compares its lower and upper edges with the ad and the
    // button.
    const ScriptScene offers = openCentred(host.offers.get(), "shop_banner.quendo");
    const float halfHeight = offers.node()->getContentSize().height / 2;
    const float middle = kivutils::worldPosition(host.offers.get()).y;
    EXPECT_GT(middle - halfHeight, heightOfAd);
    EXPECT_LT(middle + halfHeight, screen_reader::findButton("金币购买按钮点击").value().y - 70) << "they cover the window";
}

TEST_F(PhaseScreens, refusingEverythingLosesTheLevel)
{
    enter(7, leanGroup);
    getStuck(3);
    close("level_lost");
    close("stuck_last_chance");
    EXPECT_TRUE(shows("start_again_lean"));
    press("lost_home");
    pass(2);
    EXPECT_EQ(timesHeard("onGameFail"), 1);
    EXPECT_EQ(timesHeard("onGameQuit"), 1);
}

TEST_F(PhaseScreens, quittingWarnsOfTheLifeAndOfTheStreak)
{
    settings.winStreakOpenLevel = 6;
    enter(7);
    // The win gives the streak that the second warning speaks of. Playing on at that warning keeps
    // the level, so no break is reported.
    protocol().succeedGame();
    press("reward_take");
    ASSERT_TRUE(closes("level_won"));
    notify().onBeforeQuitTasks();
    EXPECT_TRUE(shows("loss_quit"));
    press("quit_leave");
    EXPECT_TRUE(shows("loss_streak"));
    press("stuck_play_on");
    EXPECT_TRUE(closes("quit_title"));
    EXPECT_EQ(timesHeard("onGameBreak"), 0);
}

class LeavingForFree : public PhaseScreens, public testing::WithParamInterface<bool> { };

TEST_P(LeavingForFree, noLifeIsSpokenOf)
{
    enter(7);
    // isUnlimited must be set before setLives, which works out from it whether lives are missing
    // and whether the player can play.
    host.lives.isUnlimited = GetParam();
    host.setLives(GetParam() ? 5 : 1); // The last life always stays.
    notify().onBeforeQuitTasks();
    EXPECT_TRUE(shows("start_again_lean"));
    EXPECT_FALSE(shows("loss_quit") || shows("-1"));
    press("quit_leave");
    // The same text stands on the quit panel and on the start window, so the panel has to be gone
    // before the text is looked for again.
    EXPECT_TRUE(closes("quit_title"));
    EXPECT_TRUE(shows("start_again_lean"));
    press("retry");
    pass(2);

    getStuck(3);
    close("level_lost");
    EXPECT_TRUE(shows("stuck_last_chance") && shows("loss_board"));
    EXPECT_FALSE(shows("loss_life") || shows("-1"));
}

INSTANTIATE_TEST_SUITE_P(WithUnlimitedLivesOrTheLastOne, LeavingForFree, testing::Bool());

TEST_F(PhaseScreens, theTimerTakesTheTimeOfTheHourglass)
{
    enter(7);
    notify().onTimeChange(12);
    EXPECT_TRUE(shows("0:12"));
    // The callback brings the new time, 12 + 30 = 42, so the timer changes when the flight reports
    // its end.
    protocol().flyAddTimeAni(30, [this] { notify().onTimeChange(42); });
    EXPECT_TRUE(shows("+30"));
    EXPECT_TRUE(shows("0:42"));
    protocol().playStopTimeFreezeAnim(0.5f);
    pass(1);
}

// --- Windows that no chain opens --------------------------------------------------------------------------------------

TEST_F(PhaseScreens, theReliveWindowShowsOneLossAfterAnother)
{
    // Gives each kind of loss something to show: a card pack, a doubled reward and a streak of 3.
    struct MuchToLose : z5GamePrefailAdapter {
        int getCardPackCount() override { return 1; }
        int getRewardMultiple() override { return 2; }
        int getWinStreakCount() const override { return 3; }
    };
    settings.winStreakOpenLevel = 6;
    LevelPhases phases = createPhases();
    // The reference stays good after phases is moved into launch, because the move hands over the
    // pointer and leaves the object where it is.
    auto& offers = static_cast<MuchToLose&>(*(phases.prefail = std::make_unique<MuchToLose>()));
    launch(std::move(phases));
    enter(7);
    offers.setPrefailParams(z5GameOverType::noMove, 3);

    runAlone(offers.createCardTask());
    close("loss_cards");
    runAlone(offers.createWinStreakTask());
    close("loss_streak");
    const auto last = runAlone(offers.createActivityTask());
    EXPECT_TRUE(shows("loss_activity"));
    press("lives_video");
    host.videos.at(0).reward();
    EXPECT_EQ(last->result, "挽留成功");

    // The pack count is still 1 here, so it is the round, not a lack of packs, that lets the card
    // task end without a window.
    runAlone(offers.createQuitTask());
    EXPECT_EQ(runAlone(offers.createCardTask())->result, "无卡包,不用挽留") << "cards are shown only in the first two rounds";
}

TEST_F(PhaseScreens, theActivityPanelAndTheFailScreenCanBeLeft)
{
    enter(7);
    static_cast<z5GamePrequitAdapter&>(*control().getSubSystems().prequit).createActivityWindow();
    close("loss_activity");
    static_cast<z5GameFailAdapter&>(*control().getSubSystems().fail).createWindow();
    press("游戏失败重玩");
    press("游戏开始按钮点击");
    EXPECT_EQ(timesHeard("onGameStart"), 2);
}

}
}
