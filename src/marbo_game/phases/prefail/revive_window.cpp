/*
 * Opens a scripted window for a ReviveOffer and fills in its variables. `open` adds its own
 * handlers to the owner's button table, lets the wallet add its entries and then hands the whole
 * table to the scene. The window neither charges coins nor grants a revive: that is left to the
 * handlers that the owner passed in.
 */
#include "src/marbo_game/phases/prefail/revive_window.h"

#include "platform/engine/widget/control.h"

using kivutils::ScriptCall;
using kivutils::ScriptScene;
using vestra::Control;

namespace z5 {

namespace {

const char* reasonText(FailReason reason)
{
    switch (reason) {
    case FailReason::noSpace: return "空间不足";
    case FailReason::noSpaceInDropMode: return "下落关卡空间不足";
    case FailReason::noTime: return "时间不足";
    default: return "";
    }
}

void describeOffer(const ScriptScene& scene, const ReviveOffer& offer)
{
    scene.set("P-复活原因", reasonText(offer.failReason));
    scene.set("P-时间增加量", ReviveOffer::timeBonus);
    // The variable switches on a cover over the button, hence the negation. With canAddBottle
    // alone in the mask, the free button is covered, the coin button is not, and the board does
    // not count as full.
    scene.set("P-是否启用免费按钮屏蔽层", !offer.forFree());
    scene.set("P-是否已放满", offer.isBoardFull());
}

void setReliveZappetVars(const ScriptScene& buttons, const ReviveOffer& offer)
{
    describeOffer(buttons, offer);
    buttons.set("P-按钮数", 2);
    buttons.set("P-购买所需金币数", ReviveOffer::price);
    buttons.set("P-是否启用金币按钮屏蔽层", !offer.forCoins());
}

}

void ReviveWindow::open(vestra::Node* parent, const std::string& file, const ReviveOffer& offer, kivutils::ScriptTable table)
{
    auto showBanner = [this](const ScriptCall& call) { delegate.showPurchaseBanner(call.node); };
    // The handlers copy the offer, because a script may call them after `open` has returned, when
    // the reference may no longer hold the same values.
    table.insert(table.end(),
        {
            { "道具展示节点",
                [offer](const ScriptScene& display) {
                    display.set("P-道具数", 1);
                    describeOffer(display, offer);
                } },
            { "按钮组", [offer](const ScriptScene& buttons) { setReliveZappetVars(buttons, offer); } },
            { "绑定节点", "内购板位定位点", showBanner }, // The two windows spell the name differently.
            { "绑定节点", "内购版位定位点", showBanner },
            { "绑定节点", "显隐按钮", [this](const ScriptCall& call) { fadeWhileHeld(call.node); } },
        });
    window = ScriptScene::openOnce(parent, file, wallet.addTo(std::move(table), parent, countdownKey));
    // Set before the opening script runs, so that it starts with this offer's values.
    describeOffer(window, offer);
    window.run("道具购买弹窗初始化");
}

void ReviveWindow::close()
{
    // The script needs the scene, so it runs before the scene is closed.
    window.run("道具购买弹窗关闭");
    window.close();
}

// Holding the button lets the player look at the board behind the window.
void ReviveWindow::fadeWhileHeld(vestra::Node* button)
{
    auto* control = dynamic_cast<Control*>(button);
    // A null node or one that is not a Control ends here and gets no handler.
    if (!control)
        return;
    // Release inside, release outside and cancel all bring the window back. If one were missing
    // from the mask, a touch that ended that way would leave the window faded.
    control->addTarget(
        control,
        [scene = ScriptScene::of(window.node())](
            vestra::Ref*, int event) { scene.run(event == Control::TouchDown ? "弹窗渐隐" : "弹窗渐显"); },
        Control::TouchDown | Control::TouchUpInside | Control::TouchUpOutside | Control::TouchCancel);
}

}
