// The game adapter's side of a level: it announces the level's course on the event bus, and answers what the level asks.
#pragma once

#include "src/marbo_game/common/game_delegate.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/features/features.h"

namespace z5 {

// A declaration is enough for the pointer below; the .cpp files that call the level system include
// its header.
class z5GameSystem;

// The game adapter passes these names to the level system in setUp, and the ad methods below use
// them for their requests, so both sides name a page alike.
std::string adPageOf(z5GameADType type); // Empty for an unknown type.

// Forwards questions to the features at the moment they are asked and keeps no copy of the
// answers. What it does keep is playData, which carries an outcome over to onGameQuit; this relies
// on onGameStart before the outcome and on the outcome before the quit.
class LevelHost : public z5GameDelegate {
public:
    // Not owned. The game adapter sets it in its constructor, and methods such as onGameStart and
    // levelStart use it without a null check.
    z5GameSystem* levels = nullptr;

    // --- The course of a level ----------------------------------------------------------------------------------------
    z5GameStartInfo onGameStart() override;
    // Announces the win without settled coins; these come with onSucceedModuleSettled.
    void onGameSucceed(const z5GameOverParams& over) override;
    // Meant to follow onGameSucceed for the same level. It sends its own event, so GameOver is not
    // sent twice, and the recording is left alone.
    void onSucceedModuleSettled(const z5GameOverParams& over) override;
    void onGameFail(const z5GameOverParams& over) override;
    void onGameBreak(const z5GameOverParams& over) override;
    // Must come before the next onGameStart, which clears the data that is sent here.
    void onGameQuit() override;
    void saveNow() override;

    // --- Lives --------------------------------------------------------------------------------------------------------
    GamePropLifeInfo getLifeInfo() override;
    int getLifeCount() override { return lives().getLifeCount(); }
    int getLifeSeconds() override { return lives().getLifeSeconds(); }
    std::string getToNextLifeTimeStr() override { return lives().getToNextLifeTimeStr(); }
    void addToMaxLife() override;
    void addLifeCount(int count, z5GameEventPlacement placement) override { lives().addLifeCount(count, placement); }
    void receiveLifeCounts(int count) override { lives().receiveLifeCounts(count); }
    void showMoreLifeLayer(vestra::Node* parent) override { lives().showMoreLifeLayer(parent); }

    // --- Coins and the shop -------------------------------------------------------------------------------------------
    int getCoinCount() override;
    void addCoin(int count, z5GameEventPlacement placement) override { feature<ICoinFeature>().addCoin(count, placement, false); }
    int getTotolDollarPay() override;
    // A fixed answer, like the next one: neither depends on the player or the level.
    bool isCanPurchaseCoin() override { return true; }
    bool isEnableUserRecover() override { return false; }
    void showPurchaseLayer(vestra::Node* parent) override { feature<IAPStoreFeature>().showPurchaseLayerOn(parent); }
    void showPurchaseBanner(vestra::Node* parent, const std::vector<std::string>& offers, float value) override;
    // Handed back to the level system, which shows this window itself; onBought is passed along
    // and not called here.
    void showAddBottleWnd(Done onBought) override;

    // --- Activities, cards and rewards --------------------------------------------------------------------------------
    bool isHolidayOpen() override { return activities().isHolidayOpen(); }
    std::vector<std::string> getHolidayCollectPics() override;
    // Derived from the next method, so the two cannot disagree. The outcome of a level takes its
    // double collection from the same feature.
    bool isCloverDoubleRewardMode() override { return getDoubleCollectInfo().isActive; }
    DoubleCollectInfo getDoubleCollectInfo() override { return activities().getDoubleCollectInfo(); }
    void sendEventForDailyTask(z5GameTaskEventID event, int count) override { activities().sendEventForDailyTask(event, count); }
    bool isTilePassActived() override { return activities().isTilePassActived(); }
    bool isCardActivityActive() override { return feature<ICardFeature>().isCardActivityActive(); }
    void addCardPack(z5GameAssetType pack, int count) override { feature<ICardFeature>().popupDrawCardPack(pack, count); }
    // claimed receives whether the reward was doubled, and may be empty. finished and staged go to
    // the main tab as they are.
    void showRewardCollectAni(z5GameEventPlacement placement, vestra::Node* parent,
        const std::vector<z5CollectRewardParams>& rewards, std::function<void(bool)> claimed, Done finished,
        Done staged) override;
    // The counterpart of clearActivityNode: this one puts the activities' banner on the parent,
    // that one clears it.
    void ShowButtonView(vestra::Node* parent) override { activities().showActivityAtPlayGameBanner(parent); }
    void clearActivityNode() override { activities().clearActivityBanner(); }

    // --- Ads and statistics (level_host_reports.cpp) ------------------------------------------------------------------
    bool isNoADs() override { return activities().isNoADs(); }
    void showRemoveADWindow(Done onClosed) override { activities().showNoADWindow(std::move(onClosed)); }
    // Neither callback runs when the type has no page or when isNoADs holds, so a caller that goes
    // on in onClosed has to cover these cases itself.
    void showInterAD(z5GameADType type, Done onClosed, Done onFailed) override;
    bool isHaveVideoAD(z5GameADType type) override;
    // For a type without a page nothing happens, and none of the three callbacks runs.
    void tryShowVideoAD(z5GameADType type, Done onReward, Done onFailed, Done onNoVideo) override;
    void trackAdEvent(const std::string& name) override;

    void levelStart() override;
    // This and the next three share one path through reportLevelEnd and differ in kind and log
    // title; levelFinish also updates counters.
    void levelFail(const std::string& text, const Properties& properties, int first, int second) override;
    void levelQuit(const std::string& text, const Properties& properties, int first, int second) override;
    void levelReplay(const std::string& text, const Properties& properties, int first, int second) override;
    void levelFinish(const std::string& text, const Properties& properties, int first, int second) override;
    void pauseDailyReport() override { feature<IStatisticsService>().pauseDailyReport(); }
    void resumeDailyReport() override { feature<IStatisticsService>().resumeDailyReport(); }
    // The counters live in the ad front under the CustomInt indices. addCustomInt adds to the
    // stored value, while setCustomInt replaces it.
    int getCustomInt(int index) override;
    void addCustomInt(int index, int value) override;
    void setCustomInt(int index, int value) override;
    void onANAEventPush(z5GameGAGameType type, const Properties& properties) override;
    void sendPropItemInfo(
        z5GameEventPlacement placement, z5GameEventItem item, int count, int level, const EventItems& items) override;

    // --- For the debug panel ------------------------------------------------------------------------------------------
    void shiftClock(int seconds) override;
    void onDayChange() override { }
    // Nothing to do: the reports ask the level system for its number when they are sent, so no
    // copy has to follow the change.
    void onChangeLevelIDForDebug() override { }
    std::string getOuterLeakLog() override;

private:
    // Looked up on each call, as is activities(), so the host can be constructed before these
    // features are registered.
    static ILifeFeature& lives() { return feature<ILifeFeature>(); }
    static IActvityFeature& activities() { return feature<IActvityFeature>(); }

    void startRecording();
    void endLevel(); // Announces the outcome and closes the recording.
    // Takes the report by value because it fills in group and level itself; the callers leave
    // those two out.
    void reportLevelEnd(LevelEndReport report, const char* logTitle);

    // Data of the current or last level. Emptied at the start, replaced as a whole by an outcome
    // or a settlement.
    z5GamePlayData playData;
};

}
