#include "src/kiv_core/storage/sqlite_database.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/store/write_ahead_log.h"
#include "src/kiv_core/storage/seal.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sqlite3.h>
#include <utility>

namespace kivcore {

namespace {

// The mutex is recursive, so one thread can nest an AllClosed in another: the inner one finds
// nothing open and reopens nothing.
struct Registry {
    std::recursive_mutex mutex;
    std::vector<SqliteDatabase*> databases;
};

Registry& registry()
{
    static auto* instance = new Registry; // databases unregister while the process ends
    return *instance;
}

// SQLite passes over these in silence. It makes the log before its index, and removes it after.
const char* lossAround(const std::string& path)
{
    if (isSealBroken(path))
        return "it is missing or not as it was last saved";
    std::error_code error;
    if (!std::filesystem::exists(path + "-wal", error))
        return std::filesystem::exists(path + "-shm", error) ? "its write-ahead log is missing" : nullptr;
    if (std::filesystem::file_size(path, error) == 0 || error)
        return "it was missing or empty, and is begun anew";
    return kv::hasDamagedLog(path) ? "its write-ahead log is damaged" : nullptr;
}

// In place of SQLite's own checkpoints. Only these and closing change the file itself, so it can stay sealed in between.
int checkpointLongLog(void*, sqlite3* db, const char* name, int pagesInLog)
{
    constexpr int longestLog = 1000;
    // Up to 999 pages a commit leaves the sealed file alone. From 1000 on, the log is copied into
    // it between unseal() and seal(); a kill in between leaves no seal, which counts as sound. A
    // failed checkpoint is not passed on, since the commit itself succeeded, and the next commit
    // tries again.
    if (pagesInLog >= longestLog) {
        const std::string path = sqlite3_db_filename(db, name);
        unseal(path);
        sqlite3_wal_checkpoint(db, name);
        seal(path);
    }
    return SQLITE_OK;
}

int bind(sqlite3_stmt* statement, int place, const SqliteDatabase::Value& value)
{
    if (auto* integer = std::get_if<int64_t>(&value))
        return sqlite3_bind_int64(statement, place, *integer);
    if (auto* number = std::get_if<double>(&value))
        return sqlite3_bind_double(statement, place, *number);
    // SQLITE_TRANSIENT makes SQLite copy the text, so the value need not outlive this call.
    const auto& text = std::get<std::string>(value);
    return sqlite3_bind_text64(statement, place, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

int step(sqlite3_stmt* statement, const SqliteDatabase::RowFunction& onRow)
{
    const int columns = sqlite3_column_count(statement);
    std::vector<char*> names, texts(columns + 1);
    for (int i = 0; i < columns; ++i)
        names.push_back(const_cast<char*>(sqlite3_column_name(statement, i)));
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        if (!onRow)
            continue;
        // These pointers last only until the next step, so a row function has to copy what it
        // keeps.
        for (int i = 0; i < columns; ++i)
            texts[i] = reinterpret_cast<char*>(const_cast<unsigned char*>(sqlite3_column_text(statement, i)));
        if (onRow(columns, texts.data(), names.data()) != 0)
            return SQLITE_ABORT;
    }
    return result == SQLITE_DONE ? SQLITE_OK : result;
}

}

SqliteDatabase::SqliteDatabase(std::string fileName, std::vector<std::string> pragmas)
    : fileName(std::move(fileName))
    , pragmas(std::move(pragmas))
{
    std::lock_guard lock(registry().mutex);
    registry().databases.push_back(this);
}

SqliteDatabase::~SqliteDatabase()
{
    std::lock_guard lock(registry().mutex);
    std::erase(registry().databases, this);
    close();
}

int SqliteDatabase::open()
{
    std::lock_guard lock(mutex);
    close();
    const std::string path = vestra::FileUtils::getInstance()->getWritablePath() + fileName;
    // This has to look before the seal is removed and SQLite touches the files, or the traces
    // would be gone.
    if (const char* loss = lossAround(path))
        os::log(os::LogError, "sqlite", path + ": " + loss);
    unseal(path);
    errorCode = sqlite3_open(path.c_str(), &db);
    std::string verdict = "ok"; // also for a file that can't be looked at now
    // sqlite3_open() hardly reads the file, so this is its first real test. A text file gives
    // SQLITE_NOTADB and is set aside; a locked one gives SQLITE_BUSY, the verdict stays "ok" and
    // the file is kept. execute() leaves errorCode as the opening set it.
    int check = execute("PRAGMA quick_check(1)", {}, [&](int, char** texts, char**) {
        verdict = texts[0];
        return 0;
    });
    if (check == SQLITE_NOTADB || check == SQLITE_CORRUPT)
        verdict = sqlite3_errstr(check);
    if (verdict != "ok") {
        os::log(os::LogError, "sqlite", path + " is damaged, a new one is begun: " + verdict);
        close();
        std::rename(path.c_str(), (path + ".damaged").c_str());
        // The log belongs to the file set aside; left here, it could be applied to the new one.
        std::remove((path + "-wal").c_str());
        std::remove((path + "-shm").c_str());
        errorCode = sqlite3_open(path.c_str(), &db);
    }
    int result = errorCode;
    for (const std::string& pragma : pragmas) {
        if (errorCode == SQLITE_OK)
            result = execute(pragma);
    }
    if (errorCode == SQLITE_OK) {
        sqlite3_wal_hook(db, checkpointLongLog, nullptr);
        seal(path);
    }
    return result;
}

int SqliteDatabase::close()
{
    std::lock_guard lock(mutex);
    const char* openFile = db ? sqlite3_db_filename(db, "main") : nullptr;
    if (!openFile)
        return sqlite3_close_v2(std::exchange(db, nullptr));
    const std::string path = openFile;
    // Closing the last connection copies the log into the file, so the seal must be off until that
    // is done.
    unseal(path);
    const int result = sqlite3_close_v2(std::exchange(db, nullptr));
    seal(path);
    return result;
}

int SqliteDatabase::run(const std::string& statement, const Values& values, const RowFunction& onRow)
{
    std::lock_guard lock(mutex);
    errorCode = execute(statement, values, onRow);
    // Some codes do not come from the connection, such as SQLITE_MISUSE without a database or
    // SQLITE_RANGE for a missing value. Its message would then describe something else, so the
    // general text is taken.
    if (errorCode != SQLITE_OK)
        errorMsg = db && errorCode == sqlite3_errcode(db) ? sqlite3_errmsg(db) : sqlite3_errstr(errorCode);
    return errorCode;
}

int SqliteDatabase::execute(const std::string& text, const Values& values, const RowFunction& onRow)
{
    std::lock_guard lock(mutex);
    if (!db)
        return SQLITE_MISUSE;
    // The values are used up across all statements: if the first has two "?" and the second one,
    // they take values 1 and 2, then 3. Too few give SQLITE_RANGE, and a surplus is ignored.
    // Statements that ran before a failure are not undone here.
    auto value = values.begin();
    const char* rest = text.c_str();
    while (*rest) {
        sqlite3_stmt* statement = nullptr;
        int result = sqlite3_prepare_v2(db, rest, -1, &statement, &rest);
        for (int place = 1; result == SQLITE_OK && place <= sqlite3_bind_parameter_count(statement); ++place)
            result = value == values.end() ? SQLITE_RANGE : bind(statement, place, *value++);
        if (result == SQLITE_OK && statement) // none for a comment or blanks
            result = step(statement, onRow);
        sqlite3_finalize(statement);
        if (result != SQLITE_OK)
            return result;
    }
    return SQLITE_OK;
}

bool SqliteDatabase::tableIsExist(const std::string& table)
{
    return getDataCount("select 1 from sqlite_master where type = 'table' and name = ?", { table }) > 0;
}

bool SqliteDatabase::tableColumnIsExist(const std::string& table, const std::string& column)
{
    return tableIsExist(table) && getDataCount("select 1 from pragma_table_info(?) where name = ?", { table, column }) > 0;
}

int SqliteDatabase::createTable(const std::string& statement, const std::string&) { return run(statement); }

int SqliteDatabase::deleteTable(const std::string& statement, const std::string&) { return run(statement); }

int SqliteDatabase::alterTableName(const std::string& oldName, const std::string& newName)
{
    // Names cannot be bound, so both must be valid identifiers as they stand.
    return run("ALTER TABLE " + oldName + " RENAME TO " + newName);
}

int SqliteDatabase::getDataCount(const std::string& query, const Values& values)
{
    int rows = 0;
    // Rows are counted, not read: "select count(*)" gives 1, whatever the count is.
    int result = run(query, values, [&](int, char**, char**) {
        ++rows;
        return 0;
    });
    return result == SQLITE_OK ? rows : -1;
}

int SqliteDatabase::getDataInfo(const std::string& query, const Values& values, RowCallback callback, void* context)
{
    return run(query, values,
        [=](int columns, char** texts, char** names) { return callback ? callback(context, columns, texts, names) : 0; });
}

int SqliteDatabase::getChangesLines()
{
    std::lock_guard lock(mutex);
    return db ? sqlite3_changes(db) : 0;
}

int64_t SqliteDatabase::lastInsertRowId()
{
    std::lock_guard lock(mutex);
    return db ? sqlite3_last_insert_rowid(db) : 0;
}

SqliteDatabase::AllClosed::AllClosed()
{
    // These locks outlive the constructor, so the object must be destroyed on the thread that made
    // it.
    registry().mutex.lock();
    for (SqliteDatabase* database : registry().databases) {
        database->mutex.lock();
        if (database->db)
            reopened.push_back(database);
        database->close();
    }
}

SqliteDatabase::AllClosed::~AllClosed()
{
    // All are open again before the first lock is released, so no waiting thread meets a closed
    // one.
    for (SqliteDatabase* database : reopened)
        database->open();
    for (SqliteDatabase* database : registry().databases)
        database->mutex.unlock();
    registry().mutex.unlock();
}

}
