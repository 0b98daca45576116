/*
 * Records attempts at levels as rows of an SQLite table, keyed by the second they started, and
 * answers counts and sums from them. levelActionHandle() holds the attempt under way in running,
 * writes a row at its start and replaces that row at its end. Rows that could not be written, and
 * a snapshot taken at each pause during an attempt, wait in the user defaults until the next
 * constructor adds those whose start time the table lacks. The constructor first brings the table
 * to its present form, which the writes depend on. Periods are matched by when an attempt started,
 * not when it ended.
 */
#include "src/tarvik_sdk/statistics/level_action_statistics.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/storage/sqlite_manager.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"

#include <utility>

using json11::Json;

namespace {

using SqlValues = SQLiteManager::Values;

constexpr char pendingKey[] = "LevelActionStatistics_Temp_LevelAction_Data";

SQLiteManager& database() { return *SQLiteManager::getInstance(); }

// The order of the columns is a contract: writeRow() fills them and readRows() reads them by
// position.
bool createActionTable(const std::string& name)
{
    return database().run("CREATE TABLE " + name
               + " (start_time INTEGER PRIMARY KEY UNIQUE ON CONFLICT ROLLBACK NOT NULL ON CONFLICT ROLLBACK, "
                 "end_time INTEGER NOT NULL, level_type INTEGER NOT NULL, level_id INTEGER NOT NULL, "
                 "end_state INTEGER NOT NULL, play_time INTEGER NOT NULL);")
        == 0;
}

// The end of an attempt has the same start_time as its beginning and so replaces that row. OR
// REPLACE takes precedence over the ROLLBACK rule in the table's definition.
bool writeRow(const LevelAction& action, const std::string& table = "level_action")
{
    return database().insertData("INSERT OR REPLACE INTO " + table + " VALUES (?, ?, ?, ?, ?, ?);",
               { action.startTime, action.endTime, action.levelType, action.levelId, static_cast<int>(action.endState),
                   action.playTime })
        == 0;
}

// The earlier form of the table joined the level's type and number in one text, such as "3_25".
void takeLevelKey(LevelAction& action, const std::string& key)
{
    const std::vector<std::string> pieces = split1(key, "_");
    // A missing piece becomes 0: "3" alone gives type 3 and level 0.
    action.levelType = pieces.empty() ? 0 : string2Int(pieces[0]);
    action.levelId = pieces.size() < 2 ? 0 : string2Int(pieces[1]);
}

// Reads rows of either form. False when the query fails.
bool readRows(std::vector<LevelAction>& actions, const std::string& query, const SqlValues& values = {})
{
    constexpr int earlierColumns = 5;
    const auto addRow = [&actions](int columns, char** texts, char**) {
        if (columns < earlierColumns)
            return 1;
        // SQL NULL arrives as a null pointer, which must not reach a string.
        const auto text = [texts](int column) { return texts[column] ? texts[column] : ""; };
        LevelAction action { .levelId = string2Int(text(3)),
            .levelType = string2Int(text(2)),
            .startTime = string2Int(text(0)),
            .endTime = string2Int(text(1)),
            .endState = static_cast<LEVEL_STATE>(string2Int(text(columns - 2))),
            .playTime = string2Int(text(columns - 1)) };
        // With five columns, the level number read above was really the state; this puts the right
        // type and number in place.
        if (columns == earlierColumns)
            takeLevelKey(action, text(2));
        actions.push_back(action);
        return 0;
    };
    return database().run(query, values, addRow) == 0;
}

// Only the ten newest attempts are carried over. Unless every step succeeds, the old table stays as it is.
void changeTableToNewStructure()
{
    std::vector<LevelAction> actions;
    // Each step runs only if the one before succeeded. The new table is created inside the
    // transaction, so a rollback removes it too, and the next start can try again.
    bool succeeded = database().run("BEGIN;") == 0 && createActionTable("level_actionNew")
        && readRows(actions, "SELECT * FROM level_action WHERE end_state != 0 ORDER BY start_time DESC LIMIT 10;");
    for (const LevelAction& action : actions)
        succeeded = succeeded && writeRow(action, "level_actionNew");
    if (!succeeded || database().run("DROP TABLE level_action; ALTER TABLE level_actionNew RENAME TO level_action; COMMIT;") != 0)
        database().run("ROLLBACK;");
}

Json::array pendingRows() { return kivcore::parseJson(tarvik::userDefaults().getStringForKey(pendingKey)).array_items(); }

void keepPending(const LevelAction& action)
{
    // The whole list is read, extended and stored again. An attempt paused twice is in it twice,
    // which recoverRow() sorts out by the start time.
    Json::array rows = pendingRows();
    rows.push_back(Json::object { { "start_time", action.startTime }, { "end_time", action.endTime },
        { "level_type", action.levelType }, { "level_id", action.levelId }, { "end_state", static_cast<int>(action.endState) },
        { "play_time", action.playTime } });
    tarvik::userDefaults().setStringForKey(pendingKey, Json(rows).dump());
}

// True when the table has the attempt afterwards. A row that exists already is kept, since it may tell how the attempt ended.
bool recoverRow(const Json& row)
{
    LevelAction action { .levelId = row["level_id"].int_value(),
        .levelType = row["level_type"].int_value(),
        .startTime = row["start_time"].int_value(),
        .endTime = row["end_time"].int_value(),
        .endState = static_cast<LEVEL_STATE>(row["end_state"].int_value()),
        .playTime = row["play_time"].int_value() };
    // A waiting row can have the earlier form too, with a text such as "3_25" as its level_id,
    // which int_value() reads as 0.
    if (!row.object_items().contains("level_type"))
        takeLevelKey(action, row["level_id"].string_value());
    const int count = database().getDataCount("SELECT * FROM level_action WHERE start_time = ?;", { action.startTime });
    SDK_ASSERT(count >= 0, "Database Record is wrong");
    // When the query or the write fails, the result is false and the row goes on waiting.
    return count == 1 || (count == 0 && writeRow(action));
}

// Works on a copy, so onPause() can use it without ending the attempt. The play time is the whole
// span since the start, pauses included: from 1000 to 1090 it is 90.
LevelAction endedNow(LevelAction action, LEVEL_STATE state)
{
    action.endTime = getTime();
    action.endState = state;
    action.playTime = action.endTime - action.startTime;
    return action;
}

// The upper end is excluded, so a level started exactly at midnight belongs to the new day alone.
int countCompleted(int64_t from, int64_t before)
{
    // The "+" keeps SQLite from choosing the index of the states, which holds nearly every row.
    return database().getOneLineOneInt(
        "SELECT COUNT(1) FROM level_action WHERE +end_state IN (2, 3) AND start_time >= ? AND start_time < ?;", { from, before });
}

// Both ends are included here. The two texts become part of the SQL as they are: pass literals
// only, and begin a condition with a space and AND.
int countStarted(const std::string& counted, int64_t from, int64_t to, const char* condition = "")
{
    SDK_ASSERT(from <= to, "【LevelActionStatistics】: 查询时间范围不正确");
    return database().getOneLineOneInt(
        "SELECT COUNT(" + counted + ") FROM level_action WHERE start_time >= ? AND start_time <= ?" + condition, { from, to });
}

}

LevelActionStatistics* LevelActionStatistics::getInstance() { return os::singleton<LevelActionStatistics>(); }

LevelActionStatistics::LevelActionStatistics()
{
    if (!database().tableIsExist("level_action"))
        createActionTable("level_action");
    else if (!database().tableColumnIsExist("level_action", "level_type"))
        changeTableToNewStructure();
    // Comes after the change of structure, because dropping the old table drops its indexes as
    // well.
    if (!database().indexIsExist("level_action_end_state"))
        database().createIndex("level_action_end_state", "level_action", "end_state");

    if (Json::array rows = pendingRows(); !rows.empty()) {
        // The predicate does the work: each row is tried once, and those now in the table leave
        // the list.
        std::erase_if(rows, recoverRow);
        tarvik::userDefaults().setStringForKey(pendingKey, Json(rows).dump());
    }
}

void LevelActionStatistics::levelActionHandle(int levelType, int levelId, LEVEL_STATE state)
{
    if (levelId < 1)
        return;
    LevelAction action { .levelId = levelId, .levelType = levelType, .startTime = getTime() };
    if (state == LEVEL_STATE::Start) {
        SDK_ASSERT(!running, "Cant' t start level with not end last level");
        running = action;
    } else if (running && running->levelId == levelId) {
        // Empties running, so a second end of the same attempt fails the check below. The level
        // type comes from the start, not from this call.
        action = endedNow(*std::exchange(running, std::nullopt), state);
    } else {
        return SDK_ASSERT(false, running ? "levelID is not same!" : "Cant' t end level with not start level");
    }
    // Covers the start as well as the end; a failed write at either point leaves a waiting row.
    if (!writeRow(action))
        keepPending(action);
}

void LevelActionStatistics::onPause() const
{
    // running stays set, since the attempt may go on after the pause. The snapshot is dropped at
    // the next start if the table has a row for that start time.
    if (running)
        keepPending(endedNow(*running, LEVEL_STATE::Interrupted));
}

std::vector<LevelAction> LevelActionStatistics::getLastLevelAction(int count) const
{
    SDK_ASSERT(count >= 1, "【LevelActionStatistics】: 记录条数不可以小于1");
    std::vector<LevelAction> actions;
    // Newest first, and possibly fewer than count. The limits are strict: 20 seconds of play are
    // left out, 21 are taken.
    readRows(actions,
        "SELECT * FROM level_action WHERE end_state != 0 AND level_id > 0 AND level_id < 10000 AND play_time > 20 "
        "ORDER BY start_time DESC LIMIT ?;",
        { count });
    return actions;
}

std::vector<LevelAction> LevelActionStatistics::_queryLevelAction(int firstLevel, int lastLevel) const
{
    SDK_ASSERT(firstLevel <= lastLevel, "【LevelActionStatistics】: 查询关卡数据的起始关卡数不正确");
    std::vector<LevelAction> actions;
    // Both levels are included. Without ORDER BY the order of the rows is not guaranteed.
    readRows(actions, "SELECT * FROM level_action WHERE level_id >= ? AND level_id <= ?;", { firstLevel, lastLevel });
    return actions;
}

int LevelActionStatistics::getTotalLevelPlayTime() const
{
    // SUM gives NULL, not 0, for a table without rows; getOneLineOneInt() decides what that
    // becomes.
    return database().getOneLineOneInt("SELECT SUM(play_time) FROM level_action;");
}

int LevelActionStatistics::getTotalLevelPlayTime(int firstLevel, int lastLevel) const
{
    return database().getOneLineOneInt(
        "SELECT SUM(play_time) FROM level_action WHERE level_id >= ? AND level_id <= ?;", { firstLevel, lastLevel });
}

int LevelActionStatistics::getLevelCountInDay() const
{
    const int64_t midnight = tarvik::localMidnight();
    return countCompleted(midnight, midnight + tarvik::secondsPerDay);
}

int LevelActionStatistics::getLevelCountInDayUTC() const
{
    // The division drops the part of the day that has passed: 90000 becomes 86400.
    const int64_t midnight = getTime() / tarvik::secondsPerDay * tarvik::secondsPerDay;
    return countCompleted(midnight, midnight + tarvik::secondsPerDay);
}

int LevelActionStatistics::getLevelFinishedDays() const
{
    // The integer division numbers the UTC days, so starts at 86399 and 86400 count as two days.
    return database().getOneLineOneInt("SELECT COUNT(DISTINCT start_time / 86400) FROM level_action WHERE end_state IN (2, 3);");
}

int LevelActionStatistics::getSessionLevelCount() const
{
    // INT64_MAX leaves the range open at the top. A session that goes on after a restart keeps its
    // start time, so its earlier levels still count.
    return countCompleted(GameTimeDataMonitor::getInstance()->getCurrentSessionStartTime(), INT64_MAX);
}

int LevelActionStatistics::getTotalLevelOpenNum(int64_t from, int64_t to) const { return countStarted("1", from, to); }

int LevelActionStatistics::getTotalLevelFinishNum(int64_t from, int64_t to) const
{
    // Takes state 2 alone, while countCompleted() takes 3 as well.
    return countStarted("1", from, to, " AND end_state = 2");
}

int LevelActionStatistics::getTotalLevelFinishDistinctNum(int64_t from, int64_t to) const
{
    // A level finished three times counts once. The level type plays no part, so the same number
    // in two types is one level.
    return countStarted("DISTINCT level_id", from, to, " AND end_state = 2");
}

void LevelActionStatistics::testRecreateTable() const
{
    // All rows are lost, and the index goes with the table until a constructor creates it again.
    // Waiting rows and the running attempt stay.
    database().run("DROP TABLE level_action");
    createActionTable("level_action");
}
