/*
 * Keeps typed values by key in SQLite files, one `Store` per id, handed out by a registry. Getters
 * check the SQLite type of the row they find; setters bind their value through `store`. Both hold
 * the store's mutex, as the connection is opened without a lock of its own. Batch state belongs to
 * the thread: the first write into a store begins a transaction, and the end of the outermost
 * batch commits it, then runs the waiting steps if nothing was refused.
 */
#include "platform/store/store.h"

#include "platform/base/device.h"
#include "platform/base/log.h"
#include "platform/store/batch.h"
#include "platform/store/database.h"

#include <filesystem>
#include <limits>
#include <map>
#include <set>
#include <utility>

namespace fs = std::filesystem;

namespace kv {

namespace {

constexpr size_t longestKey = 500;
constexpr char asideSuffix[] = ".damaged";

// Never destroyed: threads may use their stores while the process ends.
struct Registry {
    // Guards the root and the map. Where a store's mutex is needed too, this one is taken first.
    std::mutex mutex;
    std::string root;
    std::map<std::string, Store*> stores;
};

Registry& registry()
{
    static auto* instance = new Registry;
    return *instance;
}

thread_local int openBatches = 0;
thread_local std::set<std::string> storesInBatch; // By id, since a store may be closed before the batch ends.
thread_local std::vector<std::function<void()>> stepsAfterBatch;
thread_local bool isBatchStored = true;

void logError(const std::string& path, const std::string& text) { os::log(os::LogError, "store", path + ": " + text); }

// Takes the logs along, since SQLite would apply them to a new file.
void moveStore(const std::string& from, const std::string& to)
{
    for (const std::string suffix : { "", "-wal", "-journal" }) {
        // Cleared even when there is nothing to move, so that no log of an earlier file stays
        // beside the one that arrives.
        fs::remove_all(to + suffix);
        if (fs::exists(from + suffix))
            fs::rename(from + suffix, to + suffix);
    }
}

std::unique_ptr<Database> beginAnew(const std::string& path)
{
    // A store "a" goes to "a.damaged" and its log to "a.damaged-wal", so that SQLite still finds
    // the two together. The failed `Database` has closed the file by then.
    const std::string aside = path + asideSuffix;
    moveStore(path, aside);
    try {
        return std::make_unique<Database>(path, SQLITE_OPEN_CREATE);
    } catch (const std::exception&) {
        moveStore(aside, path); // The next start may be able to read it.
        throw;
    }
}

// Only damage makes room for a new file. Any other failure, such as a full disk, ends in the outer
// handler and gives null, as does an exception from `beginAnew`.
std::unique_ptr<Database> openDatabase(const std::string& path, bool& isOldSetAside)
{
    try {
        fs::create_directories(fs::path(path).parent_path());
        try {
            auto database = std::make_unique<Database>(path, SQLITE_OPEN_CREATE);
            if (const char* loss = database->lossAtOpening())
                logError(path, loss);
            return database;
        } catch (const Database::Damaged& damage) {
            logError(path, std::string("damaged or unreadable, and set aside: ") + damage.what());
            auto database = beginAnew(path);
            isOldSetAside = true;
            return database;
        }
    } catch (const std::exception& error) {
        logError(path, std::string("nothing will be stored, ") + error.what());
        return nullptr;
    }
}

// A list is kept as one value: for each text its length in four bytes, then the text.
std::string packed(const std::vector<std::string>& texts)
{
    std::string bytes;
    for (const std::string& text : texts) {
        // Lowest byte first: { "ab", "" } becomes 2 0 0 0 a b 0 0 0 0, and an empty list no bytes
        // at all.
        for (int shift = 0; shift < 32; shift += 8)
            bytes += static_cast<char>(text.size() >> shift);
        bytes += text;
    }
    return bytes;
}

bool unpack(std::string_view bytes, std::vector<std::string>& texts)
{
    while (!bytes.empty()) {
        if (bytes.size() < 4)
            return false;
        size_t length = 0;
        for (int i = 0; i < 4; i++)
            length |= static_cast<size_t>(static_cast<unsigned char>(bytes[i])) << 8 * i;
        bytes.remove_prefix(4);
        if (length > bytes.size())
            return false;
        texts.emplace_back(bytes.substr(0, length));
        bytes.remove_prefix(length);
    }
    return true;
}

// SQLite gives a null pointer for a value of no bytes. The bytes belong to the statement, so
// callers copy them before the query ends.
std::string_view bytesOf(const Query& row)
{
    auto bytes = static_cast<const char*>(sqlite3_column_blob(row.statement, 0));
    return { bytes, bytes ? static_cast<size_t>(sqlite3_column_bytes(row.statement, 0)) : 0 };
}

}

void initialize(const std::string& rootFolder)
{
    std::lock_guard lock(registry().mutex);
    registry().root = rootFolder;
}

Store* open(const std::string& id, const std::string& folder, const std::string& cryptKey)
{
    if (!cryptKey.empty())
        throw std::invalid_argument("stores can't be encrypted");
    std::lock_guard lock(registry().mutex);
    Store*& store = registry().stores[id];
    if (!store)
        store = new Store(id, fs::absolute(fs::path(folder.empty() ? registry().root : folder) / id));
    return store;
}

// Members are initialized in the order of their declaration: `path` and `isOldSetAside` must stay
// before `database`, since `openDatabase` reads the one and may set the other, which a later
// default would overwrite.
Store::Store(std::string id, std::string path)
    : id(std::move(id))
    , path(std::move(path))
    , database(openDatabase(this->path, isOldSetAside))
{
}

// Commits what an open batch has written so far; closing the connection would roll it back.
Store::~Store() { endBatch(); }

bool Store::containsKey(std::string_view key) const
{
    std::lock_guard lock(mutex);
    return database && database->find(key).next();
}

template <typename Number> Number Store::getNumber(std::string_view key, Number def, bool* present) const
{
    std::lock_guard lock(mutex);
    bool found = false;
    Number number = def;
    if (database) {
        Query row = database->find(key);
        if (row.next()) {
            int type = sqlite3_column_type(row.statement, 0);
            found = type == SQLITE_INTEGER || type == SQLITE_FLOAT || type == SQLITE_NULL;
            if (type == SQLITE_INTEGER)
                number = static_cast<Number>(sqlite3_column_int64(row.statement, 0));
            else if (found) {
                // SQLite has no NaN and keeps NULL in its place.
                double real
                    = type == SQLITE_NULL ? std::numeric_limits<double>::quiet_NaN() : sqlite3_column_double(row.statement, 0);
                // Casting NaN or a number out of range to an integer is undefined. A bool only
                // asks for something other than 0, so 0.5 reads as true.
                if constexpr (std::is_integral_v<Number> && !std::is_same_v<Number, bool>)
                    number = os::toInt<Number>(real);
                else
                    number = static_cast<Number>(real);
            }
        }
    }
    if (present)
        *present = found;
    return number;
}

bool Store::getBool(std::string_view key, bool def, bool* present) const { return getNumber(key, def, present); }
int32_t Store::getInt32(std::string_view key, int32_t def, bool* present) const { return getNumber(key, def, present); }
uint32_t Store::getUInt32(std::string_view key, uint32_t def, bool* present) const { return getNumber(key, def, present); }
int64_t Store::getInt64(std::string_view key, int64_t def, bool* present) const { return getNumber(key, def, present); }
float Store::getFloat(std::string_view key, float def, bool* present) const { return getNumber(key, def, present); }
double Store::getDouble(std::string_view key, double def, bool* present) const { return getNumber(key, def, present); }

bool Store::getString(std::string_view key, std::string& out) const
{
    std::lock_guard lock(mutex);
    if (!database)
        return false;
    Query row = database->find(key);
    if (!row.next() || sqlite3_column_type(row.statement, 0) != SQLITE_TEXT)
        return false;
    out = bytesOf(row);
    return true;
}

bool Store::getVector(std::string_view key, std::vector<std::string>& out) const
{
    std::lock_guard lock(mutex);
    if (!database)
        return false;
    Query row = database->find(key);
    // Unpacked aside, since `unpack` may have added texts before it meets a bad length, and `out`
    // must stay as it was then.
    std::vector<std::string> texts;
    if (!row.next() || sqlite3_column_type(row.statement, 0) != SQLITE_BLOB || !unpack(bytesOf(row), texts))
        return false;
    out = std::move(texts);
    return true;
}

// `bind` gives the value to the statement.
template <typename Bind> bool Store::store(std::string_view key, Bind bind)
{
    std::lock_guard lock(mutex);
    if (database && key.size() <= longestKey) {
        joinBatch();
        Query row = database->assign(key);
        // `bind` must set parameter 2 on every call, as the shared statement keeps old bindings
        // when it is reset. Text and blobs are not copied and have to last until `finish` returns.
        if (bind(row.statement) == SQLITE_OK && row.finish())
            return true;
        noteRefusal(std::string("not stored, ") + sqlite3_errmsg(sqlite3_db_handle(row.statement)));
    }
    // Also reached for a key that is too long or a store without a file: the steps of the batch
    // are dropped, but the store isn't marked as refusing.
    isBatchStored = false;
    return false;
}

bool Store::set(std::string_view key, int64_t value)
{
    return store(key, [&](sqlite3_stmt* row) { return sqlite3_bind_int64(row, 2, value); });
}

bool Store::set(std::string_view key, bool value) { return set(key, int64_t { value }); }
bool Store::set(std::string_view key, int32_t value) { return set(key, int64_t { value }); }
bool Store::set(std::string_view key, uint32_t value) { return set(key, int64_t { value }); }

bool Store::set(std::string_view key, double value)
{
    return store(key, [&](sqlite3_stmt* row) { return sqlite3_bind_double(row, 2, value); });
}

bool Store::set(std::string_view key, float value) { return set(key, double { value }); }

bool Store::set(std::string_view key, const std::string& value)
{
    return store(key,
        [&](sqlite3_stmt* row) { return sqlite3_bind_text64(row, 2, value.data(), value.size(), SQLITE_STATIC, SQLITE_UTF8); });
}

// Without this overload a literal would be stored as a bool, since a pointer converts to that
// sooner than to std::string.
bool Store::set(std::string_view key, const char* value) { return set(key, std::string(value)); }

bool Store::set(std::string_view key, const std::vector<std::string>& value)
{
    std::string bytes = packed(value);
    return store(key, [&](sqlite3_stmt* row) { return sqlite3_bind_blob64(row, 2, bytes.data(), bytes.size(), SQLITE_STATIC); });
}

void Store::removeValueForKey(std::string_view key)
{
    std::lock_guard lock(mutex);
    joinBatch();
    if (database && !database->erase(key).finish())
        noteRefusal("a value was not removed");
}

bool Store::sync()
{
    std::lock_guard lock(mutex);
    // The log can't be emptied inside a transaction, so an open batch is committed up to here; its
    // next write begins another.
    endBatch();
    return database && database->flush();
}

void Store::close()
{
    std::lock_guard lock(registry().mutex); // the id can be opened again once the file is released
    registry().stores.erase(id);
    delete this;
}

bool Store::backup(const std::string& folder)
{
    std::string copy = fs::absolute(fs::path(folder) / id);
    std::error_code error;
    fs::create_directories(fs::path(copy).parent_path(), error);
    std::lock_guard lock(mutex);
    endBatch();
    // A copy onto the store's own file is refused, since the final rename would replace the file
    // in use. A copy that doesn't exist yet counts as different.
    return database && !fs::equivalent(copy, path, error) && database->copyTo(copy);
}

bool Store::restore(const std::string& folder)
{
    std::lock_guard lock(mutex);
    if (!database)
        return false;
    // `takeFrom` begins a transaction of its own, and SQLite allows none inside another.
    endBatch();
    try {
        Database copy(fs::absolute(fs::path(folder) / id), 0);
        return database->takeFrom(copy);
    } catch (const std::exception& error) {
        logError(path, std::string("not restored, ") + error.what());
        return false;
    }
}

std::optional<int64_t> Store::getInt64OfBackup(const std::string& folder, std::string_view key) const
{
    try {
        Database copy(fs::absolute(fs::path(folder) / id), 0);
        Query row = copy.find(key);
        return row.next() ? sqlite3_column_int64(row.statement, 0) : 0;
    } catch (const std::exception&) {
        return {};
    }
}

// The new file is closed before `moveStore` replaces it with the old one, and what it had taken in
// is lost. A second call finds the flag cleared and moves nothing.
void Store::giveUp()
{
    std::lock_guard lock(mutex);
    endBatch();
    database = nullptr;
    if (!std::exchange(isOldSetAside, false))
        return;
    try {
        moveStore(path + asideSuffix, path);
        logError(path, "the file is back in its place, for the next start");
    } catch (const std::exception& error) {
        logError(path, std::string("the file stays aside, ") + error.what());
    }
}

// `begin` does nothing inside an open transaction, so later writes of a batch join the first. A
// thread without a batch begins none, but its write still falls into one that another thread has
// open.
void Store::joinBatch()
{
    if (openBatches == 0 || !database)
        return;
    storesInBatch.insert(id);
    database->begin();
}

// Does nothing without an open transaction. Callers hold the mutex, except the destructor.
void Store::endBatch()
{
    if (database && !database->commit())
        noteRefusal("a batch was not stored");
}

void Store::noteRefusal(const std::string& text)
{
    logError(path, text);
    isBatchStored = false;
    isRefusing = true;
}

Batch::Batch()
{
    // Forgets earlier refusals in this thread, which would otherwise hold back the steps of this
    // batch.
    if (openBatches++ == 0)
        isBatchStored = true;
}

Batch::~Batch()
{
    if (--openBatches > 0)
        return;
    for (const std::string& id : std::exchange(storesInBatch, {})) {
        // Held until the commit is done, so that the store can't be closed in between.
        std::lock_guard lock(registry().mutex);
        if (const auto open = registry().stores.find(id); open != registry().stores.end()) {
            std::lock_guard storeLock(open->second->mutex);
            open->second->endBatch();
        }
    }
    // Taken out first, so that dropped steps don't run after the next batch, and a step may open a
    // batch itself. No lock is held here, so steps may use stores.
    const auto steps = std::exchange(stepsAfterBatch, {});
    if (!isBatchStored)
        return;
    for (const auto& step : steps)
        step();
}

bool Batch::isOpen() { return openBatches > 0; }

void Batch::whenStored(std::function<void()> step)
{
    if (isOpen())
        stepsAfterBatch.push_back(std::move(step));
    else
        step();
}

}
