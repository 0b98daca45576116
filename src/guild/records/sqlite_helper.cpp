/*
 * Opens the guild's database when the shared helper is constructed, and wraps its statements:
 * changeRows() reports how many rows a write touched, and forEachRow() hands over a query's rows
 * one by one.
 */
#include "src/guild/records/sqlite_helper.h"

#include "platform/base/singleton.h"

#include <cstdlib>

SQLiteHelper* SQLiteHelper::getInstance()
{
    return os::singleton<SQLiteHelper>([] { return new SQLiteHelper; });
}

// Joining the chat brings a hundred rows within a frame. With a write-ahead log they do not each wait for the disk.
SQLiteHelper::SQLiteHelper() : SqliteDatabase("game_database.db", { "PRAGMA journal_mode = WAL", "PRAGMA synchronous = NORMAL" })
{
    _initDefaultDB();
}

int SQLiteHelper::alterTableColumn(
    const std::string& table, const std::string& column, const std::string&, ESQLite_content_type type)
{
    static constexpr const char* typeWords[] = { "INTEGER", "BIGINT", "TEXT", "BLOB", "REAL" };
    const auto index = static_cast<size_t>(type);
    // SQL cannot bind names as values, so they are joined into the text. An unknown type adds no
    // word, since SQLite accepts a column without a type.
    return run("ALTER TABLE " + table + " ADD COLUMN " + column + " " + (index < std::size(typeWords) ? typeWords[index] : ""));
}

int SQLiteHelper::changeRows(const std::string& statement, const Values& values)
{
    // SQLite keeps the count of the last completed change, which after a failure would belong to
    // an earlier statement.
    return run(statement, values) == 0 ? getChangesLines() : 0;
}

// strtoll stops at the first character that is no digit, so "12.7" reads as 12.
int64_t SQLiteHelper::Row::number(int column) const { return texts[column] ? std::strtoll(texts[column], nullptr, 10) : 0; }

void SQLiteHelper::forEachRow(const std::string& query, const Values& values, const std::function<void(Row)>& onRow)
{
    run(query, values, [&](int, char** texts, char**) {
        // A Row only points at the texts, so onRow should copy what it needs before it returns.
        onRow({ texts });
        return 0;
    });
}
