/*
 * Keeps the folder of the packaged files and lists what lies in it.
 */
#include "platform/base/device.h"

#include <filesystem>

namespace os {

namespace {

std::string& packagedFiles()
{
    static auto* folder = new std::string; // read by threads that outlive main
    return *folder;
}

}

int apiLevel() { return 30; }

const std::string& assetFolder() { return packagedFiles(); }

void setAssetFolder(std::string folder)
{
    // Paths are built by plain appending, so the slash must be there. An empty folder stays empty
    // and means that none is set.
    if (!folder.empty() && folder.back() != '/')
        folder += '/';
    packagedFiles() = std::move(folder);
}

std::vector<std::string> assetNames(const std::string& folder)
{
    std::vector<std::string> names;
    std::error_code error;
    if (assetFolder().empty())
        return names;
    // With an error code, a missing folder gives an empty list instead of an exception.
    for (const auto& entry : std::filesystem::directory_iterator(assetFolder() + folder, error)) {
        if (entry.is_regular_file(error))
            names.push_back(entry.path().filename().string());
    }
    return names;
}

}
