// Names of files, also in addresses and with backslashes.
#pragma once

#include <string>
#include <vector>

namespace tarvik {

inline bool isPath(const std::string& text) { return text.find_first_of("/\\") != text.npos; }
inline std::string lastPartOf(const std::string& path) { return path.substr(path.find_last_of("/\\") + 1); }
inline std::string withoutSuffix(const std::string& name) { return name.substr(0, name.rfind('.')); }
inline std::string suffixOf(const std::string& name) { return name.substr(name.rfind('.') + 1); } // all of it without a dot

std::vector<std::string> fileNamesIn(const std::string& folder); // only of its regular files

}
