/*
 * Keeps one database as a singleton that opens itself when made, with helpers that reduce a query
 * to a single number and one that repeats a failed statement.
 */
#include "src/kiv_core/storage/sqlite_manager.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/text.h"

SQLiteManager* SQLiteManager::getInstance()
{
    return os::singleton<SQLiteManager>([] { return new SQLiteManager; });
}

// WAL mode is needed, since the base class keeps the file sealed between checkpoints and other
// modes write to it on commit.
SQLiteManager::SQLiteManager() : SqliteDatabase("database.db", { "PRAGMA synchronous = NORMAL;", "PRAGMA journal_mode=WAL;" })
{
    initDefaultDB();
}

int SQLiteManager::initDefaultDB() { return open(); }

bool SQLiteManager::indexIsExist(const std::string& index)
{
    return getDataCount("select 1 from sqlite_master where type = 'index' and name = ?", { index }) > 0;
}

int SQLiteManager::createIndex(const std::string& index, const std::string& table, const std::string& columns)
{
    return run("CREATE INDEX " + index + " ON " + table + "(" + columns + ");");
}

int SQLiteManager::getOneLineOneInt(const std::string& query, const Values& values)
{
    return kivcore::leadingInt(lastValue(query, values));
}

float SQLiteManager::getOneLineOneFloat(const std::string& query, const Values& values)
{
    return static_cast<float>(kivcore::leadingDouble(lastValue(query, values)));
}

std::string SQLiteManager::lastValue(const std::string& query, const Values& values)
{
    std::string value;
    // Each row overwrites the one before, so the last one stays. NULL becomes an empty text.
    run(query, values, [&](int, char** texts, char**) {
        value = texts[0] ? texts[0] : "";
        return 0;
    });
    return value;
}

bool SQLiteManager::executeSQLWithRetry(const std::string& statement, const std::string&, const std::string&, int retries)
{
    std::lock_guard lock(mutex);
    // With 2 retries there are up to 3 attempts and 2 reopenings. A text of several statements
    // starts again from its first.
    for (int attempt = 0; db && attempt <= retries; ++attempt) {
        if (attempt > 0)
            initDefaultDB();
        if (execute(statement) == 0)
            return true;
    }
    return false;
}
