/*
 * Sells a way out of a dead end through tasks, which end when a button's handler calls task.finish
 * with a result; a task with nothing to offer finishes at once. The fail task and the
 * life-and-star task have a window of their own, while the card, win streak and activity tasks
 * place cells in one shared relive window. The tasks use a single WaitingTask, so one has to
 * finish before the next begins. Coins are spent by asking canPay first and calling payFor
 * afterwards.
 */
#include "src/marbo_game/phases/prefail/prefail_system.h"

#include "platform/engine/scene/node.h"
#include "src/marbo_game/common/level_phases.h"
#include "src/zaroz/tools/lib_bugly.h"
#include "src/zaroz/tools/lib_texture.h"

using kivutils::ScriptScene;

namespace z5 {

void PrefailSystem::updateCoinUI()
{
    failWindow.updateCoinUI();
    reliveWindow.updateCoinUI();
}

void PrefailSystem::removeRes() { _LibTexture.removeTexture("JRQ_复活挽回模块_图片资源.plist", true); }

// --- The tasks --------------------------------------------------------------------------------------------------------

Task PrefailSystem::createFailTask()
{
    return task.create("游戏失败_失败类型横幅展示", [this] { createFailWindow(); });
}

Task PrefailSystem::createlifeAndStarTaskTask()
{
    return task.create("生命系统_游戏退出挽留", [this] {
        // The panel has to be open before showCell can place a cell in it. The task is finished
        // later, by the `closed` callback in createPanel.
        createPanel();
        const ScriptScene losses = panel.showCell("JRQ_复活挽回模块_生命星星挽回节点.quendo");
        losses.set("P-星星数", delegate.getStarNum());
        losses.set("P-是否扣除生命", delegate.losesLifeByLeaving());
        losses.run("生命星星挽回进入");
    });
}

Task PrefailSystem::createMultFailReliveTask()
{
    return task.create("无时间空位失败_游戏复活挽留", [this] { createReliveWindow(); });
}

Task PrefailSystem::createCardTask()
{
    return task.create("卡牌系统_游戏退出挽留", [this] {
        constexpr int lastStageWithCards = 2;
        // The stage starts at 1 and rises by one when a window is left. After the fail window it
        // is 2 and cards are still offered; after a relive window as well it is 3 and they are
        // skipped.
        if (delegate.getCardPackCount() < 1 || offerStage > lastStageWithCards)
            return task.finish("无卡包,不用挽留");
        showCell("Z5G_复活挽回模块_复活挽回_卡牌挽回.quendo");
        cell.run("进入动画");
    });
}

Task PrefailSystem::createWinStreakTask()
{
    return task.create("连胜系统_游戏退出挽留", [this] {
        // Tested before showCell, which would otherwise open the relive window for an empty offer.
        if (!delegate.hasWinStreak())
            return task.finish("无连胜,不用挽留");
        showCell("JRQ_复活挽回模块_连胜任务栏.quendo");
        cell.set("P-连胜数", delegate.getWinStreakCount());
        cell.run("连胜挽回进入");
    });
}

Task PrefailSystem::createActivityTask()
{
    return task.create("活动系统_游戏退出挽留", [this] {
        if (delegate.getRewardMultiple() < 1)
            return task.finish("挽留失败");
        showCell("JRQ_复活挽回模块_活动挽回节点.quendo");
        cell.set("P-当前倍数", delegate.getRewardMultiple());
        cell.run("活动挽回进入");
    });
}

Task PrefailSystem::createQuitTask()
{
    return task.create("退出_游戏复活挽留", [this] {
        quitReliveWindow();
        task.finish("退出");
    });
}

bool PrefailSystem::canPay()
{
    // Exactly 900 coins are enough. With 899 the shop opens and the caller charges nothing;
    // nothing here resumes the revive after a purchase, so the player has to press again.
    if (delegate.getCoinCount() >= ReviveOffer::price)
        return true;
    delegate.showPurchaseLayer(parentNode.get());
    return false;
}

void PrefailSystem::payFor(const Done& revive)
{
    // The balance is not checked again, so canPay must have agreed before. The lambda captures by
    // reference, which requires saveTogether to run it before returning.
    delegate.saveTogether([&] {
        delegate.costCoins(ReviveOffer::price);
        revive();
    });
}

// --- The first offer and the last -------------------------------------------------------------------------------------

void PrefailSystem::createFailWindow()
{
    auto reviveForCoins = [this] {
        if (!canPay())
            return;
        payFor([this] {
            delegate.addReliveCounts();
            destoryFailWindow(taskResult::revivedByCoins);
        });
    };
    auto reviveForFree = [this] {
        delegate.addReliveCounts();
        destoryFailWindow(taskResult::revivedByVideo);
    };
    const char* file
        = delegate.isPlainMode() ? "JRQ_复活挽回模块_弹窗_游戏复活_无看广告继续.quendo" : "JRQ_复活挽回模块_弹窗_游戏复活.quendo";
    // A press on the coin button with too few coins leaves both the window and the task as they
    // are. Declining ends the task only once the exit animation has finished.
    failWindow.open(parentNode.get(), file, offer,
        {
            { "金币购买按钮点击", reviveForCoins },
            { "广告购买按钮点击", reviveForFree },
            { "弹窗退出动画完成", [this] { destoryFailWindow("复活失败"); } },
        });
}

void PrefailSystem::destoryFailWindow(const std::string& result)
{
    // The window is gone and the stage is raised before the task finishes, so that whatever the
    // chain runs next finds both up to date: after the first window it reads stage 2.
    failWindow.close();
    ++offerStage;
    task.finish(result);
}

// The coins are taken in the frame of the revive, so that a kill while the panel leaves costs nothing.
void PrefailSystem::createPanel()
{
    // This relies on mayStay having found enough coins. The task finishes inside payFor, which
    // makes the charge and the chain's reaction to the result one change.
    auto closed = [this](bool continueBought) {
        if (continueBought)
            payFor([this] { task.finish(taskResult::revivedAfterAll); });
        else
            task.finish("挽留失败");
    };
    panel.open(parentNode.get(),
        { .file = "JRQ_退出挽回模块_弹窗_复活挽回.quendo",
            .stayButton = "继续按钮点击",
            .leaveButton = "弹窗关闭按钮点击",
            .price = ReviveOffer::price },
        { .mayStay = [this] { return canPay(); }, .closed = closed });
}

// --- The relive window ------------------------------------------------------------------------------------------------

void PrefailSystem::createReliveWindow()
{
    // Several tasks call this in turn, and an open window is kept together with its container and
    // handlers.
    if (reliveWindow.isOpen())
        return;
    auto reviveForCoins = [this] {
        if (canPay())
            payFor([this] { reliveFromWindow(); });
    };
    auto reviveForVideo = [this] {
        // The guard belongs to the open window: quitReliveWindow ends it, so a reward that arrives
        // later cannot count a revive or finish a task that is already over.
        delegate.tryShowVideoAD(videoKind(), whileReliveWindowIsOpen.guard([this] {
            _LibBugly.logStr("失败前");
            reliveFromWindow();
        }));
    };
    reliveWindow.open(parentNode.get(), "JRQ_复活挽回模块_弹窗_复活挽回.quendo", offer,
        {
            { "绑定节点", "挽回内容定位节点", &retentionContainer },
            { "金币购买按钮点击", reviveForCoins },
            { "广告购买按钮点击", reviveForVideo },
            { "关闭按钮被点击", [this] { declineCell(); } },
        });
}

void PrefailSystem::showCell(const std::string& file)
{
    // Opening the window binds retentionContainer, which the next line needs.
    createReliveWindow();
    cell = openCentred(retentionContainer.get(), file);
}

// A cell that has a way out takes it. The others go at once.
void PrefailSystem::declineCell()
{
    constexpr float timeToLeave = 0.15f;
    if (cell.has("退出动画")) {
        cell.run("退出动画");
        cell.closeAfter(timeToLeave);
    }
    cell.close();
    // Only the cell is left behind; the relive window stays open for the next task's cell.
    task.finish("挽留失败");
}

ReliveVideo PrefailSystem::videoKind()
{
    // A repeat outranks the reason: 3 fails, or a single revive, give `repeated` even when the
    // time ran out. With 2 fails and no revive the reason decides, and an unknown one counts as
    // noSpace.
    constexpr int manyFails = 3;
    if (delegate.getFailCounts() >= manyFails || delegate.getReliveCounts() > 0)
        return ReliveVideo::repeated;
    if (offer.failReason == FailReason::noTime)
        return ReliveVideo::noTime;
    return offer.failReason == FailReason::noSpaceInDropMode ? ReliveVideo::noSpaceInDropMode : ReliveVideo::noSpace;
}

void PrefailSystem::reliveFromWindow()
{
    // For coins this runs inside payFor, so the count is saved with the charge. A video's reward
    // calls it directly.
    delegate.addReliveCounts();
    quitReliveWindow();
    task.finish(taskResult::retained);
}

void PrefailSystem::quitReliveWindow()
{
    // Cuts off a video that is still pending before its window goes. The stage rises below even if
    // no window was open, as when each earlier task had nothing to offer.
    whileReliveWindowIsOpen.end();
    cell.close();
    reliveWindow.close();
    ++offerStage;
}

}
