/*
 * Makes the shop's views and hands each the same host and purchase history, so a purchase made in
 * one is known to the others.
 */
#include "src/marbo_proj/shop/shop_system.h"

#include "platform/base/singleton.h"
#include "src/marbo_proj/shop/views/shop_banner.h"
#include "src/marbo_proj/shop/views/shop_page.h"

namespace z5 {

CShopSystem* CShopSystem::create(PurchaseLayerControlDelegate* host)
{
    // The host counts only in the first call; later calls ignore theirs.
    return os::singleton<CShopSystem>([host] { return new CShopSystem(host); });
}

IAPCtlShopUI* CShopSystem::createShop2View(vestra::Node* parent, bool isPopup)
{
    if (!parent || !delegate)
        return nullptr;
    const auto page = vestra::makeRef<IAPCtlShopUI>(*delegate, history, isPopup);
    // The local reference ends with this function, so the parent has to hold the page before its
    // plain pointer is returned.
    parent->addChild(page);
    page->createUI();
    return page;
}

IAPCtlShopBannerUI* CShopSystem::createShopBanner2View(vestra::Node* parent)
{
    if (!parent || !delegate)
        return nullptr;
    const auto banner = vestra::makeRef<IAPCtlShopBannerUI>(*delegate, history);
    // The middle of the parent, in the parent's own coordinates.
    banner->setPosition(parent->getContentSize().width / 2, parent->getContentSize().height / 2);
    parent->addChild(banner);
    banner->createUI();
    return banner;
}

}
