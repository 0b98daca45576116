// The application's answers to the activities: rewards, videos and purchases, each with the activity's placement or product.
#pragma once

#include "src/marbo_proj/activities/manager_delegate.h"

namespace z5 {

// Implements what the activities may ask of the application, mostly by passing the question to the
// feature that owns the answer. Rewards are converted to assets and stored before a flight shows
// them, and purchases are mapped from activity and step to a product. The class holds no state but
// the nodes below, which the derived adapter fills in. It leaves the calls that belong to the
// module and the feature interface to that adapter.
class ActivityHost : public ActivityManagerDelegate {
public:
    // The delegate's own destructor is protected and not virtual, so an object can be deleted
    // through this class but not through ActivityManagerDelegate.
    virtual ~ActivityHost() = default;

    // True on every tab, not just home: the only test is that no level is showing.
    bool isInMainTabScene() override { return !feature<INavigatorFeature>().isInGameScene(); }
    int getMaxLevelID() override { return feature<IGamePlayFeature>().getMaxLevelID(); }
    void playMetaGame() override { tryEnterGame(); }
    void tryEnterGame() override { feature<IGamePlayFeature>().tryEnterGame(); }
    std::vector<std::string> getUnlockPreGameItem() override;
    std::vector<std::string> getUnlockInGameItem() override;
    bool isCardActivityActive() override { return feature<ICardFeature>().isCardActivityActive(); }
    void popupStashCardPack(const Done& done) override { feature<ICardFeature>().popupStashCardPack(done); }
    void afterOpenCardPacks(const Done& done) override { feature<ICardFeature>().afterOpenCardPacks(done); }
    void saveData() override;
    void saveDataNow() override;
    void onReleaseEntryRes(ActivityType type) override;
    void onReleaseWindowRes(ActivityType type) override;

    // `count` and `minutes` are independent; a call may grant pieces, time or both.
    void giveRewardToMetaGame(const std::string& name, int count, ActivityType type, int minutes) override;
    void giveRewardToCoin(const vestra::Vec2& from, int count, ActivityType type, Done done) override;
    // Takes minutes, but the asset is booked in seconds, so 15 becomes 900.
    void giveRewardToLife(int minutes, ActivityType type) override;
    void giveRewardToDoubleReward(int minutes, ActivityType type) override;
    // `amount` is a plain number or a time with a unit letter, and decides whether the timed asset
    // is used.
    void giveRewardSilently(const std::string& name, const std::string& amount, ActivityType type, bool popup) override;
    void flyRewardToMetaGame(AnimateGiveRewardParam reward) override;
    void flyCoinToMetaGame(AnimateGiveCoinParam coins) override;
    void mainPageShowPropFlyMask() override { feature<IMainTabFeature>().createOrUpdatePropFlyLayer({}); }
    vestra::Node* getPropsFlyEndPos() override { return propFlightEnd.get(); }
    vestra::Node* getNodeForLife() override { return lifeBar.get(); }
    void openBoxRewardCollect(OpenBoxRewardParam chest) override;

    bool hasVideo(ActivityType type) override;
    void showVideo(ActivityType type, Done onReward, Done onFail) override;

    // --- Purchases (activity_host_purchases.cpp) ----------------------------------------------------------------------
    void onPurchasePiggyBank(int tier, Bought done) override;
    void onPurchaseGoldPurchase(Bought done) override;
    void onPurchaseNoAds(Bought done) override;
    void onPurchaseTilePass(Bought done) override;
    void onPurchaseEndlessTreasure(ActivityType type, int index, Bought done) override;
    void onPurchasePromote(ActivityType type, int index, PromotePurchaseLevel level, Bought done) override;
    // For a caller that already has the product id; the window gets no parent node.
    void startPurchase(const std::string& productId, Bought done) override;
    float getTotalPay() override;
    float getActivityTotalPay(ActivityType type) override;
    double getActivityLastPurchaseTime(ActivityType type) override;
    double getAllActivityLastPurchaseTime(ActivityType type) override;
    // Raises the life settings; TilePassNotActivated() is its counterpart and restores the
    // defaults.
    void UserPurchasedTilePass() override;
    void TilePassNotActivated() override;

protected:
    // Set by setPosNodes() of the adapter. Flights, the chest window and most purchases read them,
    // so the nodes must have been handed over first.
    vestra::Weak<vestra::Node> popupNode, propFlightEnd, lifeBar;
};

std::string convTypeToIapStr(ActivityType type); // The activity's own product; empty for most.

}
