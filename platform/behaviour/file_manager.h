// How the runtime reads tree files: through the file manager that was constructed last.
#pragma once

#include "platform/behaviour/hierarchy_info.h"

#include <cstdint>
#include <string>

namespace tressil {

class File {
public:
    enum SeekMode { FromBeginning, FromCurrent, FromEnd };

    virtual ~File() = default;

    static const HierarchyInfo hierarchyInfo;
    virtual const HierarchyInfo& GetHierarchyInfo() const { return hierarchyInfo; }

    // The runtime asks for the whole size at once, front to back; it does not look at the result.
    virtual uint32_t Read(void* destination, uint32_t count) = 0;
    virtual uint32_t Write(const void* source, uint32_t count) = 0;
    virtual int64_t Seek(long offset, SeekMode mode) = 0;
    virtual uint32_t GetSize() = 0;
    virtual void Flush() { }
    virtual int64_t GetCurrentPosition() { return Seek(0, FromBeginning); }
};

class FileManager {
public:
    enum OpenMode { ForReading, ForWriting };

    FileManager(); // installs itself
    FileManager(const FileManager&) = delete;
    FileManager& operator=(const FileManager&) = delete;

    virtual File* FileOpen(const char* path, OpenMode mode) = 0; // null when there is no such file
    virtual void FileClose(File* file) = 0;
    virtual bool FileExists(const char* path) = 0;
    virtual bool FileExists(const std::string& path) { return FileExists(path.c_str()); }
    virtual uint32_t FileGetSize(const char* path) = 0;
    virtual std::string GetCurrentWorkingDirectory();
    virtual ~FileManager();

    static FileManager* installed(); // may be null
};

}
