// Whole files: reading one, and replacing one so that it is never left half written.
#pragma once

#include <string>
#include <string_view>

namespace os {

// Empty for a file that cannot be read. The path is one of the disk; the engine's search paths are not tried.
std::string readFile(const std::string& path);
bool readFile(const std::string& path, std::string& content); // False, and nothing changed, when it cannot be read.

// The suffix of a file that is still being written. A leftover with it is incomplete and can be deleted.
inline constexpr std::string_view unfinishedSuffix = ".unfinished";

// Writes beside the file and then takes its place: after a kill or on a full disk the old content is still there.
// False, with a line in the log, when anything failed. The folder must exist.
bool replaceFile(const std::string& path, std::string_view content);

}
