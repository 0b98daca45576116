/*
 * Moves the day's list between its fields and a stored document with short keys. The constructor
 * reads at once, and writeData puts the fields back when the document is saved. Reading and
 * writing have to agree on each key.
 */
#include "src/activity_lib/daily_task/daily_task_saved_data.h"

DailyTaskSavedData::DailyTaskSavedData() : SavedDocument("mar_bo_daily_task_20250423") { readData(); }

void DailyTaskSavedData::readData()
{
    dayIndex = getIntegerForKey("a1", dayIndex);
    bigRewardCollected = getBoolForKey("a2", bigRewardCollected);
    firstDay = getIntegerForKey("a5", firstDay);
    tasksGenerated = getIntegerForKey("a8", tasksGenerated);
    tasks.clear();
    for (const Json& task : getJsonForKey("a3").array_items()) {
        // A field that is absent reads as 0 or false.
        const int id = task["1"].int_value();
        tasks[id] = { id, task["2"].int_value(), task["3"].bool_value(), task["4"].bool_value() };
    }
}

void DailyTaskSavedData::resetAllData()
{
    // The day fields stay; the caller sets them for the new list.
    tasks.clear();
    bigRewardCollected = false;
}

void DailyTaskSavedData::writeData()
{
    std::vector<Json> list;
    for (const auto& [id, task] : tasks)
        list.emplace_back(Json::object { { "1", id }, { "2", task.progress }, { "3", task.completed }, { "4", task.claimed } });
    setIntegerForKey("a1", dayIndex);
    setBoolForKey("a2", bigRewardCollected);
    setArrayForKey("a3", list);
    setIntegerForKey("a5", firstDay);
    setIntegerForKey("a8", tasksGenerated);
    // These keys have no field here and are written back with the value they had, or 0.
    for (const char* carried : { "a4", "a6", "a7" })
        setIntegerForKey(carried, getIntegerForKey(carried, 0));
}
