/*
 * Reads archives through libzip, one open entry at a time. The reader owns its archive handle from
 * open to its destructor. Reading an entry goes through openEntry, read and closeEntry, which
 * share the current entry and a flag that remembers a failed read.
 */
#include "platform/engine/file/zip_reader.h"

#include "platform/engine/file/file_utils.h"

#include <utility>
#include <zip.h>

namespace vestra {

std::unique_ptr<ZipReader> ZipReader::open(const std::string& fullPath)
{
    zip* archive = zip_open(FileUtils::diskPath(fullPath).c_str(), ZIP_RDONLY, nullptr);
    return archive ? std::unique_ptr<ZipReader>(new ZipReader(archive)) : nullptr;
}

ZipReader::~ZipReader()
{
    closeEntry();
    // Lets go of the archive without writing anything back.
    zip_discard(archive);
}

int ZipReader::count() const { return static_cast<int>(zip_get_num_entries(archive, 0)); }

ZipReader::Entry ZipReader::entry(int index) const
{
    zip_stat_t facts;
    const char* name = zip_get_name(archive, index, ZIP_FL_ENC_RAW);
    if (!name || zip_stat_index(archive, index, 0, &facts) != 0)
        return {};
    // libzip flags the facts it could fill in; an unknown size becomes 0.
    return { name, facts.valid & ZIP_STAT_SIZE ? facts.size : 0 };
}

bool ZipReader::openEntry(int index, const std::string& password)
{
    closeEntry();
    current = zip_fopen_index_encrypted(archive, index, 0, password.empty() ? nullptr : password.c_str());
    sound = current;
    return current;
}

int64_t ZipReader::read(void* buffer, uint64_t length)
{
    if (!current)
        return -1;
    const int64_t count = zip_fread(current, buffer, length); // at the end it compares the checksum
    if (count < 0)
        sound = false;
    return count;
}

bool ZipReader::closeEntry()
{
    if (!current)
        return false;
    // Clearing the pointer here keeps a second call or the destructor from closing it twice.
    return zip_fclose(std::exchange(current, nullptr)) == 0 && sound;
}

}
