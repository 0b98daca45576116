// The SQLite file under a store: one table of keys and values.
#pragma once

#include <memory>
#include <sqlite3.h>
#include <stdexcept>
#include <string>
#include <string_view>

namespace kv {

// A prepared statement in use. It is reset at the end of the scope, so that it holds no page and no lock.
class Query {
public:
    explicit Query(sqlite3_stmt* statement) : statement(statement) { }
    Query(sqlite3_stmt* statement, std::string_view key);
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;
    ~Query() { sqlite3_reset(statement); }

    bool next(); // to the next row; false behind the last one and when it failed
    bool finish(); // runs to the end; false when it failed
    bool failed() const { return result != SQLITE_ROW && result != SQLITE_DONE; }

    sqlite3_stmt* const statement;

private:
    int result = SQLITE_DONE;
};

class Database {
public:
    struct Damaged : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    // Throws `Damaged` for a file that is no store or can't be read, std::runtime_error when the file is not to blame.
    // SQLITE_OPEN_CREATE in the flags begins a missing file. Without it the file is only read.
    Database(const std::string& path, int flags);
    ~Database();

    Query find(std::string_view key) { return { get.get(), key }; } // a row with the value
    Query assign(std::string_view key) { return { put.get(), key }; } // the value is parameter 2
    Query erase(std::string_view key) { return { remove.get(), key }; }

    // Either does nothing when it has been done already. A failed commit drops the changes.
    void begin();
    bool commit();

    // What was found to be lost when the file was opened, or null. A kill alone never causes that.
    const char* lossAtOpening() const { return loss; }

    bool flush(); // everything into the one file, and that to the disk
    bool copyTo(const std::string& path); // complete or not at all
    bool takeFrom(Database& other); // likewise

private:
    struct Deleter {
        void operator()(sqlite3* connection) const { sqlite3_close(connection); }
        void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
    };
    using Statement = std::unique_ptr<sqlite3_stmt, Deleter>;

    Statement prepare(const char* sql);
    bool run(const char* sql) { return Query(prepare(sql).get()).finish(); }
    bool hasRow(const char* sql);
    std::string schema();
    void addChecksums(); // to a file of the time before they were kept
    void checkSound(bool isWritten);
    void beginLog();
    bool emptyLog(); // into the file
    bool checkpoint(const char* sql);
    [[noreturn]] void fail();

    std::unique_ptr<sqlite3, Deleter> connection;
    Statement get, put, remove;
    const char* loss = nullptr;
    bool hasLog = false;
};

}
