/*
 * Checks what is shown around a level: the start button, level label, timer and ad offer, and the
 * counts and reports that follow starts, wins and quits. The tests drive the protocol and the
 * notifications directly, then read the variables and animations of fake scenes or the host's log.
 * The log only grows, so its counts include the start made by playAt.
 */
#include "src/engine_ext/text/kiv_label.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "tests/marbo_game/phases/phases_fixture.h"

namespace z5 {
namespace {

constexpr char timerFile[] = "JRQ_游戏状态模块_时间栏.quendo";
constexpr char noAdsFile[] = "JRQ_游戏状态模块_活动入口_免广告活动.quendo";

using Status = PhasesFixture;

TEST_F(Status, theStartButtonFollowsTheLevelAndStartsIt)
{
    launchAt(7);
    system->showButton();
    FakeScene& button = fake(files::startButton);
    EXPECT_EQ(button.variable("P-关卡数"), "7");
    EXPECT_EQ(button.variable("P-是否有连胜"), "否");

    // Two quick taps must make one start.
    button.tell("关卡进入按钮点击");
    button.tell("关卡进入按钮点击");
    advance(1);
    EXPECT_EQ(timesHostHeard("onGameStart"), 1);

    protocol().succeedGame();
    EXPECT_EQ(button.variable("P-关卡数"), "8");
    system->showButton();
    EXPECT_EQ(button.variable("P-是否有连胜"), "是");
}

TEST_F(Status, onlyALevelThatWasNeverLostCountsAsWonAtTheFirstTry)
{
    playAt(8);
    protocol().breakGame();
    protocol().restartGame(true);
    protocol().succeedGame();
    EXPECT_EQ(system->getFirstPlaySucceedCount(), 0);
    // Level 8 was broken off once and does not count; level 9 is won at the first try. 1 of 9 is
    // 11.1 percent, stored as 11.
    protocol().restartGame(true);
    protocol().succeedGame();
    EXPECT_EQ(system->getFirstPlaySucceedCount(), 1);
    EXPECT_EQ(host.customInts[18], 11) << "one of nine, in percent";
}

TEST_F(Status, aTutorialThatIsLeftHalfwayStartsAgain)
{
    playAt(2, plainGroup);
    // Levels 1 to 4 form one tutorial: quitting at 2 goes back to 1, while quitting at 5 stays at
    // 5.
    EXPECT_EQ(fake("JRQ_游戏状态模块_等级标签栏.quendo").variable("P-关卡数"), "1-4");
    protocol().quitGame();
    EXPECT_EQ(system->getLevelID(), 1);

    system->setLevelID(5);
    protocol().startGame();
    EXPECT_EQ(fake("JRQ_游戏状态模块_等级标签栏.quendo").variable("P-关卡数"), "5");
    protocol().quitGame();
    EXPECT_EQ(system->getLevelID(), 5);
}

TEST_F(Status, onlyTheFirstStartAfterGoingHomeTakesUpABoard)
{
    playAt(3);
    notify().onBackHome();
    advance(1);
    // This start takes up the board left by going home, so it reports a resume; the one levelStart
    // comes from playAt.
    protocol().startGame();
    EXPECT_EQ(timesHostHeard("resumeDailyReport"), 1);
    EXPECT_EQ(timesHostHeard("levelStart"), 1);

    system->setLevelID(4);
    protocol().startGame();
    EXPECT_EQ(timesHostHeard("resumeDailyReport"), 1);
    EXPECT_EQ(timesHostHeard("levelStart"), 2);
}

TEST_F(Status, theOfferToRemoveAdsStandsOnceAndGivesWayToGoldSheets)
{
    playAt(8);
    protocol().restartGame(true);
    // A sole child shows that the restart did not stack a second offer on the first.
    EXPECT_EQ(fake(noAdsFile).getRootNode()->getParent()->getChildren().size(), 1u);
    fake(noAdsFile).tell("免广告按钮点击");
    EXPECT_EQ(timesHostHeard("showRemoveADWindow"), 1);

    // The host hands this out when a level starts, so it must be set before the restart.
    host.startInfo.collectTypes = { z5GameCollectType::cardPack, z5GameCollectType::lastGoldSheet };
    protocol().restartGame(true);
    EXPECT_FALSE(isOpen(noAdsFile));
}

TEST_F(Status, theTimerTipsOnceAndWarnsWheneverTimeRunsOut)
{
    playAt(8);
    // Seconds, then the tips and warnings played so far. The tip comes at 60 and never again. The
    // warning comes at 15, not again at 14, but once more at 15 after the time has risen to 20.
    const std::tuple<int, long, long> course[] { { 61, 0, 0 }, { 60, 1, 0 }, { 16, 1, 0 }, { 15, 1, 1 }, { 14, 1, 1 },
        { 20, 1, 1 }, { 15, 1, 2 } };
    for (const auto& [seconds, tips, warnings] : course) {
        notify().onTimeChange(seconds);
        EXPECT_EQ(timesRun(fake(timerFile), "时间不足提示反馈"), tips) << seconds;
        EXPECT_EQ(timesRun(fake("JRQ_游戏状态模块_全屏反馈_时间不足.quendo"), "时间不足全屏反馈进入"), warnings) << seconds;
    }
    protocol().quitGame();
    EXPECT_EQ(system->getLeakNodeLog().find("游戏状态模块"), std::string::npos);
}

TEST_F(Status, aFrozenTimerKeepsItsText)
{
    playAt(8);
    notify().onTimeChange(100);
    auto* label = KivLabel::create();
    bind(fake(timerFile), "普通倒计时", label);
    notify().onTimeChange(65);
    protocol().playStopTimeFreezeAnim(0.25f);
    advance(0.25f);
    // The freeze has not let go yet, so 64 is dropped and 1:05 stays. After another 0.15 seconds
    // the timer follows again.
    notify().onTimeChange(64);
    EXPECT_EQ(label->getString(), "1:05");
    advance(0.15f);
    notify().onTimeChange(600);
    EXPECT_EQ(label->getString(), "10:00");
    EXPECT_EQ(minutesAndSeconds(-1), "0:00");
}

}
}
