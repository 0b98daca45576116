// Files that the storage scheme before the data spaces left in the writable folder.
#pragma once

#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

// "data_sync_config.json": which of them stay on the device. All others move with the player.
struct DataSyncConfig {
    DataSyncConfig() = default;
    explicit DataSyncConfig(const std::string& json);

    bool staysLocal(const std::string& relativePath) const;

    bool enableOldDataConvert = false;
    std::unordered_set<std::string> insyncExactFiles;
    std::vector<std::string> insyncContainsFiles;
    std::unordered_set<std::string> insyncKVList;
};

// Moves each file to the folder that `target` names for its relative path; files of other services stay. Throws
// std::filesystem::filesystem_error.
void moveOldFiles(const std::string& folder, const std::function<std::string(const std::string& relativePath)>& target);

void safeRename(const std::string& from, const std::string& to); // also between devices; replaces what is there
