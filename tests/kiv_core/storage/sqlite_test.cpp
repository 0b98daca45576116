/*
 * Tries SQLiteManager in child processes that share one database file in the session folder. A
 * session touches the manager for the first time in its own child, works on the file and returns
 * its findings as one string, often several results joined together. What a later session finds is
 * thus what really reached the disk, even after a kill. Some tests also change bytes of the file
 * between sessions and then look at the log.
 */
#include "src/kiv_core/storage/sqlite_manager.h"

#include "tests/kiv_core/storage/session.h"

#include <fstream>

namespace {

// To be called inside a session: used in the parent, the instance would be set up there and
// inherited by the children forked later.
SQLiteManager& database() { return *SQLiteManager::getInstance(); }

class Sqlite : public Sessions { };

TEST_F(Sqlite, keepsHostileTextsAsTheyAre)
{
    const std::string hostile = "x'); DROP TABLE event_log; --\n\"瓶子\" ? %s";
    EXPECT_EQ(session([&] {
        database().createTable("CREATE TABLE event_log (name TEXT, count INTEGER, share REAL)", "event_log");
        for (int i = 0; i < 2; ++i)
            database().insertData("INSERT INTO event_log VALUES (?, ?, ?)", { hostile, int64_t { i }, 0.5 });
        // The parts are 2 rows with the same text, 0 for the table name with a quote in it, 1
        // because event_log still stands, and "0.5" cut from "0.500000".
        return std::to_string(database().getDataCount("SELECT * FROM event_log WHERE name = ?", { hostile }))
            + std::to_string(database().tableIsExist("a' or '1'='1")) + std::to_string(database().tableIsExist("event_log"))
            + std::to_string(database().getOneLineOneFloat("SELECT share FROM event_log")).substr(0, 3);
    }),
        "2010.5");
}

TEST_F(Sqlite, losesNoRowWhenKilled)
{
    session([] { return std::to_string(database().createTable("CREATE TABLE rows (number INTEGER)", "rows")); });
    const auto told = folder / "told";
    for (int delay : { 0, 700, 5'000, 20'000 }) {
        // Passed as `start`, database() runs before the delay begins, so the kill falls into the
        // inserts and not into the set-up.
        killedSession(
            database,
            [&] {
                std::ofstream output(told);
                for (int64_t row = 0;; ++row) {
                    // A number is told only after its insert answered 0, and std::endl hands it to
                    // the system at once, where it outlives the killed process.
                    if (database().insertData("INSERT INTO rows VALUES (?)", { row }) == 0)
                        output << row << std::endl;
                }
            },
            delay);
        std::ifstream input(told);
        // Stays -1 if the child was killed before it told of any row.
        int last = -1, row;
        while (input >> row)
            last = row;
        std::string kept = session([] { return std::to_string(database().getOneLineOneInt("SELECT max(number) FROM rows")); });
        // The table may be ahead of `told`, as the kill can fall between an insert and its line,
        // but it must not be behind.
        EXPECT_GE(std::stoi(kept), last);
    }
}

TEST_F(Sqlite, tellsTablesColumnsAndErrors)
{
    EXPECT_EQ(session([] {
        std::string answer;
        auto add = [&](auto value) { answer += std::to_string(value) + " "; };
        add(database().tableColumnIsExist("t", "a"));
        add(database().createTable("CREATE TABLE t (a INTEGER, b TEXT)", "t"));
        add(database().createIndex("t_a", "t", "a"));
        add(database().indexIsExist("t_a"));
        add(database().tableColumnIsExist("t", "a"));
        // The column name is compared with its case, although SQL itself would take "A" for a.
        add(database().tableColumnIsExist("t", "A"));
        add(database().getOneLineOneInt("SELECT count(*) FROM t"));
        add(database().getDataCount("SELECT * FROM t"));
        // Both statements of the one text are run: the 3 read next comes from the second.
        add(database().insertData("INSERT INTO t VALUES (1, NULL); INSERT INTO t VALUES (3, 'x')"));
        // The rows are 1 and 3 in this order, and the answer is 3: the last row wins, not the
        // first.
        add(database().getOneLineOneInt("SELECT a FROM t ORDER BY a"));
        add(database().getDataCount("SELECT missing FROM t"));
        // An empty statement counts as done and sets the code to 0, yet the message of the failed
        // query before it remains.
        add(database().insertData(""));
        add(database().getErrorCode());
        return answer + database().getErrorMsg();
    }),
        "0 0 0 1 1 0 0 0 0 3 -1 0 0 no such column: missing");
}

TEST_F(Sqlite, opensAnewBetweenAttempts)
{
    EXPECT_EQ(session([] {
        database().createTable("CREATE TABLE t (a INTEGER)", "t");
        bool failed = database().executeSQLWithRetry("INSERT INTO missing VALUES (1)", "", "", 2);
        bool negative = database().executeSQLWithRetry("INSERT INTO t VALUES (1)", "", "", -1);
        // The number counts repeats after the first attempt: 0 still runs the statement once,
        // while -1 above runs nothing, so a single row is there in the end.
        bool done = database().executeSQLWithRetry("INSERT INTO t VALUES (1)", "", "", 0);
        return std::to_string(failed) + std::to_string(negative) + std::to_string(done)
            + std::to_string(database().getDataCount("SELECT * FROM t"));
    }),
        "0011");
}

TEST_F(Sqlite, beginsANewFileInPlaceOfADamagedOne)
{
    const auto path = folder / "writable/database.db";
    std::ofstream(path) << std::string(10'000, 'x');
    EXPECT_EQ(session([] { return std::to_string(database().createTable("CREATE TABLE t (a INTEGER)", "t")); }), "0");
    EXPECT_NE(log.find("database.db is damaged"), std::string::npos) << log;
    EXPECT_TRUE(std::filesystem::exists(path.string() + ".damaged"));
}

TEST_F(Sqlite, reportsAChangedLetterOnceAndKeepsTheRows)
{
    const auto path = folder / "writable/database.db";
    const auto countRows = [] { return std::to_string(database().getDataCount("SELECT * FROM t")); };
    session([] { // So many writes that they pass from the write-ahead log into the file.
        database().createTable("CREATE TABLE t (a TEXT)", "t");
        // By SQLite's default the log is moved over at 1000 pages; 1200 inserts committed one by
        // one pass that mark.
        for (int i = 0; i < 1200; ++i)
            database().insertData("INSERT INTO t VALUES (?)", { i == 0 ? "first" : "later" });
        return "";
    });
    // A run on the untouched file must log nothing about it, so that the report below can be put
    // down to the changed letter.
    session(countRows);
    EXPECT_EQ(log.find("database.db"), std::string::npos) << log;

    std::stringstream bytes;
    bytes << std::ifstream(path).rdbuf();
    // "first" becomes "wirst": the length stays the same, so the structure of the file holds and
    // all 1200 rows can still be counted.
    std::fstream(path).seekp(bytes.str().rfind("first")).put('w');
    for (const bool isReported : { true, false }) {
        EXPECT_EQ(session(countRows), "1200");
        EXPECT_EQ(log.find("not as it was last saved") != std::string::npos, isReported) << log;
    }
}

TEST_F(Sqlite, findsDamageBehindASoundHeader)
{
    session([] {
        database().createTable("CREATE TABLE t (a TEXT)", "t");
        for (int64_t i = 0; i < 100; ++i)
            database().insertData("INSERT INTO t VALUES (?)", { std::string(500, 'x') });
        // Closing the last connection makes SQLite move the write-ahead log into the file;
        // otherwise the rows might still be read from the log, past the bytes overwritten below.
        database()._closeDB();
        return "";
    });
    const std::string overwritten(8192, '?');
    // Bytes 4096 to 12287 are replaced. The start of the file with SQLite's header remains, and
    // opening with `in` as well as `out` keeps the rest from being cut off.
    std::fstream(folder / "writable/database.db", std::ios::in | std::ios::out | std::ios::binary)
        .seekp(4096)
        .write(overwritten.data(), static_cast<std::streamsize>(overwritten.size()));
    // The answer 1 is the new row alone: the 100 old ones are gone and the table was made anew.
    EXPECT_EQ(session([] {
        database().createTable("CREATE TABLE IF NOT EXISTS t (a TEXT)", "t");
        database().insertData("INSERT INTO t VALUES ('new')");
        return std::to_string(database().getDataCount("SELECT * FROM t"));
    }),
        "1")
        << log;
}

}
