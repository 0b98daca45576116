// Folders as ZIP archives in memory, and back.
#pragma once

#include <cstdint>
#include <set>
#include <string>

namespace Utils {

// All folders and files below; with names given, only the files of those names. Empty when there is nothing to pack.
std::string compress_folder_to_string(const std::string& folder, const std::set<std::string>& names = {});

// False when any entry fails or leads out of the destination, or when all files together are larger than `mostBytes`; what was
// written until then stays.
bool extract_zip_from_string(
    const std::string& archive, const std::string& destination, const std::string& password = {}, uint64_t mostBytes = 256 << 20);

}
