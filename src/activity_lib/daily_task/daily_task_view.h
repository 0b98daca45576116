// The screens of the daily tasks: the entry on the home page, and the panel with the tasks and their chest.
#pragma once

#include "src/activity_lib/daily_task/daily_task_delegate.h"
#include "src/activity_lib/daily_task/daily_task_saved_data.h"
#include "src/activity_lib/framework/rewards.h"

namespace zaroz {
class CoreLayer;
class CoreNode;
}

struct DailyTaskSystemNodes {
    vestra::Weak<vestra::Node> entryParent, popupParent;
};

class DailyTaskViewCtrl {
public:
    DailyTaskViewCtrl(DailyTaskSavedData& saved, DailyTaskConfigData& config, actlib::Done checkEntry);
    ~DailyTaskViewCtrl();
    void setDelegate(DailyTaskNewDelegate* host) { delegate = host; }
    void setNodes(const DailyTaskSystemNodes& given) { nodes = given; }

    void showEntrance();
    void updateEntrance(bool unlocked);
    void hiddenEntrance();

    actlib::PicturedRewards getUntakenRewards() const; // That the player had to do something for.

    void showTaskPanel();
    void destoryTaskPanel(bool animated);

private:
    std::vector<zq_daily::TaskInfo> selectTasksToShow() const; // Claimed ones first, then those that are ready.
    bool areAllClaimed() const;

    void _updateTaskPanel();
    void _updateTaskItem(zaroz::CoreNode& item, const zq_daily::TaskInfo& task);
    void _updateTaskItemStatus(zaroz::CoreNode& item, const zq_daily::TaskInfo& task);
    void _updateProgress(const std::vector<zq_daily::TaskInfo>& tasks);
    void updateTimeLable(vestra::Node* label);
    void showTip(const std::string& timeline);

    void startClaim(zaroz::CoreNode& item, int id);
    void _completeTask(zaroz::CoreNode* item, int id);
    void _collectBigReward();
    std::map<std::string, int> _getReward() const;

    DailyTaskSavedData& saved;
    DailyTaskConfigData& config;
    actlib::Done checkEntry;
    vestra::Watched<DailyTaskNewDelegate> delegate;
    DailyTaskSystemNodes nodes;

    vestra::Weak<zaroz::CoreNode> entryNode;
    vestra::RefPtr<zaroz::CoreLayer> panel; // Kept while it is closed.
    bool isEntryUnlocked = false;
    bool isPanelOpen = false;
    bool claiming = false; // From a tap on a claim button until its reward has landed.
    vestra::Lifetime lifetime;
};
