// Hosts the offer to remove the ads. It is the one activity that can also be opened in a level.
#pragma once

#include "src/activity_lib/no_ads/no_ads_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The offer's system is a plain member that lives as long as the adapter. It asks for the slot,
// the purchase and the rewards through the private delegate.
class SimpleNoAdsAdapter : public ActBaseDelegateImpl, private SimpleNoAdsDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    // There is no config file to load here, so nothing can fail.
    bool setUp() override { return true; }
    void onNodesSet() override;
    // Below the level set in its sheet the entry is removed, even if it was there before.
    void check() override { getMaxLvId() >= numberSetting("level") ? offer.checkEntrance() : offer.removeEntry(); }
    void popup(Outcome done) override;
    bool isPurchased() override { return offer.isPurchasedOK(); }
    // The caller supplies the parent, so the page is not tied to the home page as the one from
    // `popup()` is.
    void showPurchasePage(vestra::Node* parent, Done closed) override { offer.showPopViewOnParent(parent, std::move(closed)); }

private:
    bool hasOpenPage() override { return offer.isShowing(); }
    void purchase(const std::string&, Bought done) override { host().onPurchaseNoAds(std::move(done)); }

    // --- SimpleNoAdsDelegate ----------------------------------------------------------------------------------------------
    void onPurchase(Bought result) override { buy({}, std::move(result)); }
    void onGetReward(const Rewards& rewards, vestra::Vec2 from, bool onMain, Done done) override;
    void onShowEntrance() override { placeSlot(); }
    void onHiddenEntrance() override { removeSlot(); }
    void onUnloadWindowRes() override { onReleaseWindowRes(); }
    void onPopupShow() override;

    // The base classes are constructed before this member, so the delegate it receives already
    // exists.
    SimpleNoAdsSystem offer { *this };
};

}
