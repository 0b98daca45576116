/*
 * Finds a scene file by name, parses it and shares the result among its callers. Entries are
 * stored under the full path, so two names that resolve to one path share one parsed message.
 * Lookup and removal accept either form of key.
 */
#include "src/quendo/reader/protobuf_cache.h"

#include "platform/base/log.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/quendo/schema/quendo_info.pb.h"

using vestra::FileUtils;

namespace quendo {

QuendoProtobufCache* QuendoProtobufCache::getInstance()
{
    return os::singleton<QuendoProtobufCache>([] { return new QuendoProtobufCache; });
}

std::shared_ptr<const QuendoInfo::KivFile> QuendoProtobufCache::addQuendoInfo(const std::string& name)
{
    const std::string path = FileUtils::getInstance()->fullPathForFilename(name);
    if (path.empty()) {
        os::log(os::LogError, "quendo", "no such scene file: " + name);
        return nullptr;
    }
    if (auto found = files.find(path); found != files.end())
        return found->second;

    const vestra::Data bytes = FileUtils::getInstance()->getDataFromFile(path);
    auto file = std::make_shared<QuendoInfo::KivFile>();
    if (!file->ParseFromArray(bytes.getBytes(), static_cast<int>(bytes.getSize()))) {
        os::log(os::LogError, "quendo", "damaged scene file: " + path);
        return nullptr;
    }
    // Reached only after a successful parse, so a damaged file is read again on the next call.
    return files[path] = file;
}

std::shared_ptr<const QuendoInfo::KivFile> QuendoProtobufCache::getQuendoInfoForKey(const std::string& key) const
{
    // The key is tried as it stands first, and the path search runs only on a miss. An unresolved
    // name finds nothing, since addQuendoInfo refuses an empty path.
    auto found = files.find(key);
    if (found == files.end())
        found = files.find(FileUtils::getInstance()->fullPathForFilename(key));
    return found != files.end() ? found->second : nullptr;
}

void QuendoProtobufCache::removeQuendoInfoForKey(const std::string& key)
{
    // Whoever still holds the shared pointer keeps the parsed file alive.
    if (files.erase(key) == 0)
        files.erase(FileUtils::getInstance()->fullPathForFilename(key));
}

}
