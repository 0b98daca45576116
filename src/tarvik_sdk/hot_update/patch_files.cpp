#include "src/tarvik_sdk/hot_update/patch_files.h"

#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/file/zip_reader.h"

#include <filesystem>
#include <fmt/core.h>
#include <fstream>
#include <vector>

namespace HotUpdate {

namespace fs = std::filesystem;

namespace {

bool unzipMember(vestra::ZipReader& archive, int index, const std::string& destFolder, uint64_t& bytesLeft)
{
    const std::string name = archive.entry(index).name;
    if (name.empty())
        return logFailure("Could not read file info");
    if (!archive.openEntry(index))
        return logFailure("Could not open file");
    std::ofstream file;
    if (const auto path = pathInside(destFolder, name); path && !name.ends_with('/'))
        file.open(*path, std::ios::binary);
    if (!file.is_open())
        return logFailure("Could not open destination file");

    char chunk[8192];
    int64_t count = 0;
    while (file && (count = archive.read(chunk, sizeof chunk)) > 0) {
        if (static_cast<uint64_t>(count) > bytesLeft)
            return logFailure("Too large: " + name);
        bytesLeft -= count;
        file.write(chunk, count);
    }
    file.close();
    if (!file)
        return logFailure("Could not write destination file");
    return archive.closeEntry() || logFailure(fmt::format("Error {} has occurred while reading the file", count));
}

void mergeFolder(const fs::path& from, const fs::path& to)
{
    fs::create_directories(to);
    for (const fs::directory_entry& entry : std::vector(fs::directory_iterator(from), fs::directory_iterator())) {
        const fs::path target = to / entry.path().filename();
        if (entry.is_directory() && fs::is_directory(target)) {
            mergeFolder(entry, target);
            continue;
        }
        if (entry.is_directory() || fs::is_directory(target)) // A file replaces a file in one step, so readers never miss it.
            fs::remove_all(target);
        fs::rename(entry, target);
    }
}

}

std::optional<std::string> pathInside(const std::string& folder, const std::string& name)
{
    if (folder.empty() || name.find('\0') != name.npos)
        return {};
    std::string path = folder;
    for (const fs::path& component : fs::path(name).relative_path()) {
        if (component == "..")
            return {};
        if (!component.empty() && component != ".")
            path += '/' + component.string();
    }
    return path == folder ? std::nullopt : std::optional(path);
}

bool liesInside(const std::string& folder, const std::string& path)
{
    return path.starts_with(folder + '/') && pathInside(folder, path.substr(folder.size()));
}

bool ensureDirectoryExists(const std::string& filePath)
{
    return vestra::FileUtils::getInstance()->createFolder(fs::path(filePath).parent_path());
}

bool copyFile(const std::string& source, const std::string& destination)
{
    const std::string unfinished = destination + std::string(os::unfinishedSuffix);
    std::error_code error;
    if (ensureDirectoryExists(destination) && fs::copy_file(source, unfinished, fs::copy_options::overwrite_existing, error))
        return vestra::FileUtils::getInstance()->renameFile(unfinished, destination);
    fs::remove(unfinished, error);
    return logFailure("Error opening files!");
}

bool unzipFile(const std::string& archivePath, const std::string& destFolder, uint64_t mostBytes)
{
    const auto archive = vestra::ZipReader::open(archivePath);
    if (!archive)
        return logFailure("Cannot open ZIP file!");
    for (int index = 0; index < archive->count(); ++index) {
        if (!unzipMember(*archive, index, destFolder, mostBytes))
            return false;
    }
    return true;
}

bool moveTempFilesToPatch(const std::string& from, const std::string& to)
{
    try {
        if (fs::exists(from))
            mergeFolder(from, to);
        fs::remove_all(from);
        return true;
    } catch (const fs::filesystem_error& error) {
        return logFailure(std::string("文件移动失败: ") + error.what());
    }
}

bool logFailure(const std::string& text)
{
    os::log(os::LogWarning, "HotUpdate", text);
    return false;
}

}
