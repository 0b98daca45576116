// The interfaces through which the parts of the application call one another; see feature_locator.h.
#pragma once

#include "platform/base/completion.h"
#include "src/marbo_proj/features/feature_locator.h"
#include "src/marbo_proj/features/game_play_data.h"
#include "src/marbo_proj/features/navigation.h"
#include "src/zaroz/task/task.h"

#include <optional>
#include <set>
#include <string>
#include <vector>

namespace z5 {

using Tasks = std::vector<Task>;

using os::callIfSet;

class INavigatorFeature : public IFeature {
public:
    virtual z5SceneType getSceneType() { return z5SceneType::none; }
    virtual bool isInGameScene() { return getSceneType() == z5SceneType::level; }
    virtual std::string getNodeLeak() { return {}; } // A line for each child of an anchor.
    virtual void jumpToTab(z5NavTabType) { }
    virtual void runCollectAni(z5NavTabType) { }
    virtual void refreshTipCount(z5NavTabType, int /*red*/, int /*green*/) { }
    virtual void setTabsVisible(bool) { }
    virtual void openTouchShield() { } // A switch, not a counter. Popups lie above the shield.
    virtual void closeTouchShield() { }
};

// Positions are in the world.
struct z5RC_GiveCoinAnamteParam {
    vestra::Vec2 start;
    int count = 0;
    Done done;
};

struct z5RC_GivePropsAnamteParam {
    float delay = 0;
    std::string name;
    vestra::Vec2 start;
    int count = 0;
    int seconds = 0;
    std::function<void(const std::string& name)> arrived;
};

// Each of these may be empty.
struct CollectCallbacks {
    std::function<void(bool doubled)> claimed;
    Done finished;
    Done staged;
};

class IMainTabFeature : public IFeature {
public:
    virtual std::string getNodeLeakLog() { return {}; }
    virtual void createOrUpdatePropFlyLayer(Done gone) { callIfSet(gone); } // Dims the page while rewards fly.
    virtual void showRatedStarLayer(Done done) { callIfSet(done); }
    virtual void flyCoin(z5RC_GiveCoinAnamteParam flight) { callIfSet(flight.done); }
    virtual void flyProps(z5RC_GivePropsAnamteParam flight) { flight.arrived ? flight.arrived(flight.name) : void(); }
    virtual void showRewardCollectAni_Complex(
        z5GameEventPlacement, vestra::Node* /*parent*/, std::vector<z5CollectRewardParams>, CollectCallbacks callbacks)
    {
        callIfSet(callbacks.finished);
    }
    virtual void showRewardCollectAni_Default(
        z5GameEventPlacement, vestra::Node* /*parent*/, std::map<std::string, int> /*rewards*/, CollectCallbacks callbacks)
    {
        callIfSet(callbacks.finished);
    }
    virtual bool isRunAppDidLaunchTasks() { return false; }
    virtual bool isRunGameQuitTasks() { return false; }
};

class IGamePlayFeature : public IFeature {
public:
    virtual int getMaxLevelID() { return 1; } // The level that is to be played next.
    virtual void setLevelID(int) { }
    virtual int getPropCount(z5GameAssetType) { return 0; }
    virtual std::vector<z5GameAssetType> getUnlockProps() { return {}; }
    virtual void addPropCount(z5GameAssetType, int /*count*/, z5GameEventPlacement) { }
    virtual void addPropSecond(z5GameAssetType, int /*seconds*/, z5GameEventPlacement) { }
    virtual void updateInGameUI() { }
    virtual bool isRunGameReliveTasks() { return false; }
    z5GameEventItem getEventIDByAssetType(z5GameAssetType asset) { return z5::getEventIDByAssetType(asset); }
    bool isTimeLimitAsset(z5GameAssetType asset) { return z5::isTimeLimitAsset(asset); }
    virtual vestra::Node* getIngameWindowParent() { return nullptr; }
    virtual void tryEnterGame() { }
    virtual void showContinueWindow() { } // Asks whether to go on with the saved board, if there is one.
    virtual void playEntryCollectAni() { }
    virtual vestra::Vec2 getStartGameButtonWorldPos() { return {}; }
    virtual int getFirstPlaySucceedCount() { return 0; }
    virtual void refreshStartButton() { }
    virtual void saveNow() { } // Writes the level's own document, which holds the boosters.
};

class ICoinFeature : public IFeature {
public:
    virtual void addCoin(int /*count*/, z5GameEventPlacement, bool /*byVideo*/) { } // A negative count spends.
    virtual void addCoinsInFlight(int /*count*/) { } // The bar shows so many fewer, until a negative count lands them.
    virtual vestra::Vec2 getCoinBarPos() { return {}; }

    // --- For the home tab ---------------------------------------------------------------------------------------------
    virtual void applicationDidLaunch() { }
    virtual void updateCoinUI() { }
    virtual std::optional<Task> createTaskWhenGameQuit(const z5GamePlayData&) { return {}; }
};

struct LifeInfo {
    std::string nextLifeText, unlimitedText;
    int donatedLives = 0;
    int lives = 0;
    int missingLives = 0; // What a refill would give now: none while the lives are full or unlimited.
    int unlimitedSeconds = 0;
    bool isFull = false;
};

// Without this feature the player always has one life.
class ILifeFeature : public IFeature {
public:
    virtual LifeInfo getLifeInfo() { return { .lives = getLifeCount(), .isFull = true }; }
    virtual void receiveLifeCounts(int) { }
    virtual void showMoreLifeLayer(vestra::Node* /*parent*/) { }
    virtual int getMaxLifeCount() { return 1; }
    virtual void setMaxLifeCounts(int) { }
    virtual void setRecoverLifeTime(int /*seconds*/) { }
    virtual void setMaxLifeCountsDefault() { }
    virtual void setRecoverLifeTimeDefault() { }
    virtual void addLifeCount(int, z5GameEventPlacement) { }
    virtual void addFullLifeCount(z5GameEventPlacement) { }
    virtual void addLifeSecond(int, z5GameEventPlacement) { }
    virtual int getLifeCount() { return 1; }
    virtual int getLifeSeconds() { return 0; } // The time of unlimited lives that is left.
    virtual std::string getToNextLifeTimeStr() { return {}; }
    virtual vestra::Vec2 getLifeBarWorldPos() { return {}; }

    // --- For the home tab ---------------------------------------------------------------------------------------------
    virtual void onGameOver(bool /*isFail*/, bool /*isBreak*/) { }
    virtual void updateCoins() { }
};

class IAPStoreFeature : public IFeature {
public:
    virtual void showPurchaseLayer() { }
    virtual void showPurchaseLayerOn(vestra::Node* /*parent*/) { }
    virtual void showPurchaseBanner(vestra::Node* /*parent*/, const std::vector<std::string>& /*productIds*/, float) { }
};

enum class HolidayType { none, halloween, thanksgiving, christmas };

class IActvityFeature : public IFeature {
public:
    virtual bool isNoADs() { return false; }
    virtual int getRemoveADsLevelID() { return 0; }
    virtual void showNoADWindow(Done closed) { callIfSet(closed); }
    virtual std::set<int> getToCollectTypes() { return {}; }
    virtual bool checkReward(const z5GamePlayData&) { return false; } // Whether the level has earned an activity's reward.
    virtual void showActivityAtPlayGameBanner(vestra::Node*) { }
    virtual void clearActivityBanner() { }
    virtual HolidayType getNowHolidayType() { return HolidayType::none; }
    virtual bool isHolidayOpen() { return false; }
    virtual DoubleCollectInfo getDoubleCollectInfo() { return {}; }
    virtual void addDoubleCollectTime(int /*seconds*/, z5GameEventPlacement) { }
    virtual int retainAEntry(vestra::Node*) { return 0; } // The id under which the entry is kept.
    virtual bool addAEntryRetained(int /*id*/, bool /*leftColumn*/, int /*order*/, const std::string& /*name*/) { return false; }
    virtual void rmEntryRetained(int /*id*/, bool /*leftColumn*/) { }
    virtual void sendEventForDailyTask(z5GameTaskEventID, int /*value*/) { }
    virtual bool isTilePassActivated() { return false; } // The pass is bought.
    virtual bool isTilePassActived() { return false; } // Its activity is running.

    // --- For the home tab ---------------------------------------------------------------------------------------------
    virtual void sendActivityCoin(z5GameAssetType, int /*count*/) { }
    virtual Tasks getTasksOnGameLaunch(bool /*withNoAdsOffer*/) { return {}; }
    virtual Tasks getGameEnterForegroundTaskList() { return {}; }
    virtual Tasks getTasksOnGameQuit(std::optional<Task> guildTask) { return guildTask ? Tasks { *guildTask } : Tasks(); }
};

class ICardFeature : public IFeature {
public:
    virtual void popupDrawCardPack(z5GameAssetType, int /*count*/) { }
    virtual void addCardPack(z5GameAssetType, int /*count*/) { }
    virtual void popupStashCardPack(Done done) { callIfSet(done); }
    virtual void afterOpenCardPacks(Done done) { callIfSet(done); } // Leaves those alone that wait in the stash.
    virtual std::optional<Task> createCardGuidance() { return {}; }
    virtual std::optional<Task> createCardPreview(bool /*isSucceed*/) { return {}; }
    virtual bool isCardActivityActive() { return false; }
    virtual int getCardScore() { return 0; }
};

class IGuildFeature : public IFeature {
public:
    virtual int getDonateLifeCounts() { return 0; }
    virtual void receiveHelpCounts(int) { }
    virtual std::optional<Task> createGuildTask(int /*hardType*/) { return {}; }
    virtual void showLeaveTeamView() { }
    virtual void showChangeNameView() { }
    virtual void changeChatMode() { }
    virtual void showSearchTeamView() { }
    virtual bool isInGuild() { return false; }
    virtual bool isCanChangeUserName() { return false; }
    virtual bool isChatOn() { return false; }
};

}
