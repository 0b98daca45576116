/*
 * Plays the offers that stand between a dead end, or a wish to leave, and the loss of the level.
 * Prefail starts its chain through onBeforeFailTasks and Prequit through onBeforeQuitTasks; the
 * tests then tell fake scenes the messages that stand for taps and finished animations. At the
 * last chance a tap only chooses and the exit message carries the choice out, so the order of
 * messages matters. Results are read from the host's log, its coins and the finished tasks.
 */
#include "src/marbo_game/phases/prefail/prefail_adapter.h"
#include "tests/marbo_game/phases/phases_fixture.h"
#include "tests/marbo_game/phases/run_alone.h"

using testing::ElementsAre;

namespace z5 {
namespace {

class Prefail : public PhasesFixture {
protected:
    void getStuck(int reviveOptions = 3, z5GameOverType type = z5GameOverType::noMove)
    {
        z5GameOverParams over = protocol().makeOverParams(type);
        over.reviveOptions = reviveOptions;
        notify().onBeforeFailTasks(over);
    }

    z5GamePrefailAdapter& adapter() const { return static_cast<z5GamePrefailAdapter&>(*control().getSubSystems().prefail); }
};

TEST_F(Prefail, aReviveCostsExactlyItsPriceAndOnce)
{
    playAt(8);
    // One coin short of the price of 900: the tap leads to the shop, and the chain goes on
    // waiting.
    host.coins = 899;
    getStuck(1);
    EXPECT_EQ(embedded["按钮组"]->variable("P-是否启用金币按钮屏蔽层"), "否");
    EXPECT_EQ(embedded["按钮组"]->variable("P-是否启用免费按钮屏蔽层"), "是");
    embedded["按钮组"]->tell("金币购买按钮点击");
    EXPECT_EQ(timesHostHeard("showPurchaseLayer"), 1);
    EXPECT_TRUE(system->isRunGameReliveTasks());

    // Enough for two revives. Of the two taps below only the first takes 900, which leaves 900 for
    // the next dead end.
    host.coins = 1800;
    system->updateCoinUI();
    EXPECT_EQ(embedded["金币栏"]->variable("P-持有金币数"), "1800");
    embedded["按钮组"]->tell("金币购买按钮点击");
    embedded["按钮组"]->tell("金币购买按钮点击");
    EXPECT_FALSE(system->isRunGameReliveTasks());

    getStuck(1, z5GameOverType::outOfTime);
    EXPECT_EQ(fake(files::revive).variable("P-复活原因"), "时间不足");
    embedded["按钮组"]->tell("金币购买按钮点击");
    EXPECT_THAT(host.payments, ElementsAre("-900 at 4", "-900 at 7"));
}

TEST_F(Prefail, theLastChanceIsChargedOnceAndOnlyWithTheRevive)
{
    playAt(8);
    host.coins = 5000;
    getStuck();
    fake(files::revive).tell("弹窗退出动画完成");
    FakeScene& panel = fake(files::lastChance);
    // The first tap decides and the other two change nothing. The coins go with the exit message:
    // 5000 - 900 = 4100, once, though the message comes twice.
    for (const char* button : { "继续按钮点击", "继续按钮点击", "弹窗关闭按钮点击" })
        panel.tell(button);
    EXPECT_EQ(host.coins, 5000) << "a kill now must cost nothing";
    panel.tell("弹窗退出完成");
    panel.tell("弹窗退出完成");
    EXPECT_EQ(host.coins, 4100);
    EXPECT_FALSE(system->isRunGameReliveTasks());
    EXPECT_EQ(timesHostHeard("onGameFail"), 0);
}

TEST_F(Prefail, refusingEveryOfferLosesTheLevel)
{
    playAt(8);
    getStuck();
    // The exit of each window brings up the next, so the messages must keep this order. The loss
    // is counted once, however many offers were refused.
    fake(files::revive).tell("弹窗退出动画完成");
    fake(files::lastChance).tell("弹窗关闭按钮点击");
    fake(files::lastChance).tell("弹窗退出完成");
    fake(files::startWindow).tell("游戏前弹窗退出完成");
    advance(2);
    EXPECT_EQ(timesHostHeard("onGameFail"), 1);
    EXPECT_EQ(timesHostHeard("onGameQuit"), 1);
    EXPECT_FALSE(system->isRunGameReliveTasks());
    EXPECT_EQ(system->getLeakNodeLog().find("JRQ_"), std::string::npos);
}

TEST_F(Prefail, theReliveWindowEndsTheTaskThatIsWaiting)
{
    playAt(8);
    // The win makes the streak of 1 that the streak task shows; the 900 coins pay for the purchase
    // at the end.
    protocol().succeedGame();
    host.coins = 900;
    EXPECT_EQ(runAlone(adapter().createCardTask())->result, "无卡包,不用挽留");
    EXPECT_EQ(runAlone(adapter().createActivityTask())->result, "挽留失败");

    const auto streak = runAlone(adapter().createWinStreakTask());
    EXPECT_EQ(fake("JRQ_复活挽回模块_连胜任务栏.quendo").variable("P-连胜数"), "1");
    fake(files::relive).tell("关闭按钮被点击");
    EXPECT_EQ(streak->result, "挽留失败");

    const auto withoutCell = runAlone(adapter().createMultFailReliveTask());
    fake(files::relive).tell("金币购买按钮点击");
    EXPECT_EQ(withoutCell->result, "挽留成功");
    EXPECT_FALSE(isOpen(files::relive));
}

TEST_F(Prefail, aVideoRevivesOnlyWhileItsWindowIsOpen)
{
    playAt(8);
    adapter().setPrefailParams(z5GameOverType::outOfTime, 3);
    const auto first = runAlone(adapter().createMultFailReliveTask());
    fake(files::relive).tell("广告购买按钮点击");
    fake(files::relive).tell("关闭按钮被点击");
    EXPECT_EQ(runAlone(adapter().createQuitTask())->result, "退出");

    // Video 0 was asked for by the first window, now closed, so its late reward must not finish
    // the second task. Video 1 belongs to the second window and does, which makes one revive in
    // all.
    const auto second = runAlone(adapter().createMultFailReliveTask());
    EXPECT_EQ(host.videos.at(0).type, z5GameADType::reliveTime);
    host.videos.at(0).reward();
    EXPECT_FALSE(second->isFinished);
    fake(files::relive).tell("广告购买按钮点击");
    host.videos.at(1).reward();
    EXPECT_EQ(second->result, "挽留成功");
    EXPECT_EQ(protocol().getReliveCounts(), 1);
}

class Prequit : public PhasesFixture {
protected:
    void leavePanelBy(const char* button)
    {
        FakeScene& panel = fake(files::quitPanel);
        panel.tell(button);
        panel.tell("弹窗关闭按钮点击"); // A second tap changes nothing.
        panel.tell("弹窗退出完成");
    }
};

TEST_F(Prequit, closingThePanelKeepsThePlayerInTheLevel)
{
    playAt(8);
    notify().onBeforeQuitTasks();
    EXPECT_TRUE(isOpen("JRQ_退出挽回模块_生命星星挽回节点.quendo"));
    leavePanelBy("弹窗关闭按钮点击");
    EXPECT_FALSE(isOpen(files::quitPanel));
    EXPECT_FALSE(isOpen(files::startWindow));
    EXPECT_TRUE(protocol().isGamming());
}

TEST_F(Prequit, aStreakBringsASecondPanelAndAnotherTryKeepsIt)
{
    playAt(8);
    // The win gives the streak that the second panel warns of; the start after it is the second of
    // the three counted below.
    protocol().succeedGame();
    protocol().startGame();
    notify().onBeforeQuitTasks();
    leavePanelBy("游戏退出按钮点击");
    EXPECT_EQ(fake("JRQ_退出挽回模块_连胜任务栏.quendo").variable("P-连胜数"), "1");
    leavePanelBy("游戏退出按钮点击");
    embedded["关卡进入_按钮组"]->tell("游戏开始按钮点击");
    EXPECT_EQ(timesHostHeard("onGameStart"), 3);
    EXPECT_EQ(protocol().getWinStreakCount(), 1);
}

TEST_F(Prequit, givingUpBreaksTheLevelOffAndLeadsHome)
{
    // With the streak out of reach no second panel comes, and one refusal leads straight to the
    // start window.
    settings.winStreakOpenLevel = INT_MAX;
    playAt(8);
    notify().onBeforeQuitTasks();
    leavePanelBy("游戏退出按钮点击");
    fake(files::startWindow).tell("游戏前弹窗退出完成");
    advance(1);
    EXPECT_EQ(timesHostHeard("onGameBreak"), 1);
    EXPECT_EQ(timesHostHeard("onGameQuit"), 1);
}

}
}
