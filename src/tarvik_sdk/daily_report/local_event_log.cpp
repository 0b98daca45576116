/*
 * Keeps a log of events in one SQLite table and answers how many logins it holds up to a given
 * time. The constructor creates the table and decides whether the log still takes rows; recording
 * obeys that decision, while counting reads whatever is stored.
 */
#include "src/tarvik_sdk/daily_report/local_event_log.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/storage/sqlite_manager.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/installation_age.h"

namespace db {

LocalEventLogDB* LocalEventLogDB::getInstance() { return os::singleton<LocalEventLogDB>(); }

LocalEventLogDB::LocalEventLogDB()
{
    constexpr int lastDay = 90, mostRows = 2000;
    SQLiteManager* database = SQLiteManager::getInstance();
    database->run("CREATE TABLE IF NOT EXISTS event_log (id INTEGER PRIMARY KEY AUTOINCREMENT, time_stamp INTEGER NOT NULL, "
                  "type INTEGER NOT NULL, i_1 INTEGER, i_2 INTEGER, i_3 INTEGER, f_1 REAL, f_2 REAL, f_3 REAL, "
                  "s_1 TEXT, s_2 TEXT, s_3 TEXT);");
    // Decided once, when the object is made: day 90 with 1999 rows still logs, day 91 or 2000 rows
    // does not.
    isFull = tarvik::dayOfUse() > lastDay || database->getOneLineOneInt("SELECT COUNT(*) FROM event_log") >= mostRows;
}

void LocalEventLogDB::recordEventLog(LOG_EVENT_TYPE type) const
{
    if (!isFull)
        SQLiteManager::getInstance()->insertData(
            "INSERT INTO event_log (time_stamp, type) VALUES (?, ?);", { getTime(), int { type } });
}

int LocalEventLogDB::countGTLogin(int untilTime) const
{
    return SQLiteManager::getInstance()->getOneLineOneInt(
        "SELECT count(*) FROM event_log WHERE type == ? AND time_stamp <= ?;", { int { LOG_EVENT_GT_LOGIN }, untilTime });
}

}
