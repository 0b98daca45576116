// Owns all activities: it checks them against the clock, hands them every finished level, and lines up their animations and
// popups as tasks for the home page. Before setUp() every question is answered with no, or with nothing.
#pragma once

#include "src/marbo_proj/activities/base_adapter.h"

#include <set>

namespace z5 {

struct ActivityManagerParams {
    ActivityManagerDelegate* delegate = nullptr;
    std::span<const ActivityRow> rows = activityTable();
};

class ActivityManager {
public:
    using GameOverInsertTask = std::optional<Task>;

    static ActivityManager* getInstance();

    // --- The start ----------------------------------------------------------------------------------------------------
    ActivityData* getDataInterface(ActivityManagerDelegate* keeper);
    void setUp(const ActivityManagerParams& params, bool areActivitiesOn); // When they are off, only no-ads can be bought.
    std::vector<std::string> getPreloadRes() const { return {}; }
    void setNodes(const ActivityManagerNodes& nodes);

    // --- The course of the game ---------------------------------------------------------------------------------------
    void checkUpdateActivitys();
    void onEnterMainScene();
    void onExitMainScene();
    void onEnterMainTab();
    void onExitMainTab();
    void onLevelFinished(ActivitySettleParam result);
    bool checkReward(ActivitySettleParam result); // Whether that result would earn a reward.

    Tasks getGameLaunchTaskList(bool withNoAdsOffer);
    Tasks getGameEnterForegroundTaskList();
    Tasks getGameOverTaskList(const GameOverInsertTask& inserted); // `inserted` runs between collecting and popups.

    // --- Single activities --------------------------------------------------------------------------------------------
    ActBaseDelegateImpl* adapterOf(ActivityType type) const; // Null for one that is switched off.
    std::set<int> getActivityResources() const; // What levels are to offer for collecting.
    void showActivityAtPlayGameBanner(vestra::Node* parent);
    void clearActivityBanner();
    bool isNoAdsPurchasedOK() const { return ask(ActivityType::simpleNoAds, &ActBaseDelegateImpl::isPurchased); }
    void showNoADsPurchasePage(vestra::Node* parent, Done closed);
    bool isTilePassActivated() const { return ask(ActivityType::tilePass, &ActBaseDelegateImpl::isPurchased); }
    bool isTilePassActived() const { return ask(ActivityType::tilePass, &ActBaseDelegateImpl::isActive); }
    void sendActivityCoin(ActivityType type, int count);

    // --- Holidays, and the time in which levels bring twice the tokens ----------------------------------------------------
    HolidayType getHolidayType() const;
    bool isHolidayOpen() const { return getHolidayType() != HolidayType::none; }
    void addDoubleCollectedTime(int seconds);
    DoubleCollectInfo getDoubleCollectedInfo() const;

    // --- Entries of other modules -------------------------------------------------------------------------------------
    int retainAEntry(vestra::Node* node) { return context.entries.retain(node); }
    bool addAEntryRetained(int id, bool leftColumn, int order, const std::string& name);
    void removeEntryRetained(int id, bool leftColumn) { context.entries.remove(id, leftColumn); }

private:
    using Steps = ActBaseDelegateImpl::Steps;

    bool ask(ActivityType type, bool (ActBaseDelegateImpl::*question)()) const;
    void addTasks(Tasks& tasks, Steps steps, std::initializer_list<ActivityType> types) const;
    void payOwedRewards();

    ActivityContext context;
    vestra::RefVector<ActBaseDelegateImpl> adapters;
    bool hasNodes = false;
    int debugMultiplier = 1;
    vestra::Weak<vestra::Node> debugButton;
};

}
