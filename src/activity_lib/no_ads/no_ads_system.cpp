/*
 * Sells the removal of ads and hands out the coins that come with it. The entry opens the offer, a
 * purchase is recorded as both bought and owing coins, and the thank-you page settles that debt
 * when it is left. Because the debt is saved before the page opens, payOwedCoins() can settle it
 * at the next launch. Once the purchase is recorded, the entry goes and the offer no longer opens.
 */
#include "src/activity_lib/no_ads/no_ads_system.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"

using actlib::callIfSet;
using actlib::ScriptScene;

namespace {
constexpr float oneFrame = 1.F / 60;
constexpr const char* coinsWithPurchase = "800";
}

// The keys and their types must match those in writeData(), so a new field needs a line in both.
SimpleNoAdsSavedData::SimpleNoAdsSavedData() : SavedDocument("simple_NoAds_system_20250425")
{
    purchased = getBoolForKey("a1", false);
    lastShowLevel = getIntegerForKey("a2", 0);
    popupCount = getIntegerForKey("a3", 0);
    owesCoins = getBoolForKey("a4", false);
}

void SimpleNoAdsSavedData::writeData()
{
    setBoolForKey("a1", purchased);
    setIntegerForKey("a2", lastShowLevel);
    setIntegerForKey("a3", popupCount);
    setBoolForKey("a4", owesCoins);
}

void SimpleNoAdsSystem::payOwedCoins() { payCoins({}, false, {}); }

void SimpleNoAdsSystem::setNoAdLastShowLv(int level)
{
    saved.lastShowLevel = level;
    saved.saveDataDelay(oneFrame);
}

// Can be called again whenever something changes: it removes the entry after a purchase and leaves
// one that is already there alone.
void SimpleNoAdsSystem::checkEntrance()
{
    if (saved.purchased)
        return removeEntry();
    if (entry)
        return;
    entry = ScriptScene::open(
        nodes.entryParent.get(), "NoAD免广告_活动入口.quendo", { { "免广告入口被点击", [this] { showPopViewOnMain({}); } } });
    actlib::centreInParent(entry.node());
    delegate.onShowEntrance();
    entry.run("展示页面");
}

void SimpleNoAdsSystem::removeEntry()
{
    entry.close();
    delegate.onHiddenEntrance();
}

void SimpleNoAdsSystem::showPopViewOnParent(vestra::Node* parent, Done done)
{
    if (saved.purchased || popup)
        return callIfSet(done);
    const auto decline = [this, done] {
        if (saved.purchased) // The popup is on its way out, and the success page will call back.
            return;
        dismissPopup();
        callIfSet(done);
    };
    // A refused purchase leaves the offer open and does not call back, so the player can try again
    // or close it. The parent is held weakly, as it may go while the purchase is pending.
    const auto answered = lifetime.guard([this, where = vestra::Weak(parent), done](bool bought) {
        if (bought)
            showResult(where.get(), done);
    });
    popup = ScriptScene::open(parent, "NoAD免广告_弹窗_购买界面.quendo",
        {
            { "点击免广告活动介绍关闭按钮", decline },
            { "点击永久免广告购买", [this, answered] { saved.purchased ? void() : delegate.onPurchase(answered); } },
            { "购买完成后退出动画播放完毕", [this] { dismissPopup(); } },
        });
    if (!popup)
        return callIfSet(done);
    popup.set("P-金币数", coinsWithPurchase);
    popup.run("免广告活动介绍");
    saved.popupCount++;
    saved.saveDataDelay(oneFrame);
    delegate.onPopupShow();
}

void SimpleNoAdsSystem::showResult(vestra::Node* parent, const Done& done)
{
    // Both flags are written at once, before any page changes. checkEntrance() relies on the first
    // to take the entry away.
    saved.purchased = saved.owesCoins = true;
    saved.saveDataNoDelay();
    checkEntrance();
    popup.run("购买完成后退出函数");

    const auto takeCoins = [this, onMain = parent && parent == nodes.popupParent.get(), done] {
        // The place has to be read before the page closes, because the anchor belongs to that
        // page.
        const vestra::Vec2 from = actlib::worldPlaceOf(coinAnchor.get());
        successPage.close();
        payCoins(from, onMain, done);
    };
    successPage = ScriptScene::open(parent, "NoAD免广告_界面_购买成功.quendo",
        { { "设置程序节点", "金币定位点", &coinAnchor }, { "点击继续按钮", takeCoins } });
    // Without a page to tap on, the coins are paid straight away.
    if (!successPage)
        return takeCoins();
    successPage.set("P-金币数", coinsWithPurchase);
    successPage.run("设置程序节点");
    successPage.run("展示页面_永久");
}

void SimpleNoAdsSystem::dismissPopup()
{
    popup.close();
    delegate.onUnloadWindowRes();
}

void SimpleNoAdsSystem::payCoins(vestra::Vec2 from, bool onMain, const Done& done)
{
    // Clearing the flag while testing it makes the debt payable once; a second call only calls
    // back.
    if (!std::exchange(saved.owesCoins, false))
        return callIfSet(done);
    // The batch spans both the cleared debt and the payment, which the delegate makes before it
    // returns.
    const kv::Batch together;
    saved.saveDataNoDelay();
    delegate.onGetReward({ { "金币", coinsWithPurchase } }, from, onMain, done);
}
