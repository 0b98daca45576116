// The host of a level: everything that lives outside it, such as lives, coins, the shop, activities, ads and statistics.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/geometry.h"
#include "src/marbo_game/common/assets.h"
#include "src/marbo_game/common/level_types.h"

namespace z5 {

struct GamePropLifeInfo {
    int lifeCount = 0;
    int missingLives = 0; // what a refill would give now: none while the lives are full or unlimited
    int unlimitedSeconds = 0;
    int donatedLives = 0; // waiting to be received
    bool isUnlimited = false;
    bool isFull = false;
    bool canPlay = false;
    std::string nextLifeText, unlimitedText; // countdowns

    bool canLoseOne() const { return !isUnlimited && lifeCount > 1; } // The last life always stays.
    const std::string& countdownText() const { return isUnlimited ? unlimitedText : nextLifeText; }
};

struct DoubleCollectInfo {
    bool isActive = false;
    int multiple = 1;
    int secondsLeft = 0;
    std::string timeText;
};

struct z5CollectRewardParams {
    z5GameAssetType asset = z5GameAssetType::none;
    int count = 0;
    vestra::Vec2 position; // in world space
    Done callback;
};

// Other modules report further events.
enum class z5GameTaskEventID : int {
    coinsGained = 2,
    starsCollected = 3,
    levelStarted = 4,
    boosterUsed = 5,
    levelBoosterUsed = 6,
    videoWatched = 8,
    coinsSpent = 9,
    winStreak = 10,
    chestOpened = 11,
    levelWon = 12,
};
enum class z5GameGAGameType : int { videoReward = 1, purchase = 2, roomTask = 3, skin = 4, relive = 5 };

class z5GameDelegate {
public:
    using Properties = json11::Json::object;
    using EventItems = std::map<z5GameEventItem, int>;

    virtual ~z5GameDelegate() = default;

    // --- The course of a level ----------------------------------------------------------------------------------------
    virtual z5GameStartInfo onGameStart() = 0;
    virtual void onGameSucceed(const z5GameOverParams& over) = 0;
    virtual void onSucceedModuleSettled(const z5GameOverParams& over) = 0; // the player has taken the rewards
    virtual void onGameFail(const z5GameOverParams& over) = 0;
    virtual void onGameBreak(const z5GameOverParams& over) = 0;
    virtual void onGameQuit() = 0; // the level's screen is left
    virtual void saveNow() = 0; // Stores the coins and lives without waiting for the next frame.

    // --- Lives --------------------------------------------------------------------------------------------------------
    virtual GamePropLifeInfo getLifeInfo() = 0;
    virtual int getLifeCount() = 0;
    virtual int getLifeSeconds() = 0;
    virtual std::string getToNextLifeTimeStr() = 0;
    virtual void addToMaxLife() = 0;
    virtual void addLifeCount(int count, z5GameEventPlacement placement) = 0;
    virtual void receiveLifeCounts(int count) = 0;
    virtual void showMoreLifeLayer(vestra::Node* parent) = 0;

    // --- Coins and the shop -------------------------------------------------------------------------------------------
    virtual int getCoinCount() = 0;
    virtual void addCoin(int count, z5GameEventPlacement placement) = 0; // a negative count spends
    virtual int getTotolDollarPay() = 0;
    virtual bool isCanPurchaseCoin() = 0;
    virtual bool isEnableUserRecover() = 0;
    virtual void showPurchaseLayer(vestra::Node* parent) = 0;
    virtual void showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers, float value) = 0;
    virtual void showAddBottleWnd(Done onBought) = 0;

    // --- Activities, cards and rewards --------------------------------------------------------------------------------
    virtual bool isHolidayOpen() = 0;
    virtual std::vector<std::string> getHolidayCollectPics() = 0;
    virtual bool isCloverDoubleRewardMode() = 0;
    virtual DoubleCollectInfo getDoubleCollectInfo() = 0;
    virtual void sendEventForDailyTask(z5GameTaskEventID event, int count) = 0;
    virtual bool isTilePassActived() = 0;
    virtual bool isCardActivityActive() = 0;
    virtual void addCardPack(z5GameAssetType pack, int count) = 0;
    virtual void showRewardCollectAni(z5GameEventPlacement placement, vestra::Node* parent,
        const std::vector<z5CollectRewardParams>& rewards, std::function<void(bool)> first, Done second, Done third)
        = 0;
    virtual void ShowButtonView(vestra::Node* parent) = 0; // the activities' banner on the start panel
    virtual void clearActivityNode() = 0;

    // --- Ads. Any of the callbacks may be empty, and may come late or never -------------------------------------------
    virtual bool isNoADs() = 0;
    virtual void showRemoveADWindow(Done onClosed) = 0;
    virtual void showInterAD(z5GameADType type, Done onClosed, Done onFailed) = 0;
    virtual bool isHaveVideoAD(z5GameADType type) = 0;
    virtual void tryShowVideoAD(z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) = 0;
    virtual void trackAdEvent(const std::string& name) = 0; // for the ad network, as "rewarded_ad_opportunity"

    // --- Statistics ---------------------------------------------------------------------------------------------------
    virtual void levelStart() = 0;
    virtual void levelFail(const std::string& text, const Properties& properties, int first, int second) = 0;
    virtual void levelQuit(const std::string& text, const Properties& properties, int first, int second) = 0;
    virtual void levelReplay(const std::string& text, const Properties& properties, int first, int second) = 0;
    virtual void levelFinish(const std::string& text, const Properties& properties, int first, int second) = 0;
    virtual void pauseDailyReport() = 0; // while a board waits for the player's return
    virtual void resumeDailyReport() = 0;
    virtual int getCustomInt(int index) = 0;
    virtual void addCustomInt(int index, int value) = 0;
    virtual void setCustomInt(int index, int value) = 0;
    virtual void onANAEventPush(z5GameGAGameType type, const Properties& properties) = 0;
    virtual void sendPropItemInfo(
        z5GameEventPlacement placement, z5GameEventItem item, int count, int level, const EventItems& items)
        = 0;

    // --- For the debug panel ------------------------------------------------------------------------------------------
    virtual void shiftClock(int seconds) = 0;
    virtual void onDayChange() = 0;
    virtual void onChangeLevelIDForDebug() = 0;
    virtual std::string getOuterLeakLog() = 0;
};

}
