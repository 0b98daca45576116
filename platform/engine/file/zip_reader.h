// Reads an archive entry by entry. Any thread, one reader each.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

struct zip;
struct zip_file;

namespace vestra {

class ZipReader {
public:
    // Null when the file is missing or its directory is damaged.
    static std::unique_ptr<ZipReader> open(const std::string& fullPath);
    ~ZipReader();

    int count() const;

    struct Entry {
        std::string name; // as it stands in the archive: check it before you build a path from it. Folders end in "/"
        uint64_t size = 0; // unpacked, as the archive tells
    };
    Entry entry(int index) const; // in the archive's order

    bool openEntry(int index, const std::string& password = {}); // closes the one before
    int64_t read(void* buffer, uint64_t length); // bytes read; 0 at the end, below 0 on an error
    bool closeEntry(); // False when the data that was read fails its checksum.

private:
    explicit ZipReader(zip* archive) : archive(archive) { }

    zip* archive;
    zip_file* current = nullptr;
    bool sound = false;
};

}
