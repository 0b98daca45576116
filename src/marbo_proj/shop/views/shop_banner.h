// Up to three bundles to swipe through, under a window that asks for coins. It is centred on its origin.
#pragma once

#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/shop/offers.h"
#include "src/marbo_proj/shop/purchase_history.h"
#include "src/marbo_proj/shop/views/page_view.h"

namespace z5 {

class IAPCtlShopBannerUI : public vestra::Node, private PageViewDelegate {
public:
    IAPCtlShopBannerUI(PurchaseLayerControlDelegate& host, Impl_data_InAppPurchase& history);
    void createUI();

private:
    void showOffers();
    vestra::RefPtr<PageViewCell> pageCellAtIndex(PageView* view, int index) override;

    const vestra::Watched<PurchaseLayerControlDelegate> delegate;
    const vestra::Watched<Impl_data_InAppPurchase> purchaseData;
    GoodsList shownBundles;
    kivutils::ScriptScene scene;
    vestra::Weak<vestra::Node> displayArea;
    vestra::Weak<PageView> pageView;
    vestra::Connection purchases;
};

}
