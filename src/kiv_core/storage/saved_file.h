// A saved file that has lost its end, a bit or everything often still parses. A checksum in the user defaults shows it.
#pragma once

#include <string>
#include <string_view>

namespace kivcore {

bool writeSavedFile(const std::string& path, const std::string& content); // Whole or not at all.

// The content of a missing file is empty. False is answered only once, and is also possible after a kill inside a save, so it
// calls for a line in the log but not for dropping what can still be read.
bool isAsSaved(const std::string& path, std::string_view content);

}
