/*
 * Runs the window from which a level is played again with boosters. open() hands the window a
 * table of handlers; a slot scene that reports in is stored in slots and drawn from the game's
 * data, and its later calls are traced back to it and sorted by answerSlot(). What the player
 * picks is kept not here but in the game's selection, changed through the delegate. Starting, with
 * or without a video, and leaving all end in close(), which answers done.
 */
#include "src/marbo_game/phases/prestart/booster_window.h"

#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_game/phases/prestart/start_window.h"
#include "src/zaroz/tools/lib_bugly.h"

#include <algorithm>

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {

namespace {

constexpr int firstLevelWithVideoStart = 8;
constexpr float removalDelay = 0.02f;

std::string slotNumber(PrestartPropType type) { return std::to_string(static_cast<int>(type)); }
// Schedules and cancels the tick of one slot, so both sides must build it here; for addTime, type
// 2, it is 道具2倒计时.
std::string countdownKey(PrestartPropType type) { return "道具" + slotNumber(type) + "倒计时"; }

}

BoosterWindow::BoosterWindow(PrestartDelegate& delegate)
    : delegate(delegate)
    , purchaseWindow(delegate, [this](PrestartPropType type) { updatePrelevelItemAfterBuy(type); })
{
}

// --- The window -------------------------------------------------------------------------------------------------------

void BoosterWindow::open(vestra::Node* windowParent, std::function<void(bool)> whenDone)
{
    kivutils::ScriptTable table {
        { "关卡进入_按钮组", [this](const ScriptScene& buttons) { fillButtons(buttons); } },
        { "游戏开始按钮点击", [this] { close(true); } },
        { "广告开始按钮点击", [this] { startAfterVideo(); } },
        { "游戏前弹窗退出完成", [this] { close(false); } },
        { "",
            [this](const ScriptCall& call) {
                // The slots share this handler, so the sender is told by comparing its scripts
                // with those of the stored slots; a call from elsewhere matches none and is
                // dropped.
                const auto sender
                    = std::ranges::find(slots, call.scripts, [](auto& slot) { return slot.second.scene.scripts(); });
                if (sender != slots.end())
                    answerSlot(sender->first, call);
            } },
    };
    for (const PrestartPropType type : prestartPropTypes) {
        table.emplace_back("道具栏" + slotNumber(type), [this, type](const ScriptScene& slot) {
            slots[type].scene = slot;
            updatePropLabel(type);
        });
    }
    parent = windowParent;
    done = std::move(whenDone);
    window.close();
    window = openStartWindow(windowParent, delegate, std::move(table));
    window.set("P-是否显示道具", true);
    window.set("P-道具种数", delegate.getVariants().hasFullLayout() ? 3 : 2); // The others have no stars to double.
    window.run("弹窗进入");
}

void BoosterWindow::fillButtons(const ScriptScene& buttons)
{
    // Level 7 gets the start button alone, level 8 gets the video button too, unless the layout is
    // lean.
    const bool offersVideo = delegate.getLevelID() >= firstLevelWithVideoStart && !delegate.getVariants().hasLeanLayout();
    buttons.set("P-按钮数", offersVideo ? 2 : 1);
}

void BoosterWindow::answerSlot(PrestartPropType type, const ScriptCall& call)
{
    if (call.name == "绑定节点" && call.value == "限时无限倒计时文本")
        startPropCountDown(type, call.node);
    else if (call.name == "游戏前道具启用")
        setPrelevelItemSelect(true, type);
    else if (call.name == "游戏前道具取消启用")
        updatePropLabel(type); // One that is in use stays on.
    else if (call.name == "游戏前道具购买点击")
        purchaseWindow.open(parent.get(), type);
    else if (call.name == "游戏前道具未解锁点击")
        createPromptWindow("未解锁提示", type);
    else if (call.name == "游戏前道具限时无限点击")
        createPromptWindow("道具" + slotNumber(type) + "已激活提示", type);
}

void BoosterWindow::startAfterVideo()
{
    // The video can outlast the window, so its reward is tied to whileOpen, which close() ends.
    delegate.tryShowPropVideoAD(whileOpen.guard([this] {
        _LibBugly.logStr("游戏前");
        delegate.setPrelevelItemByAd();
        close(true);
    }));
}

void BoosterWindow::close(bool starts)
{
    // Ended together with the slots, since a countdown tick after the clear() would make
    // operator[] create an empty slot again.
    whileOpen.end();
    slots.clear();
    purchaseWindow.close();
    window.closeAfter(removalDelay);
    done(starts);
}

// --- The slots --------------------------------------------------------------------------------------------------------

void BoosterWindow::setPrelevelItemSelect(bool on, PrestartPropType type)
{
    // Reads the whole selection and writes it back with one bit changed, so the other boosters
    // keep theirs.
    delegate.setPrelevelItemSelectArr(delegate.getPrelevelItemSelectArr().set(static_cast<size_t>(type), on));
}

// A booster that can be used without limit is on by itself, and off again when its time is over.
void BoosterWindow::updatePropLabel(PrestartPropType type)
{
    const PrestartPropInfo info = delegate.getOnePropInfo(type);
    const bool isUnlimited = info.limitedSeconds > 0, isOn = isUnlimited || info.inUse;
    // Being shown as on and being selected differ: with 90 seconds left a booster is both, while
    // one that is only inUse shows as on with its bit cleared, so that nothing more is taken for
    // it.
    setPrelevelItemSelect(isUnlimited, type);
    slots[type].remainingSeconds = info.limitedSeconds;

    const ScriptScene slot = slots[type].scene;
    setSlotVariables(
        slot, { .type = type, .isUnlocked = info.unlocked, .state = slotState(info), .count = info.count, .isOn = isOn });
    slot.run("更新道具状态");
}

void BoosterWindow::updatePrelevelItemAfterBuy(PrestartPropType type)
{
    // A video reward can arrive after the window has closed; the booster is already counted by
    // then, and with no slot to draw the selection stays as it is.
    if (!slots.contains(type))
        return;
    // updatePropLabel() would not do here: it clears the bit of a booster without unlimited time,
    // while a purchase leaves the new one selected.
    setPrelevelItemSelect(true, type);
    const ScriptScene slot = slots[type].scene;
    const int count = delegate.getOnePropInfo(type).count;
    setSlotVariables(slot, { .type = type, .isUnlocked = true, .state = "有余量", .count = count, .isOn = true });
    slot.run("更新道具状态");
}

void BoosterWindow::startPropCountDown(PrestartPropType type, vestra::Node* label)
{
    Slot& slot = slots[type];
    slot.countdownLabel = label;
    kivutils::setKivLabelOrLabelString(label, minutesAndSeconds(slot.remainingSeconds));
    if (label && slot.remainingSeconds > 0)
        label->schedule(whileOpen.guard([this, type](float) { countDown(type); }), 1, countdownKey(type));
}

// The time is asked for each time, since it also runs out while the game is in the background. A booster that stayed on by
// mistake would cost the player one of her own.
void BoosterWindow::countDown(PrestartPropType type)
{
    Slot& slot = slots[type];
    slot.remainingSeconds = delegate.getOnePropInfo(type).limitedSeconds;
    if (slot.remainingSeconds > 0)
        return kivutils::setKivLabelOrLabelString(slot.countdownLabel.get(), minutesAndSeconds(slot.remainingSeconds));
    updatePropLabel(type);
    // Comes last, as it removes the very callback that is running.
    slot.countdownLabel->unschedule(countdownKey(type));
}

void BoosterWindow::createPromptWindow(const std::string& text, PrestartPropType type)
{
    // A new tap replaces the prompt still playing, whose end would otherwise close the new one.
    prompt.close();
    prompt = ScriptScene::open(parent.get(), "JRQ_游戏开始前模块_全屏反馈文本.quendo",
        { { "游戏内道具全屏反馈动画播放完毕", [this] { prompt.close(); } } });
    prompt.set("P-道具解锁关卡数", delegate.getOnePropInfo(type).unlockLevel);
    prompt.run(text);
}

}
