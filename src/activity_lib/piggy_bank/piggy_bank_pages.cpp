/*
 * Drives the two scenes of the bank from one shared PBSystemData. The entry shows the coins and
 * whether the bank is full, and a tap on it opens the purchase page. Variables are set before the
 * label that uses them is run, and taps come back through the rows of the script table. The page
 * registers itself as the data's sale, and the callback of the payment ends in
 * resetAfterPurchase().
 */
#include "src/activity_lib/piggy_bank/piggy_bank_pages.h"

#include "src/activity_lib/pages/effects.h"

namespace actlib {

PBCtlEntry::PBCtlEntry(PBSystemData* data) : data(data)
{
    scene = ScriptScene::open(node, data->conf->getEntryResName(),
        {
            { "点击", [this] { showDetailPage(); } },
            { "收集完成", [this] { callIfSet(std::exchange(collected, nullptr)); } },
        });
    centreInParent(scene.node());
    refresh();
}

void PBCtlEntry::refresh() const
{
    scene.set("P-tIsFull", data->isFull() ? "1" : "0");
    scene.set("P-tCoinCnt", data->userData.coins.get());
}

void PBCtlEntry::showCollectAnim(int coins, Done done)
{
    // An animation that is still under way gives up its callback here, so that its caller is
    // answered and not forgotten. Without a scene no end would ever be reported, so nothing is
    // kept and the new callback is called at once.
    callIfSet(std::exchange(collected, scene ? done : nullptr));
    if (!scene)
        return callIfSet(done);
    scene.set("P-tWillFull", data->isFull() ? "1" : "0");
    scene.set("P-tCoinsCntCollecting", coins);
    refresh();
    scene.run("收集");
    playSound("Act_coinpiggy_collect");
}

void PBCtlEntry::showDetailPage() const
{
    if (vestra::Node* parent = data->delegate->getActivityScene(); !ActivityPage::isAnyOpenOn(parent))
        vestra::makeRef<PBCtlDetailPage>(data)->showAt(parent);
}

PBCtlDetailPage::PBCtlDetailPage(PBSystemData* data) : data(data) { data->sale = this; }

void PBCtlDetailPage::showAt(vestra::Node* parent)
{
    open(parent, data->conf->getDetailPageResName(),
        {
            { "绑定程序节点", "购买按钮位置", &buyButton },
            { "点击关闭", [this] { onCloseClicked(); } },
            { "点击购买", [this] { onBuyClicked(); } },
        });
    const StepParams_PiggyBank step = data->step();
    scene.set("P-tCosts", step.cost);
    scene.set("P-tCoinsGot", data->userData.coins.get());
    scene.set("P-tCoinsTotal", step.capacity);
    scene.set("P-tDiscount", step.discount);
    scene.set("P-tHint1", step.hint1);
    scene.run("初始化");
}

void PBCtlDetailPage::onCloseClicked()
{
    close();
    data->delegate->onReleaseWindowRes();
}

// The payment outlasts the scene. Its callback holds this page, and so the coins that are being paid for.
void PBCtlDetailPage::onBuyClicked()
{
    // Read while the scene still stands, since the coins start their flight after it has closed.
    data->flyCoinPos = worldPlaceOf(buyButton.get());
    scene.run("关闭");
    closeAfter(1);
    const StepParams_PiggyBank step = data->step();
    data->delegate->userWantToBuy(step.iapId, step.cost, data->userData.coins, data->getPiggyBankSteps(),
        [page = vestra::RefPtr(this)] { page->data->resetAfterPurchase(); }, {});
}

}
