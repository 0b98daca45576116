// Tree files in memory.
#pragma once

#include "platform/behaviour/file_manager.h"

#include <cstring>
#include <map>
#include <vector>

// Serves tree files out of a map that a test fills and changes at will. The requests list tells
// which paths were opened, and how often.
class MemoryFiles : public tressil::FileManager {
public:
    std::map<std::string, std::string> texts;
    std::vector<std::string> requests;

    tressil::File* FileOpen(const char* path, OpenMode) override
    {
        // Noted before the lookup, so paths that are not found count too.
        requests.push_back(path);
        auto found = texts.find(path);
        // The file gets its own copy, so later changes to the map do not reach it. It belongs to
        // the caller until FileClose deletes it.
        return found == texts.end() ? nullptr : new MemoryFile(found->second);
    }
    void FileClose(tressil::File* file) override { delete file; }
    bool FileExists(const char* path) override { return texts.count(path); }
    uint32_t FileGetSize(const char* path) override { return static_cast<uint32_t>(texts[path].size()); }

private:
    struct MemoryFile : tressil::File {
        explicit MemoryFile(std::string text) : text(std::move(text)) { }
        uint32_t Read(void* destination, uint32_t count) override
        {
            // There is no position: each read starts at the beginning.
            std::memcpy(destination, text.data(), std::min<size_t>(count, text.size()));
            return 1;
        }
        uint32_t Write(const void*, uint32_t) override { return 0; }
        int64_t Seek(long, SeekMode) override { return 0; }
        uint32_t GetSize() override { return static_cast<uint32_t>(text.size()); }

        const std::string text;
    };
};
