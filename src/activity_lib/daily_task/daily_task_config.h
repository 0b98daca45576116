// The tables of the daily tasks. A file or a row that cannot be used is passed over.
#pragma once

#include <map>
#include <string>
#include <vector>

namespace zq_daily {

using Rewards = std::map<std::string, std::string>; // The amount by the reward's name.

// A task has the id of the game event that advances it.
struct TaskId {
    enum : int {
        comeBack = 1,
        coins = 2,
        stars = 3,
        startLevels = 4,
        boosters = 5,
        videos = 8,
        streak = 10,
        chests = 11,
        wins = 12
    };
};

// A row of the task pool; with its last four fields filled in, one of today's tasks.
struct TaskInfo {
    int id = 0;
    int target = 0;
    Rewards rewards;

    std::string name {}; // A text key.
    int progress = 0;
    bool completed = false;
    bool claimed = false;
};

struct DailyTaskConfig {
    int index = 0;
    std::vector<int> taskIds;
    Rewards rewards;
};

}

class DailyTaskConfigData {
public:
    void loadTaskPoolCSV(const std::string& path);
    void loadAllDailyTaskCSV(const std::string& path);
    void loadDisplayNamesCSV(const std::string& path);
    void loadRewardIcon(const std::string& path);
    void loadBaseCfgJson(const std::string& path);
    static zq_daily::Rewards parseRewards(const std::string& text); // "金币:20,锤子:1"

    int entryLevel = 5; // From here on the entry shows, with a lock.
    int unlockLevel = 11;
    int startCycle = 15;
    std::vector<zq_daily::DailyTaskConfig> dailyRewards;
    std::map<int, zq_daily::TaskInfo> taskPool;
    std::map<int, std::string> displayNames;
    std::map<std::string, std::string> rewardIcons;
};
