/*
 * Runs the gold offer on screen, from the entry button through the popup to the payment.
 * checkAndSetActivityTime stores the present window, whose end drives both countdowns and whose
 * start is saved as the time of purchase. That saved start is what isActive later measures the
 * interval from. The nodes must be set before an entry or popup is opened.
 */
#include "src/activity_lib/gold_purchase/gold_purchase_system.h"

#include "platform/store/batch.h"
#include "src/activity_lib/framework/saving/stored.h"
#include "src/activity_lib/pages/effects.h"

#include <fmt/core.h>

using actlib::ActivityPlatform;
using actlib::ActivityUtils;
using actlib::ScriptCall;
using actlib::ScriptScene;

namespace {

// The start of the window in which the offer was last bought.
actlib::Stored<double> lastGoldPurchase() { return actlib::Stored<double>("GoldPurchaseLastPurchaseTime"); }

}

bool GoldPurchaseSystem::isActive() const
{
    constexpr double latestStamp = 1e11;
    const actlib::Stamp now = ActivityUtils::getUTC();
    const double last = lastGoldPurchase();
    // A stamp that is not positive, too large or too far ahead counts as no purchase, so a damaged
    // value cannot block the offer. The bounds also have to hold before the double is cast to a
    // Stamp.
    const bool isKnown = last > 0 && last < latestStamp && !ActivityPlatform::get().isTooFarAhead(last, now);
    return delegate.getLevelID() >= offer.activeLv && delegate.canActive() && offer.windowAt(now)
        && offer.isIntervalSatisfied(isKnown ? static_cast<actlib::Stamp>(last) : 0, now);
}

void GoldPurchaseSystem::checkAndSetActivityTime()
{
    const std::optional<GoldOffer::Window> present = offer.windowAt(ActivityUtils::getUTC());
    if (!present || !isActive())
        return removeEntry();
    // The exchange comes first, so the new window is stored even if the entry stays, and
    // createEntryButton then counts down to the new end. An entry whose window has not changed is
    // kept.
    if (std::exchange(window, *present).end != present->end || !entry)
        createEntryButton();
    delegate.onShowEntrance();
}

void GoldPurchaseSystem::removeEntry()
{
    delegate.onHiddeEntrance();
    entryCountdown = nullptr;
    entry.close();
}

void GoldPurchaseSystem::createEntryButton()
{
    entry.close();
    entry = ScriptScene::open(nodes.entryParent.get(), "特别黄金活动_活动入口.quendo",
        {
            { "showBtn", [this] { showPurchaseWindow(); } },
            { "lbTimer", [this](const ScriptCall& call) { entryCountdown = countDownIn(call.node, [this] { removeEntry(); }); } },
        });
    actlib::centreInParent(entry.node());
    entry.run("初始化");
}

GoldPurchaseSystem::Countdown GoldPurchaseSystem::countDownIn(vestra::Node* label, const actlib::Done& finished) const
{
    const auto countdown = vestra::makeRef<CountdownLabel>();
    countdown->init(label, window.end);
    // Set before the start, so that it is in place however soon the countdown ends.
    countdown->setFinishCallback(finished);
    countdown->start();
    return countdown;
}

void GoldPurchaseSystem::showPurchaseWindow()
{
    // A second tap must not replace the open popup.
    if (popup)
        return;
    const auto close = [this] { closePurchaseWindow(); };
    popup = ScriptScene::open(nodes.windowParent.get(), "特别黄金活动_活动弹窗.quendo",
        {
            { "lbTimer", [this, close](const ScriptCall& call) { windowCountdown = countDownIn(call.node, close); } },
            { "rewardsNode", &rewardsNode },
            { "buyBtn", [this] { handlePurchase(); } },
            { "closeBtn", close },
        });
    // An offer without coins shows 0.
    const auto coins = offer.rewards.find("coin");
    popup.set("P-标题", offer.title);
    popup.set("P-价格", fmt::format("${:.2f}", offer.discountPrice));
    popup.set("P-原价", fmt::format("${:.2f}", offer.originalPrice));
    popup.set("P-金币数", coins != offer.rewards.end() ? coins->second : 0);
    popup.run("初始化");
    popup.run("动画_进入");
}

// The payment may take longer than the window and the popup last.
void GoldPurchaseSystem::handlePurchase()
{
    // Further taps are ignored until the payment answers. After a failed one the popup stays and
    // the player can try again.
    if (std::exchange(purchasing, true))
        return;
    // The window's start and the place of the rewards are taken now, because by the time of the
    // answer another window may be stored and the popup may be gone.
    delegate.onPurchase(lifetime.guard([this, start = window.start, from = actlib::worldPlaceOf(rewardsNode.get())](bool bought) {
        purchasing = false;
        if (!bought)
            return;
        closePurchaseWindow();
        removeEntry();
        // showRewardsView pays before it returns, so the batch keeps the purchase time and the
        // rewards together.
        const kv::Batch together;
        lastGoldPurchase().set(static_cast<double>(start));
        delegate.showRewardsView(offer.rewards, from);
    }));
}

void GoldPurchaseSystem::closePurchaseWindow()
{
    // The close button, the countdown and a finished purchase all lead here. The check lets the
    // host release its resources once for each popup.
    if (!popup)
        return;
    windowCountdown = nullptr;
    popup.close();
    delegate.onReleaseWindowRes();
}
