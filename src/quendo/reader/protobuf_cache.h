// Scene files, read and parsed once each.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

namespace QuendoInfo {
class KivFile;
}

namespace quendo {

class QuendoProtobufCache {
public:
    static QuendoProtobufCache* getInstance();

    // The parsed file of that name; null, and nothing kept, when it is missing or damaged.
    std::shared_ptr<const QuendoInfo::KivFile> addQuendoInfo(const std::string& name);

    // By name or by full path.
    std::shared_ptr<const QuendoInfo::KivFile> getQuendoInfoForKey(const std::string& key) const;
    void removeQuendoInfoForKey(const std::string& key);
    void removeAllQuendoInfo() { files.clear(); }

private:
    std::unordered_map<std::string, std::shared_ptr<const QuendoInfo::KivFile>> files; // by full path
};

}
