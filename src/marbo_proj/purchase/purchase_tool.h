// The one way to buy a product of the product table. The caller gives the player the goods, inside its callback.
//
// Payment and goods are stored together, right after that callback, and only then is the store told that they were delivered.
#pragma once

#include "src/marbo_game/common/assets.h"
#include "src/marbo_proj/features/feature_locator.h"
#include "src/marbo_proj/purchase/product_config.h"
#include "src/marbo_proj/purchase/view_controller.h"

#include <optional>

namespace z5 {

// The platform's store. Unless a host registers one, every purchase succeeds at once and no money moves.
class IBillingService : public IFeature {
public:
    virtual void purchase(const std::string& /*productId*/, std::function<void(bool paid)> done) { done(true); }
    virtual void confirmDelivery(const std::string& /*productId*/) { } // A store refunds what is never confirmed.
};

struct z5PurchaseParams {
    bool purchasesEnabled = false;
};

struct z5OnePurchaseParams {
    std::string productId;
    bool showWaitingView = false;
    bool showResultLayer = false; // It only says thank you: the goods are stored before it opens.
    vestra::Weak<vestra::Node> parent; // Of these views; null is the running scene.
};

struct z5PurchaseResult {
    bool success = false;
    std::vector<iapProductConfig::ItemInfo> items;
    z5GameEventPlacement placement = z5GameEventPlacement::unreported;
};

class z5PurchaseTool {
public:
    using ResultCallback = std::function<void(const z5PurchaseResult&)>;

    // Where the player was when the purchase began.
    struct EventInfo {
        int level = 0;
        bool isInGame = false, isReviving = false, isSettling = false, isLaunching = false;

        int placementOf(const iapProductConfig::ProductInfo& product) const;
    };

    static z5PurchaseTool* getInstance();
    void setUp(const z5PurchaseParams& given) { params = given; }

    // Always answers; without success when the product is unknown or purchases are off.
    void startPurchase(const z5OnePurchaseParams& purchase, ResultCallback onResult, ResultCallback onResult2 = {});

    bool isIDExist(const std::string& productId) { return !getProduct(productId).productId.empty(); }
    const iapProductConfig::ProductInfo& getProduct(const std::string& productId); // An empty row while purchases are off.
    int getRewardCoinCount(const std::string& productId);
    static z5GameAssetType getPropTypeFromStr(const std::string& rewardName);

private:
    void deliver(const iapProductConfig::ProductInfo& product, const EventInfo& context, const ResultCallback& answer);
    void sendEvent(const iapProductConfig::ProductInfo& product, const EventInfo& context);

    z5PurchaseParams params;
    std::optional<iapProductConfig> products; // Read on first use.
    iapViewController views;
    vestra::Lifetime lifetime;
};

}
