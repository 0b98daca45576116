/*
 * Picks the bundles on offer from the catalogue and the purchase history, and shows each as a page
 * of a horizontal PageView. createUI() opens the scene and builds the view in the area the script
 * binds. Each recorded purchase then picks the bundles anew and reloads from the first page.
 */
#include "src/marbo_proj/shop/views/shop_banner.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/marbo_game/common/scene_helpers.h"
#include "src/marbo_proj/shop/views/goods_cell.h"

namespace z5 {

IAPCtlShopBannerUI::IAPCtlShopBannerUI(PurchaseLayerControlDelegate& host, Impl_data_InAppPurchase& history)
    : delegate(&host)
    , purchaseData(&history)
{
    setCascadeOpacityEnabled(true);
}

void IAPCtlShopBannerUI::createUI()
{
    scene = openCentred(this, "shop_banner.quendo", { { "绑定显示区域", &displayArea } });
    scene.run("初始化");
    // Leaving here also skips the connection below, so showOffers() never runs without a page
    // view.
    if (!displayArea)
        return;
    vestra::SpriteFrameCache::getInstance()->addSpriteFramesWithFile("Z5P_商店模块2_图片资源.plist");
    const PageView::sDotCfg dots {
        .gap = 2,
        .y = 18,
        .selectedFrame = "Z5P_内购banner模块_通用_图标_滑动点_已选中.png",
        .unselectedFrame = "Z5P_内购banner模块_通用_图标_滑动点_未选中.png",
    };
    pageView = PageView::create(displayArea->getContentSize(), dots, { .keepAllPages = true, .horizontal = true });
    pageView->setDelegate(this);
    displayArea->addChild(pageView.get());
    showOffers();
    // A shop that opens above the banner may sell one of its one-time bundles, too.
    purchases = purchaseData->onPurchased.connect([this] { showOffers(); });
}

void IAPCtlShopBannerUI::showOffers()
{
    // Must be set before the reload, which asks pageCellAtIndex() for pages by their index in this
    // list.
    shownBundles = bannerOffers(IAPConf::getInstance()->getAllGoodsBundle(), purchaseData->getPidsPurchased());
    pageView->reloadData(static_cast<int>(shownBundles.size()), 0);
}

vestra::RefPtr<PageViewCell> IAPCtlShopBannerUI::pageCellAtIndex(PageView* view, int index)
{
    // The cell has nothing to do after a purchase, because onPurchased rebuilds the pages.
    const auto cell = vestra::makeRef<IAPCtlShopItem>(shownBundles[index], delegate, [] {});
    cell->setCentre({ view->getContentSize().width / 2, view->getContentSize().height / 2 });
    return cell;
}

}
