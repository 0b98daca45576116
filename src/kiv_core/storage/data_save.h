// All data spaces of the process. The engine's user defaults and writable folder lie in the default synced one.
#pragma once

#include "src/kiv_core/storage/data_space.h"
#include "src/kiv_core/storage/old_data.h"

#include <atomic>
#include <future>
#include <memory>
#include <regex>
#include <unordered_map>
#include <unordered_set>

class DataSave {
public:
    // Sends the engine's user defaults and writable folders here. Called first of all when the game starts; the host has
    // given the platform's writable folder before.
    static void install();
    static DataSave* getInstance(); // never destroyed
    virtual ~DataSave() = default;

    // Opened on first use; the default space for an empty name. Ask anew each time: an import replaces synced spaces.
    DataSaveSpace* SyncSpace(const std::string& name = {}, const std::string& cryptKey = {});
    DataSaveSpace* InsyncSpace(const std::string& name = {}, const std::string& cryptKey = {});
    std::string getSyncDir() const;
    void backupSpaces(); // a damaged store is restored from its backup when it is opened

    // --- The player's data as one archive, and back. Nobody may use synced spaces during a commit ------------------
    // Exports the synced spaces. It fails until the files of the old scheme have been moved.
    std::pair<bool, std::string> getSyncData();
    bool loadSyncData(const std::string& archive);
    bool commitSyncData();

    // --- Data of the storage scheme before this one ---------------------------------------------------------------
    void tryConvertOldData(const DataSyncConfig& config, bool force);
    bool convertKVInt(const std::string& key, int value);
    bool convertKVBool(const std::string& key, bool value);
    bool convertKVFloat(const std::string& key, float value);
    bool convertKVDouble(const std::string& key, double value);
    bool convertKVString(const std::string& key, const std::string& value);

private:
    using Spaces = std::unordered_map<std::string, std::shared_ptr<DataSaveSpace>>;

    DataSave();
    void _initializeDefaultSpaces();
    DataSaveSpace* _tryInitSpace(const std::string& name, bool isSync, const std::string& cryptKey);
    void recordName(const std::string& name, bool isSync);
    void finishInterruptedImport();
    void _startCleanDropedData();
    void _convertOldData(const DataSyncConfig& config);
    bool _checkOldKVNoNeedSync(const std::string& key) const;
    DataSaveSpace* spaceForOldKey(const std::string& key);

    std::vector<std::string> syncSpaceNames, localSpaceNames; // all that were ever opened
    std::shared_ptr<DataSaveSpace> defaultSyncSpace, defaultLocalSpace;
    Spaces syncSpaces, localSpaces;
    std::future<void> cleaning;

    bool oldDataConverted = false;
    std::atomic<bool> converting { false }; // stays set: one conversion a process
    std::unordered_set<std::string> noSyncKeys;
    std::vector<std::regex> noSyncKeyPatterns;
    DataSyncConfig syncConfig;
};
