/*
 * Turns names into full paths, and reads, writes and lists files by them. A search runs through
 * find, which tries the search paths in order, lets the path hook alter each candidate and
 * consults the thread's LookupMemo; reading then passes through the read hook if one is set. The
 * settings are one shared copy that is not edited once published: readers take a snapshot under
 * the mutex and work on without it, while a change swaps in a new copy. Writing accepts absolute
 * paths only.
 */
#include "platform/engine/file/file_utils.h"

#include "platform/base/device.h"
#include "platform/base/file.h"
#include "platform/base/log.h"
#include "platform/engine/file/lookup_memo.h"
#include "platform/engine/file/property_list.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace vestra {

namespace {

constexpr std::string_view package = "assets/";

bool isFullPath(const std::string& name) { return name.starts_with('/') || name.starts_with(package); }

bool isWritable(const std::string& path) { return path.starts_with('/'); }

// An empty path stays empty; a slash added to it would name the root of the disk.
std::string asFolder(std::string path)
{
    if (!path.empty() && path.back() != '/')
        path += '/';
    return path;
}

// "fonts" becomes "assets/fonts/", and an empty folder becomes "assets/" itself.
std::string asSearchPath(const std::string& folder)
{
    return asFolder(isFullPath(folder) ? folder : std::string(package) + folder);
}

// Every search calls this for each search path. A std::filesystem::path would first split the name into its parts.
bool isFile(const std::string& fullPath)
{
    struct stat status;
    return stat(FileUtils::diskPath(fullPath).c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

bool isFolder(const std::string& fullPath)
{
    // With an error code, a path that cannot be examined answers false instead of throwing.
    std::error_code error;
    return fs::is_directory(FileUtils::diskPath(fullPath), error);
}

// Writable files may come and go, so the disk is asked about them each time. Only answers about
// the package are kept.
bool isFileByMemo(const std::string& fullPath)
{
    return isWritable(fullPath) ? isFile(fullPath) : LookupMemo::isPackaged(fullPath, isFile);
}

// Several search paths name folders that a package need not have. Without a memo the question would save nothing.
bool isAbsentFromPackage(const std::string& folder)
{
    return LookupMemo::isActive() && !isWritable(folder) && !LookupMemo::isPackaged(folder, isFolder);
}

Data readWhole(const std::string& fullPath)
{
    // Opened at the end, so that tellg gives the size.
    std::ifstream file(FileUtils::diskPath(fullPath), std::ios::binary | std::ios::ate);
    if (!file)
        return {};
    // tellg gives -1 on failure, which must not turn into a huge unsigned size.
    std::vector<uint8_t> bytes(std::max<std::streamoff>(file.tellg(), 0));
    file.seekg(0);
    file.read(reinterpret_cast<char*>(bytes.data()), bytes.size());
    // Fewer bytes may arrive than the size promised; the rest of the buffer is dropped.
    bytes.resize(file.gcount());
    return Data(std::move(bytes));
}

// A file cannot be renamed onto another device, so it is copied there.
bool moveByCopy(const std::string& from, const std::string& to)
{
    std::error_code error;
    // The copy grows under a temporary name on the target's own device and gets its final name by
    // a rename, so nobody finds half a file under `to`.
    const std::string beside = to + std::string(os::unfinishedSuffix);
    if (fs::copy_file(from, beside, fs::copy_options::overwrite_existing, error))
        fs::rename(beside, to, error);
    // A failed copy skips the rename and leaves its error set, so both failures end here and the
    // unfinished copy is removed.
    if (error)
        fs::remove(beside, error);
    else
        return fs::remove(from, error);
    return false;
}

}

FileUtils* FileUtils::getInstance()
{
    static auto* instance = new FileUtils;
    return instance;
}

// The mutex covers only the copying of the pointer. The snapshot stays valid for as long as the
// caller holds it, even after a change.
std::shared_ptr<const FileUtils::Settings> FileUtils::settings() const
{
    std::lock_guard lock(mutex);
    return current;
}

// Edits a copy and then swaps it in, so snapshots held elsewhere stay as they were. The edit runs
// with the mutex held and must not call a method that reads the settings, which would lock it a
// second time.
void FileUtils::change(const std::function<void(Settings&)>& edit)
{
    std::lock_guard lock(mutex);
    auto changed = std::make_shared<Settings>(*current);
    edit(*changed);
    current = std::move(changed);
    // A remembered path may depend on the old search paths or the old path hook.
    LookupMemo::forgetAll();
}

std::string FileUtils::diskPath(const std::string& fullPath)
{
    if (!fullPath.starts_with(package))
        return fullPath;
    // With the asset folder "/x/", "assets/a.png" becomes "/x/a.png"; no slash is added between
    // the two. While there is no asset folder the path is empty, which opens nothing, so packaged
    // files count as missing.
    return os::assetFolder().empty() ? std::string() : os::assetFolder() + fullPath.substr(package.size());
}

// --- Finding ----------------------------------------------------------------------------------------------------------

std::string FileUtils::find(const std::string& name) const
{
    if (name.empty())
        return {};
    // A full path passes by the search paths and the path hook, but the file still has to exist.
    if (isFullPath(name))
        return isFileByMemo(name) ? name : std::string();
    if (const std::string* known = LookupMemo::find(name))
        return *known;

    const auto now = settings();
    // Without a slash, npos + 1 wraps round to 0 and the whole name is the file. "ui/a.png" gives
    // 3 and splits into "ui/" and "a.png".
    const size_t start = name.rfind('/') + 1; // 0 without a folder
    for (const std::string& path : now->searchPaths) {
        // Built anew for each search path, because the hook may have changed both texts in the
        // previous round.
        std::string folder = path + name.substr(0, start);
        std::string file = name.substr(start);
        if (now->pathHook)
            now->pathHook(folder, file);
        // The folder is tested first: once it is known to be absent from the package, none of its
        // files costs a look at the disk.
        if (isAbsentFromPackage(folder) || !isFileByMemo(folder + file))
            continue;
        // A hit in a writable folder is not remembered, since that file may be gone at the next
        // search.
        if (!isWritable(folder))
            LookupMemo::remember(name, folder + file);
        return folder + file;
    }
    return {};
}

std::string FileUtils::fullPathForFilename(const std::string& name) const
{
    std::string path = find(name);
    // isFileExist and getFileSize call find directly, so asking whether a file is there logs
    // nothing.
    if (path.empty() && !name.empty() && settings()->noticeMissing)
        os::log(os::LogInfo, "file", "no file " + name);
    return path;
}

// Joins the texts without looking at the disk: "b.png" relative to "ui/a.json" gives "ui/b.png".
// If the other file has no folder, the name comes back alone.
std::string FileUtils::fullPathRelativeTo(const std::string& name, const std::string& otherFile) const
{
    return otherFile.substr(0, otherFile.rfind('/') + 1) + name;
}

bool FileUtils::isFileExist(const std::string& name) const { return !find(name).empty(); }

bool FileUtils::isFolderExist(const std::string& name) const
{
    if (name.empty())
        return false;
    if (isFullPath(name))
        return isFolder(name);
    // Unlike the search for files, this asks neither the path hook nor a memo.
    const auto now = settings();
    return std::ranges::any_of(now->searchPaths, [&](const std::string& path) { return isFolder(path + name); });
}

void FileUtils::setMissingFileNotice(bool on)
{
    std::lock_guard lock(mutex);
    auto changed = std::make_shared<Settings>(*current);
    changed->noticeMissing = on;
    current = std::move(changed); // Every search still ends as before, so the memos stay.
}

std::vector<std::string> FileUtils::getSearchPaths() const { return settings()->searchPaths; }

void FileUtils::setSearchPaths(const std::vector<std::string>& folders)
{
    change([&](Settings& settings) {
        settings.searchPaths.clear();
        for (const std::string& folder : folders)
            settings.searchPaths.push_back(asSearchPath(folder));
    });
}

void FileUtils::addSearchPath(const std::string& folder, bool front)
{
    change([&](Settings& settings) {
        auto& paths = settings.searchPaths;
        const std::string path = asSearchPath(folder);
        const bool known = std::ranges::find(paths, path) != paths.end();
        if (front) {
            // Erasing first keeps a known folder from standing in the list twice.
            std::erase(paths, path);
            paths.insert(paths.begin(), path);
        } else if (!known) {
            paths.push_back(path);
        }
    });
}

// --- Reading ----------------------------------------------------------------------------------------------------------

Data FileUtils::getDataFromFile(const std::string& name) const
{
    const std::string path = fullPathForFilename(name);
    if (path.empty())
        return {};
    // Refers to `path` in this call, so a hook may use it only until it returns and must not keep
    // it.
    auto readStored = [&] { return readWhole(path); };
    const auto now = settings();
    return now->readHook ? now->readHook(path, readStored) : readStored();
}

std::string FileUtils::getStringFromFile(const std::string& name) const { return std::string(getDataFromFile(name).text()); }

ValueMap FileUtils::getValueMapFromFile(const std::string& name) const
{
    const Data data = getDataFromFile(name);
    // Null data returns before the parser, so a missing file does not also bring the warning about
    // a malformed list.
    if (data.isNull())
        return {};
    auto map = parsePropertyList(data.text());
    if (!map)
        os::log(os::LogWarning, "file", "malformed property list " + name);
    return map.value_or(ValueMap());
}

int64_t FileUtils::getFileSize(const std::string& name) const
{
    const std::string path = find(name);
    std::error_code error;
    const auto size = path.empty() ? 0 : fs::file_size(diskPath(path), error);
    // The empty path is tested again because file_size was not called for it and `error` is not
    // set.
    return path.empty() || error ? -1 : static_cast<int64_t>(size);
}

// --- Writing ----------------------------------------------------------------------------------------------------------

bool FileUtils::writeStringToFile(const std::string& text, const std::string& path)
{
    // A new file in an earlier search path may now win over the packaged one that a memo
    // remembers.
    LookupMemo::forgetAll();
    return isWritable(path) && os::replaceFile(path, text);
}

bool FileUtils::writeDataToFile(const Data& data, const std::string& path)
{
    LookupMemo::forgetAll();
    return isWritable(path) && os::replaceFile(path, data.text());
}

bool FileUtils::writeValueMapToFile(const ValueMap& map, const std::string& path)
{
    return writeStringToFile(writePropertyList(map), path);
}

bool FileUtils::removeFile(const std::string& path)
{
    std::error_code error;
    // fs::remove would delete an empty folder as well, hence the folder test. The memos can stay,
    // as they hold packaged paths only.
    return isWritable(path) && !fs::is_directory(path, error) && fs::remove(path, error);
}

bool FileUtils::removeFolder(const std::string& path)
{
    std::error_code error;
    // A missing folder or a plain file gives false, although remove_all would accept both.
    if (!isWritable(path) || !fs::is_directory(path, error))
        return false;
    fs::remove_all(path, error);
    return !error;
}

bool FileUtils::renameFile(const std::string& from, const std::string& to)
{
    LookupMemo::forgetAll();
    if (!isWritable(from) || !isWritable(to))
        return false;
    std::error_code error;
    fs::rename(from, to, error);
    // Only a move between devices falls back on copying; any other error is final.
    return error == std::errc::cross_device_link ? moveByCopy(from, to) : !error;
}

bool FileUtils::renameFile(const std::string& folder, const std::string& from, const std::string& to)
{
    return renameFile(asFolder(folder) + from, asFolder(folder) + to);
}

bool FileUtils::createFolder(const std::string& path)
{
    std::error_code error;
    if (!isWritable(path))
        return false;
    fs::create_directories(path, error);
    // create_directories returns false for a folder that already exists, so the disk is asked for
    // the outcome instead.
    return fs::is_directory(path, error);
}

std::vector<std::string> FileUtils::listFolder(const std::string& path) const
{
    std::vector<std::string> entries;
    std::error_code error;
    const std::string folder = asFolder(path);
    // Entries keep the prefix they were asked with, so those of "assets/ui" begin with
    // "assets/ui/" and can be passed back as full paths. An error ends the listing and keeps what
    // was found until then.
    for (fs::directory_iterator entry(diskPath(folder), error), end; !error && entry != end; entry.increment(error))
        entries.push_back(folder + entry->path().filename().string());
    return entries;
}

// --- Writable folders and hooks -----------------------------------------------------------------------------------------

std::string FileUtils::getPlatformWritablePath() const { return settings()->platformFolder; }

// The hook runs on a snapshot, outside the mutex, so it may use FileUtils itself.
std::string FileUtils::getWritablePath() const
{
    const auto now = settings();
    return now->writable ? asFolder(now->writable()) : now->platformFolder;
}

std::string FileUtils::getInsyncPath() const
{
    const auto now = settings();
    return now->local ? asFolder(now->local()) : now->platformFolder;
}

void FileUtils::setPlatformWritablePath(std::string folder)
{
    change([&](Settings& settings) { settings.platformFolder = asFolder(std::move(folder)); });
}

void FileUtils::setWritablePaths(FolderHook writable, FolderHook local)
{
    // Both hooks change in one step, so no snapshot pairs a new one with an old one.
    change([&](Settings& settings) {
        settings.writable = std::move(writable);
        settings.local = std::move(local);
    });
}

void FileUtils::setPathHook(PathHook hook)
{
    change([&](Settings& settings) { settings.pathHook = std::move(hook); });
}

void FileUtils::setReadHook(ReadHook hook)
{
    change([&](Settings& settings) { settings.readHook = std::move(hook); });
}

}
