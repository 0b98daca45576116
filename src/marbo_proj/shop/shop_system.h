// The entry to the shop. It owns the purchase history, and makes the shop page and the banner of bundles.
#pragma once

#include "src/marbo_proj/shop/purchase_history.h"

namespace z5 {

class IAPCtlShopBannerUI;
class IAPCtlShopUI;

class CShopSystem {
public:
    static CShopSystem* create(PurchaseLayerControlDelegate* host); // Only the first call makes one; later ones return it.
    explicit CShopSystem(PurchaseLayerControlDelegate* host) : delegate(host), history(host) { }

    Impl_data_InAppPurchase* getData() { return &history; }

    // The parent owns what these return. Without a parent they return null.
    IAPCtlShopUI* createShop2View(vestra::Node* parent, bool isPopup);
    IAPCtlShopBannerUI* createShopBanner2View(vestra::Node* parent);

private:
    vestra::Watched<PurchaseLayerControlDelegate> delegate;
    Impl_data_InAppPurchase history;
};

}
