// The file work of the hot update. Every name that comes from the server or from an archive passes through pathInside().
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace HotUpdate {

// The folder and the name with one "/" between them. Nothing for a name that would be the folder itself or lead out of it.
std::optional<std::string> pathInside(const std::string& folder, const std::string& name);
bool liesInside(const std::string& folder, const std::string& path);

bool ensureDirectoryExists(const std::string& filePath); // makes the folder that holds the file
bool copyFile(const std::string& source, const std::string& destination); // whole or not at all
// Makes no folders for the members, and fails when they are larger than that together.
bool unzipFile(const std::string& archivePath, const std::string& destFolder, uint64_t mostBytes);

// Moves every file of one folder to the same place in the other, where it replaces an older one, and removes the first folder.
bool moveTempFilesToPatch(const std::string& from, const std::string& to);

bool logFailure(const std::string& text); // always false

}
