// Lets the behaviour trees read their files as all others are read: through the search paths and the packed resources.
#pragma once

#include "platform/behaviour/file_manager.h"

#include <string>
#include <vector>

namespace tressil {

// A whole file in memory; it can only be read, front to back.
class QSTressilFile : public File {
public:
    QSTressilFile(const char* path, uint32_t size, const unsigned char* bytes);

    const HierarchyInfo& GetHierarchyInfo() const override;
    uint32_t Read(void* destination, uint32_t count) override; // 1, however much was left; 0 without data
    uint32_t Write(const void*, uint32_t) override { return 0; }
    int64_t Seek(long, SeekMode) override { return 0; }
    uint32_t GetSize() override { return static_cast<uint32_t>(data.size()); }

private:
    const std::string path;
    std::vector<unsigned char> data;
    uint32_t position = 0;
};

class TressilFileManager : public FileManager {
public:
    using FileManager::FileExists;

    File* FileOpen(const char* path, OpenMode mode) override; // the path begins with a separator
    void FileClose(File* file) override { delete file; }
    bool FileExists(const char* path) override;
    uint32_t FileGetSize(const char* path) override;
};

}
