/*
 * Shows the time of a level and plays what belongs to it: tip, warning, freeze and the hourglass
 * that brings more. It keeps no level time itself but draws the seconds it is handed; the first
 * such call builds the display, so setNodes() has to come before it. Only the length of a freeze
 * is counted here.
 */
#include "src/marbo_game/phases/status/level_timer.h"

#include "src/kivutils/node_helpers.h"
#include "src/kivutils/node_parent.h"
#include "src/marbo_game/common/scene_helpers.h"

#include <algorithm>

using kivutils::ScriptScene;

namespace z5 {

namespace {

constexpr int tipSeconds = 60, warningSeconds = 15;
constexpr const char* freezeKey = "冻结倒计时";
constexpr float freezeStep = 0.1f;

}

void LevelTimer::setNodes(vestra::Node* timerAnchor, vestra::Node* popupLayer)
{
    anchor = timerAnchor;
    popups = popupLayer;
}

void LevelTimer::onGameStart()
{
    hasTipped = hasWarned = false;
    // A freeze left over from before would keep the new time from being drawn.
    if (isFrozen)
        freezeEnd();
}

// --- The time ---------------------------------------------------------------------------------------------------------

void LevelTimer::createOrUpdateTimerLabel(int seconds)
{
    if (!timer)
        create();
    // The warnings hold still too, in step with the frozen label.
    if (isFrozen)
        return;
    kivutils::setKivLabelOrLabelString(label.get(), minutesAndSeconds(seconds));
    warn(seconds);
}

void LevelTimer::create()
{
    hasTipped = hasWarned = false;
    const std::string difficulty = difficultyName(delegate.getHardLevel());
    timer = openCentred(anchor.get(), "JRQ_游戏状态模块_时间栏.quendo", { { "绑定节点", difficulty + "倒计时", &label } });
    timer.set("P-关卡难度", difficulty);
    timer.run("倒计时初始化");
    screenWarning = ScriptScene::openOnce(popups.get(), "JRQ_游戏状态模块_全屏反馈_时间不足.quendo");
}

// The tip comes once a level. The warning comes again when time was added and has run low anew.
void LevelTimer::warn(int seconds)
{
    const bool isRunningOut = seconds <= warningSeconds;
    if (screenWarning)
        screenWarning.node()->setVisible(isRunningOut);
    // exchange() has to run on each call: going from 16 to 15 seconds plays the warning, 14 does
    // not, 40 clears the flag, and the next fall to 15 plays it again.
    if (!std::exchange(hasWarned, isRunningOut) && isRunningOut)
        screenWarning.run("时间不足全屏反馈进入");
    // Here the time is tested first, or a call at 90 seconds would use up the tip.
    if (seconds <= tipSeconds && !std::exchange(hasTipped, true))
        timer.run("时间不足提示反馈");
}

void LevelTimer::destoryTimerLabel()
{
    timer.close();
    screenWarning.close();
    hourglass.close();
}

vestra::Vec2 LevelTimer::getTimeLabelPos() const { return kivutils::worldPosition(anchor.get()); }

// --- More time --------------------------------------------------------------------------------------------------------

void LevelTimer::flyAddTimeAni(int seconds, Done onArrival)
{
    onTimeAdded = std::move(onArrival);
    if (!onTimeAdded)
        return;
    auto arrive = [this] {
        hourglass.close();
        playTimerReact();
    };
    hourglass = ScriptScene::openOnce(
        popups.get(), "JRQ_游戏状态模块_连胜奖励道具.quendo", { { "绑定节点", &hourglassFace }, { "沙漏飞行动画完毕", arrive } });
    hourglass.run("绑定节点");
    hourglassFace.set("P-增加时间数", seconds);
    // A streak of 0 gives 1, a streak of 5 gives 3.
    hourglassFace.set("P-沙漏等级", std::clamp(delegate.getWinStreakCount(), 1, 3));
    setPoint(hourglass, "P-沙漏飞行终点", getTimeLabelPos());
    hourglass.run("沙漏飞行动画");
}

void LevelTimer::playTimerReact()
{
    if (!timer)
        return;
    timer.run("时间增加反馈");
    // A copy is called, because the callback may start another flight, which replaces onTimeAdded.
    if (const auto callback = onTimeAdded)
        callback();
}

// --- Freezing ---------------------------------------------------------------------------------------------------------

void LevelTimer::freezeBegin(float seconds)
{
    if (!timer)
        return;
    isFrozen = true;
    // A new freeze sets the time afresh instead of adding to it; 3 seconds take about 30 steps of
    // 0.1.
    frozenSeconds = seconds;
    timer.run("冰冻效果开始");
    auto thaw = [this](float) {
        frozenSeconds -= freezeStep;
        if (frozenSeconds <= 0)
            freezeEnd();
    };
    timer.node()->schedule(thaw, freezeStep, freezeKey);
}

void LevelTimer::freezeEnd()
{
    if (timer)
        timer.node()->unschedule(freezeKey);
    isFrozen = false;
    timer.run("冰冻效果结束");
}

}
