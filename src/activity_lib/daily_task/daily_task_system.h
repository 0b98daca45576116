// Four tasks a day, which game events advance. Each pays a reward, and all of them together open a chest.
#pragma once

#include "src/activity_lib/daily_task/daily_task_view.h"

namespace vestra {
class CustomEventListener;
}

struct DailyTaskSystemParams {
    std::string taskPoolFile, dailyRewardFile, displayNameFile, taskIconFile, baseConfigFile;
    DailyTaskNewDelegate* delegate = nullptr;
};

class DailyTaskNewSystem {
public:
    static DailyTaskNewSystem* getInstance();
    DailyTaskNewSystem();
    ~DailyTaskNewSystem();

    // Draws the list when the day is a new one. False, with a line in the log, when the pool has no tasks.
    bool setUp(const DailyTaskSystemParams& params);
    void setNodes(const DailyTaskSystemNodes& nodes) { view.setNodes(nodes); }
    std::vector<std::string> getProloadRes() const { return {}; }

    void checkEntraceNode();
    void removeEntry();

    // For a level that brings these coins and stars: 1 when it completes a task, 2 when twice as much would.
    int hasRewardUnlock(int coins, int stars) const;
    void resetNewComplete() { newComplete = false; }

    const DailyTaskSavedData& savedData() const { return saved; }

private:
    void initTaskWithDays();
    std::vector<int> drawTasks() const;
    void _addEventListeners();
    void _removeEventListeners();
    void _addTaskProgress(int id, int value);
    static bool taskIsnotAdd(int id) { return id == zq_daily::TaskId::streak; } // It keeps the largest value.
    bool _canShowEntranceView() const { return delegate->getLevel() >= config.entryLevel && !saved.bigRewardCollected; }
    bool _isUnlockDailyTask() const { return delegate->getLevel() >= config.unlockLevel; }

    vestra::Watched<DailyTaskNewDelegate> delegate;
    DailyTaskConfigData config;
    DailyTaskSavedData saved;
    DailyTaskViewCtrl view;
    vestra::RefPtr<vestra::CustomEventListener> listener;
    bool newComplete = false; // A task was completed since the player last left the home page.
};
