// Connects the lives with the coins, the shop, the guild's gifts and the analytics, and offers them to the rest of the game.
#pragma once

#include "src/marbo_game/common/life_price.h"
#include "src/marbo_proj/features/module.h"
#include "src/marbo_proj/lives/life_system.h"

namespace z5 {

// Holds no number of lives itself: reads and changes go through lives() to the one LifeSystem.
// LifeDelegate is a private base, so code outside cannot turn this object into a delegate;
// prepareData() does so from within when it passes this object on.
class z5LifeAdapter : public z5Module, public ILifeFeature, private LifeDelegate {
public:
    // Registers during construction, so other features can find the lives before prepareData() has
    // run.
    z5LifeAdapter() { FeatureLocator::getInstance()->addFeature<ILifeFeature>(this); }

    void prepareData() override;
    void setUp() override { lives().setLeastLifeCountsZero(); }
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // --- ILifeFeature -------------------------------------------------------------------------------------------------
    LifeInfo getLifeInfo() override;
    int getLifeCount() override { return lives().getLifeCounts(); }
    int getMaxLifeCount() override { return lives().getMaxLifeCounts(); }
    int getLifeSeconds() override { return lives().getInfinityLifeTime(); }
    std::string getToNextLifeTimeStr() override { return lives().getNextLifeTimeString(); }
    vestra::Vec2 getLifeBarWorldPos() override { return lives().getBarWorldPos(); }

    void addLifeCount(int count, z5GameEventPlacement placement) override;
    void addFullLifeCount(z5GameEventPlacement placement) override;
    void addLifeSecond(int seconds, z5GameEventPlacement placement) override;
    // Takes the same way as the delegate's callback, so gifts accepted elsewhere in the game are
    // booked and reported alike.
    void receiveLifeCounts(int count) override { getFriendGiftLifeCounts(count); }
    void onGameOver(bool isFail, bool isBreak) override;

    void setMaxLifeCounts(int count) override { lives().setMaxLifeCounts(count); }
    void setRecoverLifeTime(int seconds) override { lives().setRecoverLifeTime(seconds); }
    void setMaxLifeCountsDefault() override { lives().setMaxLifeCountsDefault(); }
    void setRecoverLifeTimeDefault() override { lives().setRecoverLifeTimeDefault(); }

    void showMoreLifeLayer(vestra::Node* parent) override { lives().showMoreLifeLayer(parent); }
    void updateCoins() override { lives().updateLifeCoins(); }

private:
    // --- LifeDelegate -------------------------------------------------------------------------------------------------
    vestra::Node* getPopupNode() override { return popupNode.get(); }
    void showFullScreenWarningBanner(const std::string& timeline) override;
    int getGameCoins() override { return z5DataCenter::getInstance()->getCoin(); }
    void addGameCoins(int count) override;
    int moreLifeCostCoin() override { return lifeRefillPrice; }
    bool isHavePurchaseLayer() override { return true; }
    void showPurchaseLayer() override { feature<IAPStoreFeature>().showPurchaseLayer(); }
    void showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers) override;
    // The life bar asks for this at each refresh, about once a second, to fill its badge, so it
    // has to stay cheap.
    int friendGiftLifeCounts() override;
    void getFriendGiftLifeCounts(int count) override;
    // Can arrive in the middle of a mere read of the lives, because that is when due lives are
    // credited. The count and the next due time are already updated by then, so reading them again
    // from here does not credit twice.
    void lifeRecoveryNotify(int count) override;
    void lifeDonateNotify(int count) override;
    void lifePurchaseNotify(int count) override;
    // One change can ask for this twice, first for lives that had come due and then for the change
    // itself. That is why a delayed save fits here better than an immediate one.
    void saveData() override { z5DataCenter::getInstance()->saveDataDelay(); }

    static LifeSystem& lives() { return *LifeSystem::getInstance(); }

    // The scene owns these nodes and may drop them while this object lives on, so they are held
    // weakly and can be null. They are also null until setPosNodes() has been called.
    vestra::Weak<vestra::Node> popupNode, barAnchor;
};

}
