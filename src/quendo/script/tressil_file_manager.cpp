/*
 * Serves files to the script library from memory: opening loads the whole file through FileUtils,
 * and reading then copies from that buffer and moves a position forward.
 */
#include "src/quendo/script/tressil_file_manager.h"

#include "platform/engine/file/file_utils.h"

#include <algorithm>
#include <cstring>

using vestra::FileUtils;

namespace tressil {

QSTressilFile::QSTressilFile(const char* path, uint32_t size, const unsigned char* bytes) : path(path)
{
    if (bytes)
        data.assign(bytes, bytes + size);
}

const HierarchyInfo& QSTressilFile::GetHierarchyInfo() const
{
    static const HierarchyInfo info { "QSTressilFile", &File::hierarchyInfo };
    return info;
}

uint32_t QSTressilFile::Read(void* destination, uint32_t count)
{
    if (!destination || data.empty())
        return 0;
    // Cut to what is left: with 10 bytes, position 8 and a count of 5, 2 bytes are copied. The
    // result 1 means success, not the number of bytes.
    count = std::min(count, GetSize() - position);
    std::memcpy(destination, data.data() + position, count);
    position += count;
    return 1;
}

File* TressilFileManager::FileOpen(const char* path, OpenMode)
{
    if (!*path)
        return nullptr;
    FileUtils* files = FileUtils::getInstance();
    // The first character of the path is dropped, so "/a/b" is looked up as "a/b". The check for
    // an empty path keeps path + 1 inside the string.
    vestra::Data data = files->getDataFromFile(files->fullPathForFilename(path + 1));
    if (data.isNull())
        return nullptr;
    // The new object copies the bytes, since data ends with this method, and the caller has to
    // release it.
    return new QSTressilFile(path, static_cast<uint32_t>(data.getSize()), data.getBytes());
}

bool TressilFileManager::FileExists(const char* path) { return FileUtils::getInstance()->isFileExist(path); }

uint32_t TressilFileManager::FileGetSize(const char* path)
{
    FileUtils* files = FileUtils::getInstance();
    return static_cast<uint32_t>(std::max<int64_t>(0, files->getFileSize(files->fullPathForFilename(path))));
}

}
