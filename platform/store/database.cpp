#include "platform/store/database.h"

#include "platform/base/checksum.h"
#include "platform/base/file.h"
#include "platform/store/write_ahead_log.h"

#include <fcntl.h>
#include <filesystem>
#include <span>
#include <unistd.h>

namespace kv {

namespace {

// SQLite checks only the structure of its file, so a flipped bit in a key or a value would pass without the third column.
constexpr const char* createTable = "CREATE TABLE entries (key TEXT PRIMARY KEY, value, checksum) WITHOUT ROWID";
constexpr const char* tableWithoutChecksums = "CREATE TABLE entries (key TEXT PRIMARY KEY, value) WITHOUT ROWID";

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

// The SQL function checksum(key, value).
void checksumOfRow(sqlite3_context* context, int count, sqlite3_value** columns)
{
    uint32_t sum = os::checksum({});
    const auto addNumber = [&sum](auto number) { sum = os::checksum({ reinterpret_cast<char*>(&number), sizeof number }, sum); };
    for (sqlite3_value* column : std::span(columns, count)) {
        const int type = sqlite3_value_type(column);
        addNumber(type);
        if (type == SQLITE_INTEGER)
            addNumber(sqlite3_value_int64(column));
        else if (type == SQLITE_FLOAT)
            addNumber(sqlite3_value_double(column));
        else if (const auto* bytes = static_cast<const char*>(sqlite3_value_blob(column)))
            sum = os::checksum({ bytes, static_cast<size_t>(sqlite3_value_bytes(column)) }, sum);
    }
    sqlite3_result_int64(context, sum);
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
    std::error_code error;
    const bool hadLog = std::filesystem::exists(path + "-wal", error), isLogDamaged = hasDamagedLog(path);
    const bool isLogEmpty = !hadLog || std::filesystem::file_size(path + "-wal", error) == 0;
    sqlite3* opened = nullptr;
    int result = sqlite3_open_v2(path.c_str(), &opened, flags | SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
    connection.reset(opened);
    if (result != SQLITE_OK)
        fail();
    sqlite3_extended_result_codes(opened, 0);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr); // The log of a damaged file is left as it is.
    sqlite3_create_function(opened, "checksum", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, checksumOfRow, nullptr, nullptr);

    // With the file to itself SQLite needs no shared memory beside the log.
    // What it has handed to the system outlives the process; waiting for the disk would add nothing to that.
    run("PRAGMA locking_mode = EXCLUSIVE");
    run("PRAGMA synchronous = OFF");
    const bool isNew = !hasRow("SELECT 1 FROM sqlite_schema");
    if (isNew && !(flags & SQLITE_OPEN_CREATE))
        throw Damaged("empty");
    if (isNew && !run(createTable))
        fail();
    checkSound(flags & SQLITE_OPEN_CREATE);
    if (flags & SQLITE_OPEN_CREATE) {
        if (isNew && hadLog)
            loss = "it was missing or empty, and is begun anew";
        else if (isLogDamaged)
            loss = "its write-ahead log is damaged, and the latest changes may be lost";
        else if (isLogEmpty
            && hasRow(hadLog ? "SELECT 1 FROM pragma_user_version WHERE user_version > 1"
                             : "SELECT 1 FROM pragma_user_version WHERE user_version"))
            loss = "its write-ahead log is missing or empty, and the latest changes may be lost";
        beginLog();
    }
    get = prepare("SELECT value FROM entries WHERE key = ?");
    put = prepare("INSERT OR REPLACE INTO entries VALUES (?1, ?2, checksum(?1, ?2))");
    remove = prepare("DELETE FROM entries WHERE key = ?");
    sqlite3_db_config(opened, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr);
}

Database::~Database()
{
    if (hasLog)
        run("PRAGMA user_version = 0");
}

void Database::beginLog()
{
    hasLog = run("PRAGMA journal_mode = WAL");
    if (!hasLog)
        fail();
    emptyLog(); // An unreadable rest goes with it, so that it is reported once.
}

// The log goes only when the file is closed. Until then, the file's user version is 2: there must be one with something in
// it. So it is 0 while the log is cut. Older versions of the game set 1, which allows an empty log. These steps fail on a full
// disk, where the store must still be readable.
bool Database::emptyLog()
{
    run("PRAGMA user_version = 0");
    const bool isEmptied = checkpoint("PRAGMA wal_checkpoint(TRUNCATE)");
    run("PRAGMA user_version = 2");
    return checkpoint("PRAGMA wal_checkpoint(FULL)") && isEmptied;
}

bool Database::checkpoint(const char* sql)
{
    Statement statement = prepare(sql);
    Query answer(statement.get());
    return answer.next() && sqlite3_column_int(answer.statement, 0) == 0;
}

bool Database::hasRow(const char* sql)
{
    Statement statement = prepare(sql);
    Query query(statement.get());
    const bool found = query.next();
    if (query.failed())
        fail();
    return found;
}

std::string Database::schema()
{
    Statement tables = prepare("SELECT group_concat(sql) FROM sqlite_schema");
    Query table(tables.get());
    if (!table.next())
        fail();
    return std::string(textOf(table));
}

void Database::addChecksums()
{
    for (const char* step : { "BEGIN", "ALTER TABLE entries RENAME TO unchecked", createTable,
             "INSERT INTO entries SELECT key, value, checksum(key, value) FROM unchecked", "DROP TABLE unchecked", "COMMIT" }) {
        if (!run(step))
            fail();
    }
}

void Database::checkSound(bool isWritten)
{
    if (schema() == tableWithoutChecksums)
        addChecksums();
    if (schema() != createTable)
        throw Damaged("not a store");

    // A damaged header can forbid writing, or name a text encoding that changes what is read.
    if (isWritten && sqlite3_db_readonly(connection.get(), "main"))
        throw Damaged("read-only");
    Statement check = prepare("PRAGMA quick_check(1)");
    Query answer(check.get());
    if (!answer.next())
        fail();
    if (textOf(answer) != "ok")
        throw Damaged(std::string(textOf(answer)));
    if (hasRow("SELECT 1 FROM entries WHERE checksum IS NOT checksum(key, value)"))
        throw Damaged("an entry does not match its checksum");
}

// A full disk says nothing about the file. Any other error counts as damage, since the next start would meet it too.
void Database::fail()
{
    const char* message = connection ? sqlite3_errmsg(connection.get()) : "out of memory";
    switch (connection ? sqlite3_errcode(connection.get()) : SQLITE_NOMEM) {
    case SQLITE_BUSY:
    case SQLITE_FULL:
    case SQLITE_NOMEM: throw std::runtime_error(message);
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
    if (!emptyLog())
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
