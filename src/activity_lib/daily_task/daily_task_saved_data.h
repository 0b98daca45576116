// Today's tasks, and how far the player has come with them.
#pragma once

#include "src/activity_lib/framework/saving/stored.h"

namespace zq_daily {

struct TaskRecord {
    int id = 0;
    int progress = 0;
    bool completed = false;
    bool claimed = false;
};

}

class DailyTaskSavedData : public actlib::SavedDocument {
public:
    DailyTaskSavedData();

    void readData();
    void resetAllData(); // For a new day.

    int firstDay = 0; // The day number of the first list; 0 before it.
    int dayIndex = -1; // The day of this list, counted from the first.
    int tasksGenerated = 0;
    std::map<int, zq_daily::TaskRecord> tasks;
    bool bigRewardCollected = false;

private:
    void writeData() override;
};
