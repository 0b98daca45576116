// A named space of persistent data: small values by key, and a folder of files. Synced spaces belong to the player and can
// move with him, local ones stay on the device.
#pragma once

#include "platform/engine/file/user_defaults.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

namespace kv {
class Store;
}

class DataSaveSpace final : public vestra::KeyValueSpace {
public:
    DataSaveSpace(const std::string& name, bool isSync) : DataSaveSpace(name, "", isSync) { }
    DataSaveSpace(const std::string& name, const std::string& cryptKey, bool isSync);

    // --- Values: the default for an absent key; `exists` tells which it was ---------------------------------------
    bool getBoolForKey(const std::string& key, bool def, bool* exists = nullptr) override;
    int32_t getIntegerForKey(const std::string& key, int32_t def, bool* exists = nullptr) override;
    int64_t getInt64ForKey(const std::string& key, int64_t def, bool* exists = nullptr) override;
    float getFloatForKey(const std::string& key, float def, bool* exists = nullptr) override;
    double getDoubleForKey(const std::string& key, double def, bool* exists = nullptr) override;
    std::string getStringForKey(const std::string& key, const std::string& def, bool* exists = nullptr) override;
    std::vector<std::string> getVectorForKey(const std::string& key, const std::vector<std::string>& def, bool* exists = nullptr);
    std::string getDataForKey(const std::string& key, const std::string& def, bool* exists = nullptr); // def is Base64 too

    bool setBoolForKey(const std::string& key, bool value) override;
    bool setIntegerForKey(const std::string& key, int32_t value) override;
    bool setInt64ForKey(const std::string& key, int64_t value) override;
    bool setFloatForKey(const std::string& key, float value) override;
    bool setDoubleForKey(const std::string& key, double value) override;
    bool setStringForKey(const std::string& key, const std::string& value) override;
    bool setVectorForKey(const std::string& key, const std::vector<std::string>& value);
    bool setDataForKey(const std::string& key, const char* text); // kept as Base64
    void removeKey(const std::string& key) override;

    // --- Files, by name in the space's folder ---------------------------------------------------------------------
    std::string getFilesFolder() const; // ends in "/"
    std::string getWritablePath() const { return getFilesFolder(); }
    void addSearchPath(bool front) const;

    bool persistFile(const std::string& name, const std::string& content);
    bool readFile(const std::string& name, std::string& content) const;
    bool readPartialFile(const std::string& name, std::string& content, int64_t position, size_t length) const;
    bool removeFile(const std::string& name);
    std::set<std::string> listAllFiles() const { return fileNames; }

    // On a thread of their own, which calls back.
    bool persistFile(const std::string& name, const std::string& content, std::function<void(bool)> done);
    bool readFile(const std::string& name, std::function<void(const std::string&)> done) const;

    // --- The store itself -----------------------------------------------------------------------------------------
    kv::Store* getMMKV() const { return mmkv; }
    bool backupMMKV();
    bool restoreMMKV();
    bool isLost() const; // Neither the store nor its backup can be used.

private:
    std::string backupFolder() const;
    bool hasBackup() const;
    void _initFileFolder();
    template <typename T> bool store(const std::string& key, const T& value);

    kv::Store* mmkv;
    std::string spaceId;
    std::string mmkvPath;
    std::string documentPath;
    std::set<std::string> fileNames;
    bool isSync;
};
