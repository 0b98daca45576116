// One SQLite file in the writable folder, and the text of its last error. Values belong into the value list, one for each
// "?" of the statement: what a player or a server wrote never becomes part of a statement's text.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

namespace kivcore {

class SqliteDatabase {
public:
    using Value = std::variant<int64_t, double, std::string>;
    using Values = std::vector<Value>;
    using RowCallback = int (*)(void* context, int columns, char** texts, char** names); // not 0 stops the query

    // Runs every statement of the text; 0 or SQLite's error code. Each row goes to the function: texts, null for NULL.
    using RowFunction = std::function<int(int columns, char** texts, char** names)>;
    int run(const std::string& statement, const Values& values = {}, const RowFunction& onRow = {});

    bool tableIsExist(const std::string& table);
    bool tableColumnIsExist(const std::string& table, const std::string& column);
    int createTable(const std::string& statement, const std::string& table);
    int deleteTable(const std::string& statement, const std::string& table);
    int alterTableName(const std::string& oldName, const std::string& newName);

    int insertData(const std::string& statement, const Values& values = {}) { return run(statement, values); }
    int updateData(const std::string& statement, const Values& values = {}) { return run(statement, values); }
    int deleteData(const std::string& statement, const Values& values = {}) { return run(statement, values); }
    int getDataCount(const std::string& query, const Values& values = {}); // rows; -1 on failure
    int getDataInfo(const std::string& query, const Values& values, RowCallback callback, void* context);
    int getChangesLines();
    int64_t lastInsertRowId();

    std::string getErrorMsg() const { return errorMsg; } // of the last failure; a success keeps it
    int getErrorCode() const { return errorCode; } // of the last statement

    // While one lives, all databases are closed, so that their folder can be copied or replaced; others wait.
    class AllClosed {
    public:
        AllClosed();
        ~AllClosed();
        AllClosed(const AllClosed&) = delete;

    private:
        std::vector<SqliteDatabase*> reopened;
    };

protected:
    SqliteDatabase(std::string fileName, std::vector<std::string> pragmas);
    ~SqliteDatabase();
    SqliteDatabase(const SqliteDatabase&) = delete;

    int open(); // Reopens an open database. A damaged file is set aside as "<name>.damaged".
    int close();
    int execute(const std::string& statement, const Values& values = {}, const RowFunction& onRow = {}); // records no error

    const std::string fileName;
    const std::vector<std::string> pragmas;
    std::recursive_mutex mutex;
    sqlite3* db = nullptr;
    std::string errorMsg;
    int errorCode = 0;
};

}
