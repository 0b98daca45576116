#include "src/kiv_core/storage/folder_seal.h"

#include "platform/base/checksum.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;
using vestra::FileUtils;

namespace kivcore {

namespace {

std::string sealPathOf(const std::string& folder) { return folder + ".seal"; }

uint32_t checksumOfFile(const fs::path& path, uint32_t sum)
{
    std::ifstream file(path, std::ios::binary);
    for (char block[16384]; file.read(block, sizeof block).gcount() > 0;)
        sum = os::checksum({ block, static_cast<size_t>(file.gcount()) }, sum);
    return sum;
}

// The files' checksums are added up, since they are listed in any order.
std::string sealFor(const std::string& folder)
{
    uint32_t total = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(folder, error), end; entry != end; entry.increment(error)) {
        if (entry->is_regular_file(error))
            total += checksumOfFile(entry->path(), os::checksum(entry->path().lexically_relative(folder).string()));
    }
    return std::to_string(total);
}

}

void sealFolder(const std::string& folder)
{
    if (!FileUtils::getInstance()->isFileExist(sealPathOf(folder)))
        FileUtils::getInstance()->writeStringToFile(sealFor(folder), sealPathOf(folder));
}

void unsealFolder(const std::string& folder) { FileUtils::getInstance()->removeFile(sealPathOf(folder)); }

bool removeFolderIfDamaged(const std::string& folder)
{
    FileUtils& files = *FileUtils::getInstance();
    if (!files.isFileExist(sealPathOf(folder)) || files.getStringFromFile(sealPathOf(folder)) == sealFor(folder))
        return false;
    os::log(os::LogWarning, "data", folder + " is damaged and is removed, so that it can be downloaded again");
    files.removeFolder(folder);
    unsealFolder(folder);
    return true;
}

}
