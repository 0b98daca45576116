/*
 * Runs the steps that can hold a player back before a level. Two tasks wait on windows: the life
 * task ends at once if the player can play, otherwise when the window for lives closes, and the
 * win streak task ends once the boosters are settled. The continue window and the lesson stand
 * outside the tasks and report straight to the delegate.
 */
#include "src/marbo_game/phases/prestart/prestart_system.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/common/level_phases.h"
#include "src/marbo_game/common/life_price.h"

#include <algorithm>

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {

namespace {

const char* entryResult(bool enters) { return enters ? "进入游戏成功" : taskResult::refused; }

}

Task PrestartSystem::createLifeTask()
{
    return lifeTask.create("生命系统_进入游戏前", [this] {
        if (delegate.getLifeInfo().canPlay)
            lifeTask.finish("有生命,不用购买");
        else
            createNoMoreLifeWindow();
    });
}

Task PrestartSystem::createWinStreakTask(bool afterFail)
{
    return winStreakTask.create("连胜系统_进入游戏前", [this, afterFail] {
        // Comes before the window opens, because the slots select unlimited boosters as they are
        // drawn; clearing later would drop those again.
        delegate.setPrelevelItemSelectArr({});
        if (afterFail)
            return boosterWindow.open(parentNode.get(), [this](bool starts) { winStreakTask.finish(entryResult(starts)); });
        // Asked before finish(), which may set the next step going; the lesson then plays without
        // holding up the task.
        const bool teaches = delegate.isWinStreakOpen() && !delegate.getIsTeachShowed();
        winStreakTask.finish(entryResult(true));
        if (teaches)
            createWinStreakTeachWindow();
    });
}

void PrestartSystem::createContinueWindow()
{
    const auto hasChosen = std::make_shared<bool>(false); // The buttons can still be tapped while the window leaves.
    // Both handlers share hasChosen: after a tap on continue, exchange() finds true on a tap on
    // replay, and that tap does nothing.
    auto choose = [this, hasChosen](void (PrestartDelegate::*start)()) {
        return [this, hasChosen, start] {
            if (std::exchange(*hasChosen, true))
                return;
            continueWindow.run("弹窗退出");
            (delegate.*start)();
        };
    };
    continueWindow = ScriptScene::openOnce(parentNode.get(), "JRQ_游戏开始前模块_弹窗_返回游戏提示.quendo",
        {
            { "点击继续游戏按钮", choose(&PrestartDelegate::startGame) },
            { "点击重玩游戏按钮", choose(&PrestartDelegate::restartGame) },
            { "动画_弹窗退出播放完毕了", [this] { continueWindow.close(); } },
        });
    continueWindow.run("弹窗初始化");
}

void PrestartSystem::updateCoinUI()
{
    boosterWindow.updateCoinUI();
    lifeWindowCoins.set("P-持有金币数", delegate.getCoinCount());
    lifeWindowCoins.run("金币数更新");
}

// --- Out of lives -----------------------------------------------------------------------------------------------------

void PrestartSystem::createNoMoreLifeWindow()
{
    auto countDown = [this](const ScriptCall& call) {
        // Runs at once as well as every second, so the label need not wait for its first text; the
        // window's own variables follow the same data, as lives can come back while it is open.
        kivutils::nowAndEvery(1, call.node, "购买生命倒计时", [this, label = call.node] {
            const GamePropLifeInfo lives = delegate.getLifeInfo();
            kivutils::setKivLabelOrLabelString(label, lives.nextLifeText);
            lifeWindow.set("P-当前生命数", lives.lifeCount);
            lifeWindow.set("P-生命是否满", lives.isFull);
        });
    };
    lifeWindow = ScriptScene::openOnce(parentNode.get(), "JRQ_游戏开始前模块_弹窗_生命补充.quendo",
        {
            { "生命补充_按钮组",
                [this](const ScriptScene& buttons) {
                    buttons.set("P-生命数购买价格", lifeRefillPrice);
                    buttons.set("P-剩余免费生命数", delegate.getLifeInfo().donatedLives);
                } },
            { "新收集栏_金币栏",
                [this](const ScriptScene& bar) {
                    // Kept so that updateCoinUI() can refresh the bar when the coins change.
                    lifeWindowCoins = bar;
                    bar.set("P-持有金币数", delegate.getCoinCount());
                } },
            { "绑定节点", countDown },
            { "金币栏点击", [this] { delegate.showPurchaseLayer(parentNode.get()); } },
            { "生命购买按钮点击", [this] { buyLives(); } },
            { "有剩余免费次数按钮", [this] { takeDonatedLives(); } },
            { "生命补充弹窗退出", [this] { destoryNoMoreLifeWindow(false); } },
        });
    lifeWindow.set("P-当前生命数", delegate.getLifeInfo().lifeCount);
    lifeWindow.set("P-剩余免费生命数", delegate.getLifeInfo().donatedLives);
    lifeWindow.run("生命补充弹窗进入");
}

// Lives that have come back while the window was open let the player in for nothing.
void PrestartSystem::buyLives()
{
    if (delegate.getLifeInfo().missingLives > 0) {
        // Without enough coins the window stays and the task goes on waiting, so the player can
        // buy coins and tap again.
        if (delegate.getCoinCount() < lifeRefillPrice)
            return delegate.showPurchaseLayer(parentNode.get());
        // Payment and lives are grouped in one saveTogether(), as neither should be saved without
        // the other.
        delegate.saveTogether([this] {
            delegate.consumeCoin(lifeRefillPrice);
            delegate.addToMaxLife();
        });
    }
    destoryNoMoreLifeWindow(true);
}

void PrestartSystem::takeDonatedLives()
{
    const GamePropLifeInfo lives = delegate.getLifeInfo();
    // With 3 missing and 5 donated, 3 are taken and 2 stay in the inbox; with none missing,
    // nothing is taken and the player still goes in.
    if (const int taken = std::min(lives.missingLives, lives.donatedLives); taken > 0) {
        delegate.addLifeCounts(taken);
        delegate.receiveLifeCounts(taken);
    }
    destoryNoMoreLifeWindow(true);
}

void PrestartSystem::destoryNoMoreLifeWindow(bool canPlay)
{
    lifeWindow.close();
    lifeTask.finish(entryResult(canPlay));
}

// --- The lesson -------------------------------------------------------------------------------------------------------

void PrestartSystem::createWinStreakTeachWindow()
{
    // The flag is set only when the lesson has left, so one that is broken off is shown again next
    // time.
    auto learnt = [this] {
        delegate.setIsTeachShowed(true);
        teachWindow.close();
    };
    teachWindow = ScriptScene::openOnce(
        parentNode.get(), "JRQ_游戏开始前模块_教学界面_连胜模块教学.quendo", { { "连胜模块教学退出完毕", learnt } });
    teachWindow.run("连胜模块教学进入");
}

}
