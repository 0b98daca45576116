/*
 * Tests what stands between the player and a level: the refill of lives, the win streak lesson,
 * the offer to continue a saved board, and the start window with its boosters. The real phases run
 * on fake scenes, so a test reports a button with tell and then reads variables, payments and the
 * host's log. The map embedded keeps the latest scene of each name and has to be asked again after
 * a window reopens. PrelevelBoosters opens the start window from a level that already runs, so
 * onGameStart has been heard once before the window starts anything.
 */
#include "platform/base/clock.h"
#include "src/engine_ext/text/kiv_label.h"
#include "tests/marbo_game/phases/phases_fixture.h"

using testing::ElementsAre;

namespace z5 {
namespace {

constexpr char question[] = "JRQ_游戏开始前模块_弹窗_返回游戏提示.quendo";

using Prestart = PhasesFixture;

TEST_F(Prestart, livesCostExactlyTheirPrice)
{
    launchAt(7);
    host.setLives(0);
    // One coin less than the price of 900, so the press must open the shop and take nothing.
    host.coins = 899;
    system->tryEnterGame();
    FakeScene& window = fake(files::noLives);
    window.tell("生命购买按钮点击");
    EXPECT_EQ(timesHostHeard("showPurchaseLayer"), 1);

    host.coins = 900;
    system->updateCoinUI();
    EXPECT_EQ(embedded["新收集栏_金币栏"]->variable("P-持有金币数"), "900");
    window.tell("生命购买按钮点击");
    // A second press on the same button must neither pay again nor start a second game.
    window.tell("生命购买按钮点击");
    advance(1);
    EXPECT_THAT(host.payments, ElementsAre("-900 at 10"));
    EXPECT_EQ(host.lives.lifeCount, 5);
    EXPECT_EQ(timesHostHeard("onGameStart"), 1);
}

TEST_F(Prestart, withoutALifeOnlyADonationLetsThePlayerInForFree)
{
    launchAt(7);
    host.setLives(0);
    system->tryEnterGame();
    // Closing the window without a refill must not let the player in.
    fake(files::noLives).tell("生命补充弹窗退出");
    advance(1);
    EXPECT_EQ(timesHostHeard("onGameStart"), 0);

    host.lives.donatedLives = 2;
    system->tryEnterGame();
    fake(files::noLives).tell("有剩余免费次数按钮");
    advance(1);
    // Both donated lives have been moved over, 0 + 2 = 2, and the start itself has not taken one.
    EXPECT_EQ(host.lives.lifeCount, 2);
    EXPECT_EQ(host.lives.donatedLives, 0);
    EXPECT_EQ(timesHostHeard("onGameStart"), 1);
}

TEST_F(Prestart, livesThatHaveComeBackMeanwhileCostNothing)
{
    launchAt(7);
    host.coins = 900;
    host.lives.donatedLives = 7;
    for (const char* button : { "生命购买按钮点击", "有剩余免费次数按钮" }) {
        host.setLives(0);
        system->tryEnterGame();
        // The lives return while the window is still open. Its buttons must look at the current
        // number and let the player in without charging coins or donated lives.
        host.setLives(5);
        fake(files::noLives).tell(button);
        advance(1);
    }
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);
    EXPECT_THAT(host.payments, ElementsAre());
    EXPECT_EQ(host.lives.donatedLives, 7);

    host.setLives(0);
    system->tryEnterGame();
    fake(files::noLives).tell("有剩余免费次数按钮");
    // Five lives are missing and seven are donated, so 7 - 5 = 2 stay.
    EXPECT_EQ(host.lives.donatedLives, 2) << "only missing lives are taken";
}

TEST_F(Prestart, theWinStreakIsTaughtOnceFromItsOpeningLevelOn)
{
    constexpr char lesson[] = "JRQ_游戏开始前模块_教学界面_连胜模块教学.quendo";
    launchAt(5);
    system->tryEnterGame();
    advance(1);
    EXPECT_FALSE(isOpen(lesson));

    system->setLevelID(6);
    system->tryEnterGame();
    fake(lesson).tell("连胜模块教学退出完毕");
    // The second way to a start window, from inside a level, must not repeat the lesson either.
    notify().onAfterSucceedButBeforeStartTasksInner();
    EXPECT_FALSE(isOpen(lesson)) << "the window inside a level knows of it too";
    // New phases stand for a relaunch, so only what was stored can keep the lesson from coming
    // back.
    launch(createPhases());
    system->tryEnterGame();
    EXPECT_FALSE(isOpen(lesson));
}

TEST_F(Prestart, aSavedBoardIsOfferedAndTheFirstChoiceHolds)
{
    launchAt(7);
    // Nothing has been played yet, so there is no board to offer.
    system->showContinueWindow();
    EXPECT_FALSE(isOpen(question));

    system->enterGameDirectly();
    advance(2);
    playSolution(0, 2);
    const std::string left = bottles();
    launch(createPhases());
    system->showContinueWindow();
    fake(question).tell("点击继续游戏按钮");
    // Comes too late: the first answer has been given, and the board must survive this one.
    fake(question).tell("点击重玩游戏按钮");
    fake(question).tell("动画_弹窗退出播放完毕了");
    advance(2);
    EXPECT_EQ(bottles(), left);
    EXPECT_FALSE(isOpen(question));
}

TEST_F(Prestart, aBoardThatWasLeftForTheHomePageIsTakenUpByTheStartButtonAlone)
{
    playAt(7);
    advance(2);
    playSolution(0, 2);
    const std::string left = bottles();
    // Going home is remembered beyond the relaunch, and that is why no question is asked below.
    notify().onBackHome();
    advance(0.1F);
    launch(createPhases());
    system->showContinueWindow();
    EXPECT_FALSE(isOpen(question));

    system->enterGameDirectly();
    advance(2);
    EXPECT_EQ(bottles(), left);
    // This relaunch comes without going home first, so the board counts as interrupted and the
    // question must appear.
    launch(createPhases());
    system->showContinueWindow();
    EXPECT_TRUE(isOpen(question)) << "this time the game was killed";
}

class PrelevelBoosters : public PhasesFixture {
protected:
    void openAt(int level)
    {
        playAt(level);
        // Opens the start window on top of the running level; tests call it again to get a fresh
        // window.
        notify().onBeforeStartTasksInner(true, true);
    }
    int hammers() const { return system->getPropCount(z5GameAssetType::preHammer); }
    std::vector<z5GameAssetType> chosen() const { return protocol().getPrelevelItemSelectVector(); }
};

TEST_F(PrelevelBoosters, areSwitchedInTheirOwnSlots)
{
    openAt(7);
    EXPECT_EQ(embedded["关卡进入_按钮组"]->variable("P-按钮数"), "1");
    EXPECT_EQ(embedded["道具栏3"]->variable("P-道具是否解锁"), "否");
    // The second slot is switched on first, yet the choice is listed in the order of the slots.
    embedded["道具栏2"]->tell("游戏前道具启用");
    embedded["道具栏1"]->tell("游戏前道具启用");
    EXPECT_THAT(chosen(), ElementsAre(z5GameAssetType::preHammer, z5GameAssetType::preAddTime));
    embedded["道具栏1"]->tell("游戏前道具取消启用");
    EXPECT_THAT(chosen(), ElementsAre(z5GameAssetType::preAddTime));

    embedded["道具栏3"]->tell("游戏前道具未解锁点击");
    // Slot 3 opens at level 8 and the player is at 7, so the tap only brings the notice with that
    // number.
    EXPECT_THAT(fake("JRQ_游戏开始前模块_全屏反馈文本.quendo").log, ElementsAre("set P-道具解锁关卡数 8", "run 未解锁提示"));

    embedded["关卡进入_按钮组"]->tell("游戏开始按钮点击");
    embedded["关卡进入_按钮组"]->tell("游戏开始按钮点击");
    advance(0.1f);
    // One start from playAt and one from the button; the second press must not add a third.
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);
    EXPECT_FALSE(isOpen(files::startWindow));
}

TEST_F(PrelevelBoosters, oneThatWorksInTheLevelIsFreeAndStaysOn)
{
    openAt(7);
    const int before = hammers();
    embedded["道具栏1"]->tell("游戏前道具启用");
    for (int starts = 0; starts < 3; ++starts) {
        embedded["关卡进入_按钮组"]->tell("游戏开始按钮点击");
        advance(0.1F);
        // The hammer is paid for at the first start alone. The later rounds reuse it, however
        // often the level is started again.
        EXPECT_EQ(hammers(), before - 1);
        notify().onBeforeStartTasksInner(true, true);
        // A booster that is already in force cannot be switched off, so the slot must stay free
        // and enabled.
        embedded["道具栏1"]->tell("游戏前道具取消启用");
        EXPECT_EQ(embedded["道具栏1"]->variable("P-道具状态"), "免费");
        EXPECT_EQ(embedded["道具栏1"]->variable("P-道具是否启用"), "是");
    }
}

TEST_F(PrelevelBoosters, areBoughtAtTheirPriceAndSwitchedOn)
{
    openAt(8);
    const int before = hammers();
    host.coins = 799;
    embedded["道具栏1"]->tell("游戏前道具购买点击");
    embedded["按钮组"]->tell("锤子_购买按钮点击");
    EXPECT_EQ(timesHostHeard("showPurchaseLayer"), 1);

    // Enough for two at 800 each, so a second purchase could be paid and would show up in the
    // payments.
    host.coins = 1600;
    embedded["按钮组"]->tell("锤子_购买按钮点击");
    embedded["按钮组"]->tell("锤子_购买按钮点击");
    EXPECT_THAT(host.payments, ElementsAre("-800 at 2"));
    EXPECT_EQ(hammers(), before + 1);
    EXPECT_THAT(chosen(), ElementsAre(z5GameAssetType::preHammer));
    EXPECT_FALSE(isOpen(files::purchase));
}

TEST_F(PrelevelBoosters, anUnlimitedOneIsOnUntilItsTimeIsOver)
{
    playAt(8);
    system->addPropSecond(z5GameAssetType::timedAddTime, 3, z5GameEventPlacement::unreported, false);
    notify().onBeforeStartTasksInner(true, true);
    // The label is bound after the window has opened, so its text must come from the running
    // countdown.
    auto* label = KivLabel::create();
    bind(*embedded["道具栏2"], "限时无限倒计时文本", label);
    EXPECT_EQ(embedded["道具栏2"]->variable("P-道具状态"), "限时无限");
    EXPECT_THAT(chosen(), ElementsAre(z5GameAssetType::preAddTime));
    advance(1.1f);
    // After 1.1 of the 3 seconds, 1.9 are left, which is shown rounded up as 0:02.
    EXPECT_EQ(label->getString(), "0:02");

    advance(4);
    EXPECT_EQ(embedded["道具栏2"]->variable("P-道具是否启用"), "否");
    EXPECT_THAT(chosen(), ElementsAre());
}

TEST_F(PrelevelBoosters, anUnlimitedOneWhoseTimeEndsInTheBackgroundCostsNoneOfThePlayersOwn)
{
    playAt(8);
    system->addPropSecond(z5GameAssetType::timedAddTime, 600, z5GameEventPlacement::unreported, false);
    notify().onBeforeStartTasksInner(true, true);
    bind(*embedded["道具栏2"], "限时无限倒计时文本", KivLabel::create());
    // Only the wall clock jumps, by 700 seconds against a limit of 600. The next tick must notice
    // it and drop the choice, or the start would use up a booster from the player's stock.
    os::clock::shiftWall(700);
    advance(1.1f);
    EXPECT_THAT(chosen(), ElementsAre());
}

TEST_F(PrelevelBoosters, aVideoStartsTheLevel)
{
    openAt(8);
    embedded["关卡进入_按钮组"]->tell("广告开始按钮点击");
    EXPECT_EQ(timesHostHeard("onGameStart"), 1);
    host.videos.at(0).reward();
    // The first start came from playAt; only the reward brings the second, not the press on the
    // button.
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);
}

TEST_F(PrelevelBoosters, lateVideosLeaveTheNextWindowAlone)
{
    openAt(8);
    const int before = hammers();
    embedded["关卡进入_按钮组"]->tell("广告开始按钮点击");
    embedded["道具栏1"]->tell("游戏前道具购买点击");
    embedded["按钮组"]->tell("锤子_广告按钮点击");
    embedded["关卡进入_按钮组"]->tell("游戏开始按钮点击");
    // videos.at(1) is the one for the hammer. Its window has been left by now, but the reward must
    // still reach the stock.
    host.videos.at(1).reward();
    EXPECT_EQ(hammers(), before + 1) << "it was earned";

    notify().onBeforeStartTasksInner(true, true); // The first window has not gone yet.
    // This video was asked for by the first window, so its reward must not start a level from the
    // second one.
    host.videos.at(0).reward();
    advance(0.1f);
    EXPECT_TRUE(isOpen(files::startWindow));
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);

    fake(files::startWindow).tell("游戏前弹窗退出完成");
    advance(1);
    // Leaving the window without starting ends the level behind it, which the host hears as a
    // quit.
    EXPECT_EQ(timesHostHeard("onGameQuit"), 1);
}

}
}
