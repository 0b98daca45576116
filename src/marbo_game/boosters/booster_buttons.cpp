/*
 * Shows a button for each booster of the level and the tips around them: a bubble that offers one
 * booster, a banner for boosters still locked and a hint when no move is left. What a button shows
 * comes from the delegate at each refresh, while the board's lock and enabled state are remembered
 * here. Values are set on a script scene first and then applied by running one of its named steps.
 * The countdown drives the bubbles, and a tap goes to the delegate and then clears the tips.
 */
#include "src/marbo_game/boosters/booster_buttons.h"

#include "platform/engine/scene/node.h"
#include "src/engine_ext/control/node_button.h"
#include "src/kivutils/node_parent.h"
#include "src/zaroz/tools/lib_texture.h"

#include <algorithm>

using kivutils::ScriptCall;
using kivutils::ScriptScene;

namespace z5 {
namespace {

constexpr char boosterSheet[] = "JRQ_道具模块_图片资源.plist";
constexpr char emptyBoosterSheet[] = "通用资源_道具.plist";
constexpr char feedbackFile[] = "JRQ_道具模块_全屏反馈文本.quendo";
constexpr char feedbackEnded[] = "游戏内道具全屏反馈动画播放完毕";
constexpr char initializeButton[] = "游戏内道具按钮初始化";

// The seconds left at which the clock offers itself, and at which it gives up.
constexpr int firstClockTip = 60, secondClockTip = 15, endOfClockTip = 7;

}

// --- Buttons ----------------------------------------------------------------------------------------------------------

void GamePropSystem::createButtons()
{
    for (ItemType type : inLevelBoosters)
        createButton(type);
    // Runs after the loop because clearing tips writes to the button scenes. It also restarts the
    // tip rotation.
    destoryAllButtonTip();
    destoryNoArrowTip();
}

void GamePropSystem::createButton(ItemType type)
{
    // Button numbers count from 1 and the anchors from 0. A number of 0 would become a huge index
    // and is turned away by the same check as one that is too high.
    const auto anchor = static_cast<size_t>(boosterOf(type).button - 1);
    if (anchor >= nodes.boosterButtons.size())
        return;
    const auto explain = [this, type] {
        showPropBanner(type);
        vibrateForTap();
    };
    // The scene is given the address of the arrow inside this entry. That works because a std::map
    // does not move its entries when others are added.
    Button& button = buttons[type];
    button.scene = ScriptScene::openOnce(nodes.boosterButtons[anchor].get(), "JRQ_道具模块_游戏内道具按钮.quendo",
        {
            { "道具未解锁按钮点击", explain },
            { "道具购买按钮点击", [this, type] { onTap(type); } },
            { "道具使用按钮点击", [this, type] { onTap(type); } },
            { "道具引导箭头位置", &button.arrow },
        });
    refreshButton(type);
}

void GamePropSystem::onTap(ItemType type)
{
    delegate.onClickButton(type);
    destoryButtonTip(type);
    destoryNoArrowTip();
    vibrateForTap();
}

void GamePropSystem::refreshButton(ItemType type)
{
    Button& button = buttons[type];
    // The board may set states before the button exists. They stay in the entry and take effect
    // when createButton() refreshes it.
    if (!button.scene)
        return;
    GamePropInfo info = delegate.getPropInfo(type);
    const bool isEmpty = !info.free && info.count < 1;
    if (isEmpty)
        info.picture.insert(info.picture.find(".png"), "_无余量");

    const ScriptScene& scene = button.scene;
    // A refresh therefore also ends the highlight of a tip.
    scene.set("P-是否启用提示", false);
    scene.set("P-道具余量", info.inUse ? 0 : info.count);
    scene.set("P-道具图片Plist", isEmpty ? emptyBoosterSheet : boosterSheet);
    scene.set("P-道具图片名", info.picture);
    scene.set("P-道具是否解锁", info.unlocked);
    scene.set("P-道具状态", info.free ? "免费" : isEmpty ? "无余量" : "有余量");
    scene.run(initializeButton);
    // Until the board has called setPropBtnEnable() neither step is run, and the button keeps the
    // look of its initialization.
    if (button.isEnabled)
        scene.run(*button.isEnabled ? "启用按钮" : "禁用按钮");
    // A booster the player has not unlocked gets no overlay, even if the board has locked it.
    refreshOverlay(button, button.isLocked && info.unlocked);
}

void GamePropSystem::refreshOverlay(Button& button, bool visible)
{
    button.scene.set("P-是否禁止点击", visible);
    // The overlay is opened the first time it is needed and afterwards only shown or hidden.
    if (visible && !button.overlay)
        button.overlay = ScriptScene::open(button.scene.node(), "JRQ_道具模块_按钮组_禁止点击.quendo");
    if (button.overlay)
        button.overlay.node()->setVisible(visible);
}

void GamePropSystem::refreshButtons()
{
    for (ItemType type : inLevelBoosters)
        refreshButton(type);
}

void GamePropSystem::destoryButtons()
{
    for (auto& [type, button] : buttons) {
        // The overlay was opened on the button's node, so it closes first. The entries stay in the
        // map, and isLocked and isEnabled carry over to the next createButtons().
        button.overlay.close();
        button.scene.close();
        button.arrow = nullptr;
    }
    banner.close();
    for (const char* file : { boosterSheet, "JRQ_道具模块_Group499.png", "JRQ_道具模块_弹框_小.png" })
        _LibTexture.removeTexture(file, true);
}

void GamePropSystem::setPropLocked(ItemType type, bool locked)
{
    // exchange() returns the old value, so the button is redrawn only when the lock really
    // changes.
    if (std::exchange(buttons[type].isLocked, locked) != locked)
        refreshButton(type);
}

void GamePropSystem::setPropBtnEnable(ItemType type, bool enabled)
{
    buttons[type].isEnabled = enabled;
    refreshButton(type);
}

vestra::Vec2 GamePropSystem::getPropTipWorldPos(ItemType type) const
{
    // Looked up with find(), since the indexing operator would add an entry and cannot be used in
    // a const method.
    const auto button = buttons.find(type);
    return kivutils::worldPosition(button == buttons.end() ? nullptr : button->second.arrow.get());
}

// --- Tips -------------------------------------------------------------------------------------------------------------

void GamePropSystem::showPropBanner(ItemType type)
{
    banner.close();
    const GamePropInfo info = delegate.getPropInfo(type);
    if (info.unlocked)
        return;
    banner = ScriptScene::open(nodes.popupLayer.get(), feedbackFile, { { feedbackEnded, [this] { banner.close(); } } });
    banner.set("P-道具解锁关卡数", info.unlockLevel);
    banner.run("未解锁提示");
}

void GamePropSystem::onTimeChange(int secondsLeft)
{
    // The first tick after a reset begins the interval. With a mark of 100 and an interval of 15,
    // the next offer is due at 85.
    if (rotation.mark == 0)
        rotation.mark = secondsLeft;
    if (secondsLeft == endOfClockTip)
        return destoryButtonTip(ItemType::Clock);
    if ((secondsLeft == firstClockTip || secondsLeft == secondClockTip) && isUnlocked(ItemType::Clock)) {
        // Moves the turn to the clock, so the rotation goes on with the booster after it. Creating
        // the tip resets the mark to 0, which makes the check below end this tick.
        rotation.index = std::ranges::find(inLevelBoosters, ItemType::Clock) - inLevelBoosters.begin();
        createButtonTip(ItemType::Clock);
    }
    if (rotation.mark - secondsLeft < rotation.interval)
        return;

    // The clock has its own fixed times and is passed over here. The loop needs at least one other
    // booster in the list to end.
    do
        rotation.index = (rotation.index + 1) % inLevelBoosters.size();
    while (inLevelBoosters[rotation.index] == ItemType::Clock);
    const ItemType next = inLevelBoosters[rotation.index];
    rotation.interval = boosterOf(next).tipSeconds;
    if (isUnlocked(next))
        createButtonTip(next);
}

void GamePropSystem::createButtonTip(ItemType type)
{
    // A touch that closes the bubble also reaches what lies below it.
    const auto letTouchesThrough = [](const ScriptCall& call) {
        if (auto* close = dynamic_cast<quendo::KIVNodeButton*>(call.node))
            close->setSwallowsTouches(false);
    };
    // Only one bubble is shown at a time, and the old highlights must be off before the new one is
    // turned on.
    destoryAllButtonTip();
    highlight(type, true);
    bubble = ScriptScene::open(nodes.popupLayer.get(), "JRQ_道具模块_游戏内道具使用提示.quendo",
        { { "提示气泡关闭按钮点击", [this] { bubble.close(); } }, { "绑定节点", "提示气泡关闭按钮", letTouchesThrough } });
    bubble.run("绑定按钮节点");
    bubble.set("P-道具类型", boosterOf(type).name);
    bubble.run("游戏内道具提示更新");
}

void GamePropSystem::highlight(ItemType type, bool on)
{
    // Locked boosters are never highlighted, but turning a highlight off is let through for them
    // as well.
    if (on && !isUnlocked(type))
        return;
    const ScriptScene& scene = buttons[type].scene;
    scene.set("P-是否启用提示", on);
    scene.run(initializeButton);
}

void GamePropSystem::destoryButtonTip(ItemType type)
{
    bubble.close();
    highlight(type, false);
}

void GamePropSystem::destoryAllButtonTip()
{
    for (ItemType type : inLevelBoosters)
        destoryButtonTip(type);
    // Keeps whose turn it is and resets the rest: the interval is 15 again and the mark 0, so the
    // next tick starts a new wait.
    rotation = { .index = rotation.index };
}

void GamePropSystem::createNoArrowTip()
{
    constexpr ItemType helpful[] = { ItemType::Hammer, ItemType::Refresh, ItemType::MagicBar };
    destoryNoArrowTip();
    // The hint appears if at least one of the three is unlocked. An earlier hint is closed in
    // either case.
    if (std::ranges::none_of(helpful, [this](ItemType type) { return isUnlocked(type); }))
        return;
    stuckTip = ScriptScene::open(nodes.popupLayer.get(), feedbackFile, { { feedbackEnded, [this] { destoryNoArrowTip(); } } });
    // The banner opens the same scene file, so the suffix gives the hint a name of its own.
    if (stuckTip)
        stuckTip.node()->setName(std::string(feedbackFile) + "_卡住提示");
    stuckTip.run("道具使用提示");
    for (ItemType type : helpful)
        highlight(type, true);
}

void GamePropSystem::destoryNoArrowTip()
{
    stuckTip.close();
    // The delegate is told even when no hint was open, for instance on each tap. It must not
    // create the hint from this call, because createNoArrowTip() comes through here first and
    // would never end.
    delegate.onDestoryNoArrowTip();
}

}
