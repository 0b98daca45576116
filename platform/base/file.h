// Files that must never be left half written.
#pragma once

#include <string>
#include <string_view>

namespace os {

// The suffix of a file that is still being written. A leftover with it is incomplete and can be deleted.
inline constexpr std::string_view unfinishedSuffix = ".unfinished";

// Writes beside the file and then takes its place: after a kill or on a full disk the old content is still there.
// False, with a line in the log, when anything failed. The folder must exist.
bool replaceFile(const std::string& path, std::string_view content);

}
