/*
 * Writes a file and keeps its checksum in the user defaults, to be compared with the content when
 * the file is read again.
 */
#include "src/kiv_core/storage/saved_file.h"

#include "platform/base/checksum.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/user_defaults.h"

using vestra::UserDefaults;

namespace kivcore {

namespace {

// The folder is left out, so saved files need different names even when they lie in different
// folders.
std::string checksumKeyOf(const std::string& path) { return path.substr(path.rfind('/') + 1) + ".checksum"; }

}

bool writeSavedFile(const std::string& path, const std::string& content)
{
    if (!vestra::FileUtils::getInstance()->writeStringToFile(content, path))
        return false;
    UserDefaults::getInstance()->setInt64ForKey(checksumKeyOf(path), os::checksum(content));
    return true;
}

bool isAsSaved(const std::string& path, std::string_view content)
{
    const int64_t found = os::checksum(content);
    // Without a stored checksum the default is the one just found, so the file passes.
    if (UserDefaults::getInstance()->getInt64ForKey(checksumKeyOf(path), found) == found)
        return true;
    UserDefaults::getInstance()->deleteValueForKey(checksumKeyOf(path));
    return false;
}

}
