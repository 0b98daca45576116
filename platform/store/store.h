// Small persistent key-value stores, one file each. What was set is there again after the process was killed.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

class Database;
class Store;

// The folder of the stores that are opened without one of their own. Stores already open stay where they are.
void initialize(const std::string& rootFolder);

// Never null. An id that is open already gives the same store, whatever the folder. A file that is damaged or can't be read
// is set aside as "<id>.damaged" and a new one begun. Encryption is not supported: a key throws std::invalid_argument.
Store* open(const std::string& id, const std::string& folder = {}, const std::string& cryptKey = {});

// Each operation is safe from any thread, but nobody may use a store that is being closed.
// Numbers and bools read as each other; any other mismatch counts as absent.
class Store {
public:
    bool isOpen() const { return database != nullptr; } // False when neither the file nor a new one can be used.
    bool hasRefusedWrites() const { return isRefusing; } // For want of room, say.

    bool containsKey(std::string_view key) const;

    bool getBool(std::string_view key, bool def = false, bool* present = nullptr) const;
    int32_t getInt32(std::string_view key, int32_t def = 0, bool* present = nullptr) const;
    uint32_t getUInt32(std::string_view key, uint32_t def = 0, bool* present = nullptr) const;
    int64_t getInt64(std::string_view key, int64_t def = 0, bool* present = nullptr) const;
    float getFloat(std::string_view key, float def = 0, bool* present = nullptr) const;
    double getDouble(std::string_view key, double def = 0, bool* present = nullptr) const;

    // False and `out` unchanged when the key is absent.
    bool getString(std::string_view key, std::string& out) const;
    bool getVector(std::string_view key, std::vector<std::string>& out) const;

    // False when nothing was stored: a key of more than 500 bytes, a full disk.
    bool set(std::string_view key, bool value);
    bool set(std::string_view key, int32_t value);
    bool set(std::string_view key, uint32_t value);
    bool set(std::string_view key, int64_t value);
    bool set(std::string_view key, float value);
    bool set(std::string_view key, double value);
    bool set(std::string_view key, const std::string& value);
    bool set(std::string_view key, const char* value);
    bool set(std::string_view key, const std::vector<std::string>& value);
    void removeValueForKey(std::string_view key);

    bool sync(); // the file alone holds everything, and is on the disk
    void close(); // releases the file and deletes the store

    // Copies the store to or from a file of its id in another folder. The store stays in use.
    bool backup(const std::string& folder);
    bool restore(const std::string& folder); // false and nothing changed when there is no sound copy
    // Nothing without a sound copy, and 0 without the key.
    std::optional<int64_t> getInt64OfBackup(const std::string& folder, std::string_view key) const;
    // For a store that can't do without its old values. Nothing is stored from then on, and a file that was set aside when the
    // store was opened is moved back: the next start may be able to read it.
    void giveUp();

private:
    friend class Batch;
    friend Store* open(const std::string&, const std::string&, const std::string&);

    Store(std::string id, std::string path);
    ~Store();

    template <typename Number> Number getNumber(std::string_view key, Number def, bool* present) const;
    template <typename Bind> bool store(std::string_view key, Bind bind);
    void joinBatch();
    void endBatch();
    void noteRefusal(const std::string& text);

    const std::string id;
    const std::string path;
    mutable std::mutex mutex;
    bool isOldSetAside = false;
    std::unique_ptr<Database> database; // null when the file can't be used: nothing is stored then
    std::atomic<bool> isRefusing = false;
};

}
