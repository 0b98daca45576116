// Hosts the gold offer, and keeps it from players who have just bought something else.
#pragma once

#include "src/activity_lib/gold_purchase/gold_purchase_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The offer's system decides when its entry shows and reports that through the private delegate;
// the adapter adds the slot, the purchase and the pause after other purchases.
class GoldPurchaseAdapter : public ActBaseDelegateImpl, private GoldPurchaseDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void onNodesSet() override { system->setNodes({ slot.get(), getActivityScene() }); }
    // Used without a test for emptiness, so it relies on a `setUp()` that returned true.
    void check() override { system->checkAndSetActivityTime(); }

private:
    bool hasOpenPage() override { return system->isShowing(); }
    // The product id is ignored, because the host has a purchase call of its own for this offer.
    void purchase(const std::string&, Bought done) override { host().onPurchaseGoldPurchase(std::move(done)); }

    // --- GoldPurchaseDelegate ---------------------------------------------------------------------------------------------
    void onPurchase(Bought done) override { buy({}, std::move(done)); }
    void onShowEntrance() override { placeSlot(); }
    void onHiddeEntrance() override { removeSlot(); }
    // Naming the base class keeps this override from calling itself.
    void onReleaseWindowRes() override { ActBaseDelegateImpl::onReleaseWindowRes(); }
    bool canActive() override;
    void showRewardsView(const std::map<std::string, int>& rewards, vestra::Vec2 from) override;
    int getLevelID() override { return getMaxLvId(); }

    // Empty until `setUp()` has loaded a config. It is given a reference to this adapter and, as a
    // member, ends with it.
    std::optional<GoldPurchaseSystem> system;
};

}
