// A folder for one test, with a packaged part and a writable one.
#pragma once

#include "platform/base/device.h"
#include "platform/engine/file/file_utils.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

// The asset folder and the writable path are settings of the whole process, so two of these must
// not be alive at once.
class TemporaryFolder {
public:
    TemporaryFolder()
        : path(
            std::filesystem::temp_directory_path() / ("engine_test_" + std::to_string(getpid()) + "_" + std::to_string(++count)))
    {
        std::filesystem::create_directories(path / "package");
        std::filesystem::create_directories(path / "data");
        os::setAssetFolder(packaged());
        vestra::FileUtils::getInstance()->setPlatformWritablePath(writable());
    }
    ~TemporaryFolder()
    {
        // Both settings are cleared before the folders they point to are deleted.
        os::setAssetFolder({});
        vestra::FileUtils::getInstance()->setPlatformWritablePath({});
        std::filesystem::remove_all(path);
    }

    // Ends in a slash, because callers append the file name directly.
    std::string packaged() const { return path.string() + "/package/"; }
    std::string writable() const { return path.string() + "/data/"; }

    static void write(const std::string& file, const std::string& content)
    {
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        std::ofstream(file, std::ios::binary) << content;
    }

private:
    // Tells the folders of one process apart, while the process id in the name separates test
    // programs running side by side.
    static inline int count = 0;
    std::filesystem::path path;
};
