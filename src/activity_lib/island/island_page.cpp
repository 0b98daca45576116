/*
 * Shows six neighbouring steps of the track as panels in six slots and lets the player take the
 * first. Binding a slot creates its panel. A tap on the price goes through claim() to the runtime,
 * and when the taken panel's scene reports that it is leaving, the others slide up and a new panel
 * fills the last slot. isMoving spans that path: the claim sets it, and a failure or
 * generateNewPanel() clears it.
 */
#include "src/activity_lib/island/island_page.h"

#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/qcore_layer.h"
#include "src/zaroz/tools/lib_texture.h"

namespace actlib {

void IslandCtlDetailPage::closed()
{
    removeNotices();
    ALBaseDetailPage::closed();
    _LibTexture.removeTexture("海岛宝藏活动_UI.plist", true);
}

ScriptTable IslandCtlDetailPage::answers()
{
    constexpr int slotCount = 6;
    const auto leave = [this] {
        // The flag is set in the same step that tests it, so a second tap, or one during a claim,
        // does not start the exit.
        if (!std::exchange(isMoving, true))
            scene.run("退出");
    };
    ScriptTable table {
        { "绑定倒计时",
            [this](const ScriptCall& call) { showCountdown(call.node, this, [this] { return secondsLeftToShow(); }); } },
        { "点击空白区域", [this] { hideBoxTip(); } },
        { "点击关闭按钮", leave },
        { "开始退出", [this] { removeNotices(); } },
        { "退出完成", [this] { closed(); } },
    };
    for (int slot = 0; slot < slotCount; slot++) {
        table.emplace_back("绑定ndPanel" + std::to_string(slot + 1), [this, slot](const ScriptCall& call) {
            // changdeCurrentStep() finds the slots by place, so the scene must bind them in the
            // order of their numbers.
            slots.emplace_back(call.node);
            addPanel(call.node, island().saved().getCurrentStep() + slot);
        });
    }
    return table;
}

int IslandCtlDetailPage::secondsLeftToShow() const
{
    // A clock that reads earlier than the stored activation shows zero instead of a longer
    // countdown.
    return ActivityUtils::getUTC() < runtime->userData->getTSActivated() ? 0 : island().getLeftTime();
}

// --- The panels -------------------------------------------------------------------------------------------------------

// The panels' scenes lie within the page's, so their rows may use the page.
void IslandCtlDetailPage::addPanel(vestra::Node* slot, int step)
{
    Panel* panel = panels.emplace_back(vestra::makeRef<Panel>(&island(), step));
    panel->show(slot,
        {
            { "点击购买按钮", [this, panel] { claim(*panel); } },
            { "点击详情按钮", [this, panel](const ScriptCall& call) { isMoving ? void() : panel->toggleTip(call.node); } },
            { "播放全屏提示", [this, panel] { isMoving ? void() : showScreenTip(*panel); } },
            { "开始退出", [this] { changdeCurrentStep(); } },
        });
}

void IslandCtlDetailPage::claim(Panel& panel)
{
    if (island().getLeftTime() < 0)
        return showStoppedNotice();
    // The step is compared first, so a tap on a locked panel leaves isMoving alone and does not
    // block the page.
    if (panel.step != island().saved().getCurrentStep() || std::exchange(isMoving, true))
        return;
    hideBoxTip();
    island().takeCurrentStep(
        vestra::guard(&panel, [&panel] { panel.scene.run("购买成功"); }), vestra::guard(this, [this] { isMoving = false; }));
}

void IslandCtlDetailPage::changdeCurrentStep()
{
    constexpr float secondsBetweenSlides = 0.1F;
    // Read before the list changes. When 7 is taken from the panels 7 to 12, the new one is 13; 8
    // sets off after 0.1 seconds and 12 after 0.5, each to the slot before its own.
    const int nextStep = panels.back()->step + 1;
    panels.erase(panels.begin());
    for (size_t place = 0; place < panels.size(); place++) {
        const vestra::RefPtr<Panel> panel = panels[place];
        const Done arrived = [this, moved = panel.get(), place, isLast = place + 1 == panels.size(), nextStep] {
            if (place == 0)
                moved->scene.run("解锁");
            if (isLast)
                generateNewPanel(nextStep);
        };
        after(static_cast<float>(place + 1) * secondsBetweenSlides, "SCH_moveToFrontNode" + std::to_string(place + 1),
            [this, panel, place, arrived] { panel->moveToFrontNode(slots[place].get(), arrived); });
    }
}

void IslandCtlDetailPage::generateNewPanel(int step)
{
    addPanel(slots.back().get(), step);
    isMoving = false;
}

// --- Hints ------------------------------------------------------------------------------------------------------------

// The hint has a place for each row of two panels. The saved step may be ahead of them, when the track has ended meanwhile.
void IslandCtlDetailPage::showScreenTip(Panel& panel)
{
    removeNotices();
    panel.scene.run("锁定反馈");
    // With 7 in front, 7 and 8 give row 1, 9 and 10 row 2, 11 and 12 row 3.
    const int row = (panel.step - panels.front()->step + 2) / 2;
    screenHint = playOnce(scene.node(), island().islandConf().getTipsPage(), "文本提示_解锁提示位置" + std::to_string(row));
}

void IslandCtlDetailPage::showStoppedNotice()
{
    stoppedNotice = ScriptScene::openOnce(scene.node(), "海岛宝藏活动_提示_活动已停止");
    stoppedNotice.run("提示");
}

void IslandCtlDetailPage::hideBoxTip()
{
    for (const auto& panel : panels)
        panel->hideTip();
}

void IslandCtlDetailPage::removeNotices()
{
    hideBoxTip();
    if (screenHint)
        screenHint->removeFromParent();
}

}
