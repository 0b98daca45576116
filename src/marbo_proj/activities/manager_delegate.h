// All that the activities ask of the application.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/marbo_proj/features/features.h"

#include <map>

namespace z5 {

enum class ActivityType {
    none,
    cloverTreasure,
    lavaTreasure,
    dailyTaskNew,
    starChest,
    roulette,
    starsRush,
    shoppingCartRush,
    socks,
    magicCauldron,
    ruziFortune,
    hiddenTemple,
    piggyBank,
    goldPurchase,
    simpleNoAds,
    islandTreasure,
    endlessEnergy,
    tilePass,
    // Windows that sell an activity's coins.
    hiddenTempleOffer,
    magicCauldronOffer,
    ruziFortuneOffer,
};

// Positions are in the world.
struct AnimateGiveRewardParam {
    std::string name;
    vestra::Vec2 start;
    int count = 0;
    int seconds = 0; // Above 0 for a timed reward.
    ActivityType type = ActivityType::none;
    std::function<void(const std::string& name)> arrived {};
};

struct AnimateGiveCoinParam {
    vestra::Vec2 start;
    int count = 0;
    ActivityType type = ActivityType::none;
    Done done {};
};

struct OpenBoxRewardParam {
    ActivityType type = ActivityType::none;
    std::map<std::string, int> rewards;
    CollectCallbacks callbacks; // The rewards are paid in the frame of `claimed`; note the claim there.
};

using PromotePurchaseLevel = int; // The step of a booster pack's offer, from 0 to 3.

class ActivityManagerDelegate {
public:
    using Bought = std::function<void(bool success)>;

    // --- The game -----------------------------------------------------------------------------------------------------
    virtual bool isInMainTabScene() = 0; // No level is showing.
    virtual int getMaxLevelID() = 0;
    virtual void playMetaGame() = 0;
    virtual void tryEnterGame() = 0;
    virtual std::vector<std::string> getUnlockPreGameItem() = 0;
    virtual std::vector<std::string> getUnlockInGameItem() = 0;
    virtual bool isCardActivityActive() = 0;
    virtual void popupStashCardPack(const Done& done) = 0;
    virtual void afterOpenCardPacks(const Done& done) = 0; // At once when none is open.
    virtual void saveData() = 0; // The ActivityData has changed.
    virtual void saveDataNow() = 0;
    virtual void onReleaseEntryRes(ActivityType type) = 0;
    virtual void onReleaseWindowRes(ActivityType type) = 0;

    // --- Rewards. Each is booked and stored before the call returns; a flight only shows it ------------------------------
    virtual void giveRewardToMetaGame(const std::string& name, int count, ActivityType type, int minutes) = 0;
    virtual void giveRewardToCoin(const vestra::Vec2& from, int count, ActivityType type, Done done) = 0;
    virtual void giveRewardToLife(int minutes, ActivityType type) = 0;
    virtual void giveRewardToDoubleReward(int minutes, ActivityType type) = 0;
    virtual void giveRewardSilently(const std::string& name, const std::string& amount, ActivityType type, bool popup) = 0;
    virtual void flyRewardToMetaGame(AnimateGiveRewardParam reward) = 0;
    virtual void flyCoinToMetaGame(AnimateGiveCoinParam coins) = 0;
    virtual void mainPageShowPropFlyMask() = 0;
    virtual vestra::Node* getPropsFlyEndPos() = 0;
    virtual vestra::Node* getNodeForLife() = 0;

    virtual void openBoxRewardCollect(OpenBoxRewardParam chest) = 0;

    // --- Videos -------------------------------------------------------------------------------------------------------
    virtual bool hasVideo(ActivityType type) = 0;
    virtual void showVideo(ActivityType type, Done onReward, Done onFail) = 0;

    // --- Purchases. The activity gives the goods inside its callback --------------------------------------------------
    virtual void onPurchasePiggyBank(int tier, Bought done) = 0;
    virtual void onPurchaseGoldPurchase(Bought done) = 0;
    virtual void onPurchaseNoAds(Bought done) = 0;
    virtual void onPurchaseTilePass(Bought done) = 0;
    virtual void onPurchaseEndlessTreasure(ActivityType type, int index, Bought done) = 0;
    virtual void onPurchasePromote(ActivityType type, int index, PromotePurchaseLevel level, Bought done) = 0;
    virtual void startPurchase(const std::string& productId, Bought done) = 0;

    virtual float getTotalPay() = 0;
    virtual float getActivityTotalPay(ActivityType type) = 0; // For everything but the activity's own product.
    virtual double getActivityLastPurchaseTime(ActivityType type) = 0; // Of its own product.
    virtual double getAllActivityLastPurchaseTime(ActivityType type) = 0; // Of any other.

    virtual void UserPurchasedTilePass() = 0; // More lives, which come back sooner.
    virtual void TilePassNotActivated() = 0;

protected:
    ~ActivityManagerDelegate() = default;
};

}
