/*
 * Shows the coming steps of the ladder on three boards and leads a claim from the tap to the next
 * unlocked board. showAt() opens the page and then builds a board for each holder that the page
 * filled in. A tap on a buy button goes through onBuy() to the system, and once that reports
 * success, showClaim() runs a timed sequence: rewards float, the boards shift by one, and a new
 * last board is made. isClaiming bars further claims until that sequence is over.
 */
#include "src/activity_lib/endless_energy/endless_energy_window.h"

#include "platform/engine/action/interval_actions.h"
#include "platform/engine/object/callbacks.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/reward_float.h"
#include "src/kiv_core/text.h"

using vestra::Node;

namespace actlib {

void EndlessEnergyUI::showAt(Node* parent, Done closed)
{
    const ScriptTable table {
        { "倒计时标签", [this](const ScriptCall& call) { system->showTimeLeftIn(call.node); } },
        { "BoardNd1", &holders[0] },
        { "BoardNd2", &holders[1] },
        { "BoardNd3", &holders[2] },
        { "closeBtn", [this] { onClose(); } },
    };
    // The callback is stored only once the page is open. On failure it is called at once, so the
    // caller is not left waiting for a window that never appeared.
    if (!open(parent, "ee_主界面.quendo", table))
        return callIfSet(closed);
    windowCloseFunc = std::move(closed);
    scene.run("初始化");
    for (size_t slot = 0; slot < boardCount; slot++)
        boards[slot] = makeBoard(slot);
    scene.run("进入");
}

EndlessEnergyUI::Board EndlessEnergyUI::makeBoard(size_t slot)
{
    if (!holders[slot] || !system)
        return {};
    // Slots count from 0 and steps ahead from 1, so slot 0 shows stepAhead(1), the very step that
    // onBuy() claims.
    const EndlessEnergyModel::ItemCfg step = system->stepAhead(static_cast<int>(slot) + 1);
    // The script numbers its places from 1, and a number beyond the items is passed over: with two
    // items, place 3 stays empty. The items are copied because the step ends with this method.
    const auto fillPlace = [this, items = step.items](const ScriptCall& call) {
        if (const int number = kivcore::leadingInt(call.value); number >= 1 && number <= std::ssize(items))
            showItem(call.node, items[number - 1]);
    };
    Board board { Node::create() };
    board.carrier->setCascadeOpacityEnabled(true); // It comes and goes with the page.
    holders[slot]->addChild(board.carrier.get());
    board.scene = ScriptScene::open(
        board.carrier.get(), "ee_购买面板.quendo", { { "绑定物品", fillPlace }, { "buyBtn", [this] { onBuy(); } } });
    centreInParent(board.scene.node());
    board.scene.set("P-物品数", step.items.size());
    board.scene.set("P-免费", step.isFree);
    board.scene.set("P-价格", "$" + step.priceText);
    board.scene.set("P-已解锁", slot == 0);
    board.scene.run("初始化");
    return board;
}

void EndlessEnergyUI::showItem(Node* holder, const Item& item)
{
    // The button outlasts this call, so the name is copied. The plain pointer to the delegate is
    // good only as long as the system, hence the guard on the system.
    const auto explain = vestra::guard(system.get(), [host = &system->delegate, prop = item.name] { host->showItemInfo(prop); });
    ScriptScene shown = ScriptScene::open(holder, "ee_物品.quendo", { { "infoBtn", [explain] { explain(); } } });
    shown.detach();
    centreInParent(shown.node());
    const RewardCollectFloatAnim::InputParams look = RewardCollectFloatAnim::paramsOf(item.name, std::to_string(item.count));
    shown.set("P-图集", look.atlas);
    shown.set("P-图片", look.texture);
    shown.set("P-数量", item.count);
    shown.set("P-显示数量", item.showCount);
    shown.set("P-可以点击", item.clickable);
}

void EndlessEnergyUI::onBuy()
{
    if (isClaiming || !system)
        return;
    if (system->delegate.getLeftTime() < 0) {
        if (!endTip)
            endTip = ScriptScene::open(scene.node(), "ee_活动结束提示");
        return endTip.run("提示");
    }
    // Set before the call: if the answer came during it, setting the flag afterwards would undo
    // the release after a failed payment.
    isClaiming = true;
    // The step is read before the claim begins, so showClaim() gets the one that was paid for,
    // even when the system has moved on.
    system->claimNextStep(vestra::guard(this, [this, step = system->stepAhead(1)](bool paid) {
        isClaiming = paid;
        if (paid)
            showClaim(step);
    }));
}

void EndlessEnergyUI::showClaim(const EndlessEnergyModel::ItemCfg& step)
{
    floatRewards(step.items);
    boards[0].scene.run(step.isFree ? "免费完成" : "付费完成");
    // The order of the delays matters, as boards[0] changes its meaning on the way. At 0.17 it is
    // the claimed board, at 0.5 the boards shift, and at 0.7 it is the next step, whose move of
    // 0.1 seconds is then done.
    after(0.17F, "playBtnAnim", [this] { boards[0].scene.run("退出"); });
    after(0.5F, "playBoardExitAnim", [this] { moveBoardsUp(); });
    after(0.7F, "moveBoard", [this] { boards[0].scene.run("开锁"); });
    after(1.4F, "openLock", [this] { isClaiming = false; });
}

// The window takes no taps until the card packs among the rewards have been opened.
void EndlessEnergyUI::floatRewards(const std::vector<Item>& items)
{
    std::vector<RewardCollectFloatAnim::InputParams> looks;
    for (const Item& item : items)
        looks.push_back(RewardCollectFloatAnim::paramsOf(item.name, std::to_string(item.count)));
    scene.set("P-阻挡点击", true);
    RewardCollectFloatAnim::playAt(scene.node(), worldPlaceOf(holders[0].get()), looks, vestra::guard(this, [this] {
        if (system)
            system->delegate.popupStashCardPack(vestra::guard(this, [this] { scene.set("P-阻挡点击", false); }));
    }));
}

void EndlessEnergyUI::moveBoardsUp()
{
    if (Node* claimed = boards[0].carrier.get())
        claimed->removeFromParent();
    // Going upwards, each slot is read before it is overwritten. With steps 5, 6 and 7 on show, 6
    // and 7 move to the first two slots, and the last is then made anew for step 8.
    for (size_t slot = 0; slot + 1 < boardCount; slot++) {
        boards[slot] = boards[slot + 1];
        if (Node* carrier = boards[slot].carrier.get()) {
            changeNodeParent(carrier, holders[slot].get());
            carrier->runAction(vestra::MoveTo::create(0.1F, {}));
        }
    }
    boards.back() = makeBoard(boardCount - 1);
    boards.back().scene.run("进入");
}

void EndlessEnergyUI::onClose()
{
    boards = {}; // Their buttons answer no more.
    scene.run("退出");
    closeAfter(0.34F);
    if (system)
        system->delegate.onReleaseWindowRes();
    // The callback is taken out before it is called, so a second tap on the close button cannot
    // call it again.
    callIfSet(std::exchange(windowCloseFunc, nullptr));
}

}
