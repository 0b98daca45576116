// The folder with the player's progress, which only one game at a time may use.
#pragma once

#include "app/backend/folder_lock.h"

#include <filesystem>
#include <optional>
#include <string>

class DataFolder {
public:
    ~DataFolder();

    // Makes and locks the folder; without a name, a new one that goes with this object. Gives what is wrong, or nothing.
    std::optional<std::string> open(const std::filesystem::path& wanted);

    const std::filesystem::path& path() const { return root; }
    std::filesystem::path gameFiles() const { return root / "game"; } // The game takes over every file in its folder.

private:
    std::filesystem::path root;
    bool isThrownAway = false;
    backend::FolderLock lock;
};
