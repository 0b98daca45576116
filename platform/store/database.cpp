#include "platform/store/database.h"

#include "platform/base/file.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <numeric>
#include <unistd.h>

namespace kv {

namespace {

constexpr const char* createTable = "CREATE TABLE entries (key TEXT PRIMARY KEY, value) WITHOUT ROWID";

std::string_view textOf(Query& query, int column = 0)
{
    auto text = reinterpret_cast<const char*>(sqlite3_column_text(query.statement, column));
    return { text ? text : "", static_cast<size_t>(sqlite3_column_bytes(query.statement, column)) };
}

bool flushFile(const std::string& path)
{
    int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    bool flushed = fsync(file) == 0;
    ::close(file);
    return flushed;
}

// The number of frames up to the last commit in a write-ahead log, whether their checksums hold or not. The log is written
// again from its start after a checkpoint, and frames of earlier rounds have another salt than the header.
int framesCommittedIn(const std::string& logPath)
{
    constexpr size_t pageSizeAt = 8, saltAt = 16, commitMarkInFrame = 4, saltInFrame = 8, saltSize = 8;
    const auto numberAt = [](const std::string& bytes, size_t at) {
        return std::accumulate(
            &bytes[at], &bytes[at + 4], uint32_t(), [](uint32_t sum, uint8_t byte) { return sum << 8 | byte; });
    };
    std::ifstream log(logPath, std::ios::binary);
    std::string header(32, '\0'), frame(24, '\0');
    log.read(header.data(), std::ssize(header));
    const std::streamsize pageSize = numberAt(header, pageSizeAt);
    int committed = 0;
    for (int count = 1; log.read(frame.data(), std::ssize(frame)) && log.ignore(pageSize).gcount() == pageSize; ++count) {
        if (numberAt(frame, commitMarkInFrame) != 0 && frame.compare(saltInFrame, saltSize, header, saltAt, saltSize) == 0)
            committed = count;
    }
    return committed;
}

}

Query::Query(sqlite3_stmt* statement, std::string_view key) : statement(statement)
{
    const char* text = key.empty() ? "" : key.data(); // a null pointer would bind NULL
    sqlite3_bind_text(statement, 1, text, static_cast<int>(key.size()), SQLITE_STATIC);
}

bool Query::next()
{
    result = sqlite3_step(statement);
    return result == SQLITE_ROW;
}

bool Query::finish()
{
    while (next()) { }
    return !failed();
}

Database::Database(const std::string& path, int flags)
{
    const int framesInLog = framesCommittedIn(path + "-wal");
    sqlite3* opened = nullptr;
    int result = sqlite3_open_v2(path.c_str(), &opened, flags | SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    connection.reset(opened);
    if (result != SQLITE_OK)
        fail();
    sqlite3_extended_result_codes(opened, 0);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);

    // With the file to itself SQLite needs no shared memory beside the log.
    // What it has handed to the system outlives the process; waiting for the disk would add nothing to that.
    run("PRAGMA locking_mode = EXCLUSIVE");
    run("PRAGMA synchronous = OFF");
    checkSound(flags & SQLITE_OPEN_CREATE);
    if (!run("PRAGMA journal_mode = WAL"))
        fail();
    lostWrites = framesInLog > 0 && framesReadFromLog() < framesInLog;
    if (lostWrites)
        flush(); // The unreadable rest goes, so that it is reported once.
    get = prepare("SELECT value FROM entries WHERE key = ?");
    put = prepare("INSERT OR REPLACE INTO entries VALUES (?, ?)");
    remove = prepare("DELETE FROM entries WHERE key = ?");
}

void Database::checkSound(bool mayBeEmpty)
{
    Statement tables = prepare("SELECT sql FROM sqlite_schema");
    Query table(tables.get());
    if (!table.next()) {
        if (table.failed())
            fail();
        if (!mayBeEmpty)
            throw Damaged("empty");
        if (!run(createTable))
            fail();
        return;
    }
    if (textOf(table) != createTable || table.next())
        throw Damaged("not a store");

    // A damaged header can forbid writing, or name a text encoding that changes what is read.
    if (sqlite3_db_readonly(connection.get(), "main"))
        throw Damaged("read-only");
    Statement check = prepare("PRAGMA quick_check(1)");
    Query answer(check.get());
    if (!answer.next())
        fail();
    if (textOf(answer) != "ok")
        throw Damaged(std::string(textOf(answer)));
}

int Database::framesReadFromLog()
{
    Statement checkpoint = prepare("PRAGMA wal_checkpoint(PASSIVE)");
    Query answer(checkpoint.get());
    return answer.next() ? sqlite3_column_int(answer.statement, 1) : 0;
}

// What the surroundings refuse says nothing about the file; any other error does.
void Database::fail()
{
    const char* message = connection ? sqlite3_errmsg(connection.get()) : "out of memory";
    switch (connection ? sqlite3_errcode(connection.get()) : SQLITE_NOMEM) {
    case SQLITE_BUSY:
    case SQLITE_CANTOPEN:
    case SQLITE_FULL:
    case SQLITE_IOERR:
    case SQLITE_NOMEM:
    case SQLITE_PERM: throw std::runtime_error(message);
    default: throw Damaged(message);
    }
}

Database::Statement Database::prepare(const char* sql)
{
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v3(connection.get(), sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
        fail();
    return Statement(statement);
}

void Database::begin()
{
    if (sqlite3_get_autocommit(connection.get()))
        run("BEGIN");
}

bool Database::commit()
{
    if (sqlite3_get_autocommit(connection.get()) || run("COMMIT"))
        return true;
    run("ROLLBACK");
    return false;
}

bool Database::flush()
{
    Statement checkpoint = prepare("PRAGMA wal_checkpoint(TRUNCATE)");
    Query answer(checkpoint.get());
    if (!answer.next() || sqlite3_column_int(answer.statement, 0) != 0)
        return false;
    // Through SQLite's own handle: closing another one would drop its lock on the file.
    sqlite3_file* file = nullptr;
    sqlite3_file_control(connection.get(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
    return file && file->pMethods && file->pMethods->xSync(file, SQLITE_SYNC_NORMAL) == SQLITE_OK;
}

bool Database::copyTo(const std::string& path)
{
    std::string unfinished = path + std::string(os::unfinishedSuffix);
    std::error_code error;
    std::filesystem::remove(unfinished, error);

    Statement vacuum = prepare("VACUUM INTO ?");
    Query copy(vacuum.get(), unfinished);
    if (!copy.finish() || !flushFile(unfinished))
        return false;
    std::filesystem::rename(unfinished, path, error);
    return !error;
}

bool Database::takeFrom(Database& other)
{
    Statement entries = other.prepare("SELECT key, value FROM entries");
    Query entry(entries.get());
    if (!run("BEGIN"))
        return false;
    bool taken = run("DELETE FROM entries");
    while (taken && entry.next()) {
        Query copy = assign(textOf(entry));
        sqlite3_bind_value(copy.statement, 2, sqlite3_column_value(entry.statement, 1));
        taken = copy.finish();
    }
    if (taken && !entry.failed() && run("COMMIT"))
        return true;
    run("ROLLBACK");
    return false;
}

}
