// Files that must never be left half written.
#pragma once

#include <string>
#include <string_view>

namespace os {

// A file on its way carries this after its name. One that is found later was cut short and can go.
inline constexpr std::string_view unfinishedSuffix = ".unfinished";

// Writes beside the file and then takes its place: after a kill or on a full disk the old content is still there.
// False, with a line in the log, when anything failed. The folder must exist.
bool replaceFile(const std::string& path, std::string_view content);

}
