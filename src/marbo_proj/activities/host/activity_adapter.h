// Where the activities meet the rest of the application. It also settles every level, which books the coins of a win.
#pragma once

#include "src/marbo_proj/activities/activity_manager.h"
#include "src/marbo_proj/activities/host/activity_host.h"
#include "src/marbo_proj/features/module.h"

namespace z5 {

// Joins three roles in one object: a module that receives the application's events, the host that
// answers the activities, and the feature through which other modules reach them. Most feature
// calls go straight to the ActivityManager singleton, which in turn calls back through the
// ActivityHost side. setUp() introduces this object to the manager, and setPosNodes() supplies the
// nodes that the host side needs for flights and purchase windows.
class z5ActvityAdapter : public z5Module, public ActivityHost, public IActvityFeature {
public:
    void prepareData() override;
    void setUp() override;
    std::vector<std::string> getPreloadRes() override { return manager().getPreloadRes(); }
    void setPosNodes(const z5PosNodes& nodes) override;
    void onTabChange(z5NavTabType from, z5NavTabType to) override;

    // A level is settled once: when it is lost or given up, or when the player has taken the rewards of a win.
    void onGameFailOrBreak(const z5GamePlayData& playData);
    // Both handlers test the flags of the level's data themselves, so a call with the wrong
    // outcome settles nothing.
    void onGameSucceed(const z5GamePlayData& playData);

    // --- IActvityFeature ----------------------------------------------------------------------------------------------
    bool isNoADs() override { return manager().isNoAdsPurchasedOK(); }
    void showNoADWindow(Done closed) override;
    std::set<int> getToCollectTypes() override { return manager().getActivityResources(); }
    // Asks with the same ActivitySettleParam that onGameOver later settles with, so both go
    // through resultOf.
    bool checkReward(const z5GamePlayData& playData) override { return manager().checkReward(resultOf(playData)); }
    void showActivityAtPlayGameBanner(vestra::Node* parent) override { manager().showActivityAtPlayGameBanner(parent); }
    void clearActivityBanner() override { manager().clearActivityBanner(); }
    HolidayType getNowHolidayType() override { return manager().getHolidayType(); }
    bool isHolidayOpen() override { return manager().isHolidayOpen(); }
    DoubleCollectInfo getDoubleCollectInfo() override { return manager().getDoubleCollectedInfo(); }
    void addDoubleCollectTime(int seconds, z5GameEventPlacement placement) override;
    int retainAEntry(vestra::Node* node) override { return manager().retainAEntry(node); }
    bool addAEntryRetained(int id, bool leftColumn, int order, const std::string& name) override;
    void rmEntryRetained(int id, bool leftColumn) override { manager().removeEntryRetained(id, leftColumn); }
    void sendEventForDailyTask(z5GameTaskEventID event, int value) override;
    bool isTilePassActivated() override { return manager().isTilePassActivated(); }
    bool isTilePassActived() override { return manager().isTilePassActived(); }
    void sendActivityCoin(z5GameAssetType asset, int count) override;
    Tasks getTasksOnGameLaunch(bool withNoAdsOffer) override { return manager().getGameLaunchTaskList(withNoAdsOffer); }
    Tasks getGameEnterForegroundTaskList() override { return manager().getGameEnterForegroundTaskList(); }
    Tasks getTasksOnGameQuit(std::optional<Task> guildTask) override { return manager().getGameOverTaskList(guildTask); }

private:
    static ActivityManager& manager() { return *ActivityManager::getInstance(); }

    // Not static, because it also asks getDoubleCollectInfo() of this object.
    ActivitySettleParam resultOf(const z5GamePlayData& playData);
    void onGameOver(const z5GamePlayData& playData);

    // True from the first tab shown until the tab becomes `none`; keeps onEnterMainScene from
    // being repeated at each change of tab.
    bool mainSceneEntered = false;
};

}
