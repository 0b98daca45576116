// The statistics' database, "database.db".
#pragma once

#include "src/kiv_core/storage/sqlite_database.h"

class SQLiteManager : public kivcore::SqliteDatabase {
public:
    static SQLiteManager* getInstance();

    int initDefaultDB(); // opens it, anew when it is open
    void _closeDB() { close(); }

    bool indexIsExist(const std::string& index);
    int createIndex(const std::string& index, const std::string& table, const std::string& columns);

    using SqliteDatabase::getDataInfo;
    int getDataInfo(const std::string& query, RowCallback callback, void* context)
    {
        return getDataInfo(query, {}, callback, context);
    }

    // The first column of the last row; 0 without one.
    int getOneLineOneInt(const std::string& query, const Values& values = {});
    float getOneLineOneFloat(const std::string& query, const Values& values = {});

    // Opens the database anew between the attempts: at most `retries` + 1.
    bool executeSQLWithRetry(const std::string& statement, const std::string&, const std::string&, int retries);

private:
    SQLiteManager();
    std::string lastValue(const std::string& query, const Values& values);
};
