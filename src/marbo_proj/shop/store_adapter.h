// Connects the shop with the game: it buys products, turns them into coins, lives and boosters, and keeps the shop tab's page.
#pragma once

#include "src/marbo_proj/features/features.h"
#include "src/marbo_proj/features/module.h"
#include "src/marbo_proj/shop/shop_system.h"

namespace z5 {

class z5StoreAdapter : public z5Module, public IAPStoreFeature, public PurchaseLayerControlDelegate {
public:
    void createSubSystems(bool /*replayMode*/) override { FeatureLocator::getInstance()->addFeature<IAPStoreFeature>(this); }
    void prepareData() override;
    std::vector<std::string> getPreloadRes() override { return { "shop.plist", "themes.plist" }; } // The tab opens in one frame.
    void setPosNodes(const z5PosNodes& nodes) override;
    void preparePurchase() override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    static std::string getDebugLog();

    // --- IAPStoreFeature ----------------------------------------------------------------------------------------------
    void showPurchaseLayer() override;
    void showPurchaseLayerOn(vestra::Node* parent) override;
    void showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>&, float) override;

    // --- PurchaseLayerControlDelegate ---------------------------------------------------------------------------------
    int getCoin() override { return z5DataCenter::getInstance()->getCoin(); }
    double getUTC() override;
    void saveData() override { z5DataCenter::getInstance()->saveDataDelay(); }
    void gotoMainTab() override { feature<INavigatorFeature>().jumpToTab(z5NavTabType::home); }
    void startPurchase(const std::string& productId, vestra::Node* parent, std::function<void(bool)> completion) override;
    vestra::Vec2 getPos4MetaGame() override;
    vestra::Vec2 getPos4LifeColl() override;
    vestra::Vec2 getPos4CoinColl() override;
    void tryShowVideoAD(Callback rewarded, Callback failed, Callback noVideo) override;
    void onGameCoinApplyByFree(int count) override;
    void onGameCoinApplyByAD(int count) override;

private:
    void showTabPage();
    CShopSystem& shop() { return *CShopSystem::create(this); }

    vestra::Weak<vestra::Node> pageNode, popupNode;
    vestra::Weak<IAPCtlShopUI> tabPage;
    std::set<std::string> oneTimeProducts;
    bool itemsDirty = false; // The tab's page still shows a one-time product that has been bought.
    vestra::Lifetime lifetime;
};

using z5StoreTab = z5StoreAdapter; // The tab has nothing but this adapter.

}
