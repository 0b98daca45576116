/*
 * Puts together the paths of the data spaces as plain text, without creating or checking a folder:
 * each space is a fixed name below one root.
 */
#include "src/kiv_core/storage/folders.h"

#include "platform/engine/file/file_utils.h"

namespace Utils {

std::string joinPath(std::initializer_list<std::string> parts)
{
    std::string path;
    for (const std::string& part : parts) {
        if (!part.empty())
            path += (path.empty() || path.ends_with('/') ? "" : "/") + part;
    }
    return path;
}

// The name is appended without a separator, so the platform's path must end in a slash.
std::string getRootDir() { return vestra::FileUtils::getInstance()->getPlatformWritablePath() + "_game_data"; }

std::string getSyncDir() { return joinPath({ getRootDir(), "sync" }); }

std::string getLocalDir() { return joinPath({ getRootDir(), "local" }); }

std::string getSyncTempDir() { return joinPath({ getRootDir(), "tempSync" }); }

std::string getDropedDir() { return joinPath({ getRootDir(), "droped" }); }

}
