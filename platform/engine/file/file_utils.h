// The one way to files, packaged and downloaded ones. Any thread may ask, also while another changes the search paths.
//
// A full path begins with "assets/" (packaged, read only) or is absolute. Any other name is looked for in the search
// paths, in their order, anew each time.
#pragma once

#include "platform/engine/object/data.h"
#include "platform/engine/object/value.h"

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace vestra {

class FileUtils {
public:
    static FileUtils* getInstance(); // never destroyed

    // --- Finding --------------------------------------------------------------------------------------------------
    std::string fullPathForFilename(const std::string& name) const; // "" when no search path has it
    std::string fullPathRelativeTo(const std::string& name, const std::string& otherFile) const; // in the other file's folder
    bool isFileExist(const std::string& name) const;
    bool isFolderExist(const std::string& name) const;
    void setMissingFileNotice(bool on); // whether a look-up that finds nothing is logged; on at first

    // "assets/" alone at first. Relative folders are taken under "assets/"; every entry ends in "/".
    std::vector<std::string> getSearchPaths() const;
    void setSearchPaths(const std::vector<std::string>& folders);
    void addSearchPath(const std::string& folder, bool front = false); // moves a known folder only when added in front

    // --- Reading: empty for what is missing or damaged ------------------------------------------------------------
    std::string getStringFromFile(const std::string& name) const;
    Data getDataFromFile(const std::string& name) const;
    ValueMap getValueMapFromFile(const std::string& name) const; // a property list
    int64_t getFileSize(const std::string& name) const; // -1 when missing

    // --- Writing, by absolute path: true when done. A file is replaced whole or not at all -------------------------
    bool writeStringToFile(const std::string& text, const std::string& path);
    bool writeDataToFile(const Data& data, const std::string& path);
    bool writeValueMapToFile(const ValueMap& map, const std::string& path);
    bool removeFile(const std::string& path);
    bool removeFolder(const std::string& path); // with all its content
    bool renameFile(const std::string& from, const std::string& to); // replaces an existing file
    bool renameFile(const std::string& folder, const std::string& from, const std::string& to);
    bool createFolder(const std::string& path); // Creates missing parents too. True when the folder exists already.
    std::vector<std::string> listFolder(const std::string& path) const; // full paths

    // --- Writable folders, each ending in "/" ---------------------------------------------------------------------
    std::string getPlatformWritablePath() const;
    std::string getWritablePath() const; // carried along when the player's data is exported
    std::string getInsyncPath() const; // stays on the device
    void setPlatformWritablePath(std::string folder); // The host calls it at start.

    // --- What the game installs -----------------------------------------------------------------------------------
    using FolderHook = std::function<std::string()>;
    void setWritablePaths(FolderHook writable, FolderHook local);

    // May change folder and file of each place that is tried, before it is tested for the file. The folder ends in "/".
    using PathHook = std::function<void(std::string& folder, std::string& file)>;
    void setPathHook(PathHook hook);

    // The hook is called for every read; readStored returns the raw bytes on the disk.
    using ReadHook = std::function<Data(const std::string& fullPath, const std::function<Data()>& readStored)>;
    void setReadHook(ReadHook hook);

    // Where a full path lies on this machine, for libraries that open files themselves.
    static std::string diskPath(const std::string& fullPath);

private:
    // Copied on every change, so that a reader can go on with the version that it has.
    struct Settings {
        std::vector<std::string> searchPaths { "assets/" };
        std::string platformFolder;
        FolderHook writable, local;
        PathHook pathHook;
        ReadHook readHook;
        bool noticeMissing = true;
    };

    FileUtils() = default;
    std::string find(const std::string& name) const;
    std::shared_ptr<const Settings> settings() const;
    void change(const std::function<void(Settings&)>& edit);

    mutable std::mutex mutex;
    std::shared_ptr<const Settings> current = std::make_shared<Settings>();
};

}
