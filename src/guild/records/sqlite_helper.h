// The guild's database, "game_database.db": the chat history and the known players.
#pragma once

#include "src/kiv_core/storage/sqlite_database.h"

enum class ESQLite_content_type { Integer, BigInt, Text, Blob, Real };

class SQLiteHelper : public kivcore::SqliteDatabase {
public:
    static SQLiteHelper* getInstance();

    void _initDefaultDB() { open(); }
    int _closeDB() { return close(); }

    // SQLite always adds a column at the end, so the third name has no effect.
    int alterTableColumn(const std::string& table, const std::string& column, const std::string&, ESQLite_content_type type);

    int changeRows(const std::string& statement, const Values& values = {}); // how many it changed; 0 when it failed

    // A row's columns, in the order of the query. NULL reads as empty and as 0.
    struct Row {
        std::string text(int column) const { return texts[column] ? texts[column] : ""; }
        int64_t number(int column) const;

        char** texts;
    };
    void forEachRow(const std::string& query, const Values& values, const std::function<void(Row)>& onRow);

private:
    SQLiteHelper();
};
