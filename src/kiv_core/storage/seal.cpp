/*
 * Writes a checksum of a file or a whole folder into a file beside it, and later computes it again
 * to compare. A change has to be framed by unseal() before and seal() after, since an existing
 * seal is not renewed.
 */
#include "src/kiv_core/storage/seal.h"

#include "platform/base/checksum.h"
#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace kivcore {

namespace {

std::string sealPathOf(const std::string& path) { return path + ".seal"; }

uint32_t checksumOfFile(const fs::path& path, uint32_t sum)
{
    std::ifstream file(path, std::ios::binary);
    // The last, short block makes read() fail but still counts: 40000 bytes come as 16384, 16384
    // and 7232.
    for (char block[16384]; file.read(block, sizeof block).gcount() > 0;)
        sum = os::checksum({ block, static_cast<size_t>(file.gcount()) }, sum);
    return sum;
}

// The checksums of a folder's files are added up, since they are listed in any order.
std::string sealFor(const std::string& path)
{
    std::error_code error;
    if (fs::is_regular_file(path, error))
        return std::to_string(checksumOfFile(path, os::checksum({})));
    // Each file's checksum starts from that of its relative path, so a moved or renamed file
    // changes the total too. The sum may wrap around.
    uint32_t total = 0;
    for (fs::recursive_directory_iterator entry(path, error), end; entry != end; entry.increment(error)) {
        if (entry->is_regular_file(error))
            total += checksumOfFile(entry->path(), os::checksum(entry->path().lexically_relative(path).string()));
    }
    return std::to_string(total);
}

}

void seal(const std::string& path)
{
    if (std::error_code error; fs::exists(path, error) && !fs::exists(sealPathOf(path), error))
        os::replaceFile(sealPathOf(path), sealFor(path));
}

void unseal(const std::string& path)
{
    std::error_code ignored;
    fs::remove(sealPathOf(path), ignored);
}

bool isSealBroken(const std::string& path)
{
    std::error_code error;
    return fs::exists(sealPathOf(path), error) && os::readFile(sealPathOf(path)) != sealFor(path);
}

bool removeFolderIfDamaged(const std::string& folder)
{
    if (!isSealBroken(folder))
        return false;
    os::log(os::LogWarning, "data", folder + " is damaged and is removed, so that it can be downloaded again");
    vestra::FileUtils::getInstance()->removeFolder(folder);
    // The seal goes last: if the process ends during the removal, what remains is still found
    // broken the next time.
    unseal(folder);
    return true;
}

}
