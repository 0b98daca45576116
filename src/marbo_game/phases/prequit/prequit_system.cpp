/*
 * Gives a player who is about to quit reasons to stay, one task for each. The life-and-star and
 * win streak tasks place a cell in a shared panel, whose closing finishes the task as retained or
 * not, while the try-again task has its own window and handlers. A task without a reason finishes
 * at once and opens nothing. They share one WaitingTask, so they have to run one after another.
 */
#include "src/marbo_game/phases/prequit/prequit_system.h"

#include "src/marbo_game/common/level_phases.h"
#include "src/marbo_game/phases/prestart/start_window.h"

using kivutils::ScriptScene;

namespace z5 {

Task PrequitSystem::createLifeAndStarTask()
{
    return task.create("生命星星_游戏退出挽留", [this] { createLifeAndStarWindow(); });
}

Task PrequitSystem::createWinStreakTask()
{
    return task.create("连胜系统_游戏退出挽留", [this] {
        // A streak counts only from its opening level on: 3 wins below that level still finish the
        // task here.
        if (delegate.hasWinStreak())
            createWinStreakWindow();
        else
            task.finish("无连胜,不用挽留");
    });
}

Task PrequitSystem::createTryAgainTask()
{
    return task.create("退出_再次尝试弹窗", [this] { createTryAgainWindow(); });
}

Task PrequitSystem::createActivityTask()
{
    return task.create("活动_游戏退出挽留", [this] { task.finish("活动挽留未激活"); });
}

void PrequitSystem::createLifeAndStarWindow()
{
    const ScriptScene cell = createPanel("JRQ_退出挽回模块_生命星星挽回节点.quendo");
    cell.set("P-星星数", delegate.getStarNum());
    // This is false in the lean layout, and also when the player has no life to lose. The stars
    // below need the full layout, which is template type 0.
    cell.set("P-是否扣除生命", delegate.losesLifeByLeaving());
    cell.set("P-是否有星星", delegate.getVariants().hasFullLayout());
    cell.run("生命星星挽回进入");
}

void PrequitSystem::createWinStreakWindow()
{
    const ScriptScene cell = createPanel("JRQ_退出挽回模块_连胜任务栏.quendo");
    cell.set("P-连胜数", delegate.getWinStreakCount());
    cell.run("连胜挽回进入");
}

void PrequitSystem::createActivityWindow()
{
    const ScriptScene cell = createPanel("JRQ_退出挽回模块_活动挽回节点.quendo");
    cell.set("P-当前倍数", 2);
    cell.run("活动挽回进入");
}

// Reuses the window that starts a level, with a single button. Its booster slots only get fixed values, and stay hidden.
void PrequitSystem::createTryAgainWindow()
{
    // A repeated call leaves the open window and its pending task alone.
    if (tryAgainWindow)
        return;
    // Trying again finishes the task without waiting for the exit, so the window closes softly.
    // Giving up comes after the exit and can close it outright.
    auto tryAgain = [this] {
        tryAgainWindow.closeSoftly();
        task.finish(taskResult::tryAgain);
    };
    auto giveUp = [this] { // Called after the window's exit animation.
        tryAgainWindow.close();
        task.finish("不再尝试");
    };
    auto fillSlot = [](const ScriptScene& slot) {
        setSlotVariables(
            slot, { .type = PrestartPropType::hammer, .isUnlocked = true, .state = "有余量", .count = 5, .isOn = true });
    };
    tryAgainWindow = openStartWindow(parent.get(), delegate,
        {
            { "关卡进入_按钮组", [](const ScriptScene& buttons) { buttons.set("P-按钮数", 1); } },
            { "道具栏1", fillSlot },
            { "道具栏2", fillSlot },
            { "道具栏3", fillSlot },
            { "游戏开始按钮点击", tryAgain },
            { "游戏前弹窗退出完成", giveUp },
        });
    // Set before the entrance script, so that the boosters are hidden from its start.
    tryAgainWindow.set("P-是否显示道具", false);
    tryAgainWindow.run("弹窗进入");
}

ScriptScene PrequitSystem::createPanel(const std::string& cellFile)
{
    // Closing this popup means staying in the level, and only the quit button leaves; in the
    // revive panel the close button is the one that leaves. Staying is free here, so neither a
    // price nor a mayStay check is given.
    panel.open(parent.get(),
        { .file = "JRQ_退出挽回模块_弹窗_退出挽回.quendo", .stayButton = "弹窗关闭按钮点击", .leaveButton = "游戏退出按钮点击" },
        { .closed = [this](bool stays) { task.finish(stays ? taskResult::retained : "挽留失败"); } });
    return panel.showCell(cellFile);
}

}
