// The older tables: the root maps each key to its texts by language code.
#pragma once

#include "platform/engine/object/value.h"
#include "platform/engine/text/localization.h"

#include <string>
#include <unordered_map>

class LocalizationMgr {
public:
    static LocalizationMgr* getInstance();
    bool init(); // takes the platform's language

    std::string getCurrentLanguageCode() const { return _currentLanguageCode; }
    void setCurrentLanguageCode(const std::string& code);

    // What cannot be resolved comes back as its key.
    std::string getString(const LocalizationModel& model);
    std::string getString(const std::string& key, const LocalizationModel& model);
    std::string getString(const std::string& key, const std::string& file);

private:
    LocalizationMgr() { init(); }
    const vestra::ValueMap& _getFileFromCache(const std::string& fullPath);

    std::unordered_map<std::string, vestra::ValueMap> _fileCache; // by full path
    std::string _currentLanguageCode;
};
