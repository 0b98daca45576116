#include "src/tarvik_sdk/tools/archives.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/archive.h"

#include <filesystem>

using vestra::FileUtils;

bool tarvik::unpackArchive(const std::string& path, const std::string& password)
{
    FileUtils* files = FileUtils::getInstance();
    const std::filesystem::path fullPath = files->fullPathForFilename(path);
    if (!fullPath.is_absolute()) // missing, or in the package, where nothing can be written
        return false;
    const std::string archive = files->getStringFromFile(fullPath);
    if (archive.empty() || !Utils::extract_zip_from_string(archive, fullPath.parent_path(), password))
        return false;
    files->removeFile(fullPath);
    return true;
}

bool tarvik::unpackPackagedArchive(const std::string& localPath, const std::string& packagedName, const std::string& password)
{
    FileUtils* files = FileUtils::getInstance();
    if (!files->isFileExist(localPath)) {
        const vestra::Data archive = files->getDataFromFile(packagedName);
        if (archive.isNull() || !files->writeDataToFile(archive, localPath))
            return false;
    }
    return unpackArchive(localPath, password);
}
