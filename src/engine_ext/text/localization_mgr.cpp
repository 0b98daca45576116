/*
 * Finds the text for a key in a property list whose entries hold one text per language, and gives
 * the key back when a step fails. The getString overloads hand on from model to file name, and the
 * last one does the lookup. Files are parsed on first use and then answered from a cache by full
 * path.
 */
#include "src/engine_ext/text/localization_mgr.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/application.h"

using vestra::FileUtils;

LocalizationMgr* LocalizationMgr::getInstance()
{
    return os::singleton<LocalizationMgr>([] { return new LocalizationMgr; });
}

bool LocalizationMgr::init()
{
    auto* application = vestra::Application::getInstance();
    _currentLanguageCode = application ? application->getCurrentLanguageFullCode() : "en";
    return true;
}

void LocalizationMgr::setCurrentLanguageCode(const std::string& code)
{
    // Only these two script codes are renamed; "zh-cn" or "de" pass unchanged.
    _currentLanguageCode = code == "zh-Hans" ? "zh-cn" : code == "zh-Hant" ? "zh-tw" : code;
}

std::string LocalizationMgr::getString(const LocalizationModel& model) { return getString(model.key, model); }

std::string LocalizationMgr::getString(const std::string& key, const LocalizationModel& model)
{
    if (!model.enabled)
        return key;
    return getString(key, model.useCustomFile ? model.customFilePath : "KivLocalization.plist");
}

std::string LocalizationMgr::getString(const std::string& key, const std::string& file)
{
    if (file.empty() || !FileUtils::getInstance()->isFileExist(file))
        return key;
    const vestra::ValueMap& table = _getFileFromCache(FileUtils::getInstance()->fullPathForFilename(file));
    auto entry = table.find(key);
    if (entry == table.end())
        return key;

    const vestra::ValueMap& texts = entry->second.asValueMap();
    const std::string language = _currentLanguageCode.size() >= 3 ? _currentLanguageCode.substr(0, 2) : _currentLanguageCode;
    // With "zh-tw" set, this tries "zh-tw", then "zh", then "en".
    for (const std::string& code : { _currentLanguageCode, language, std::string("en") }) {
        if (auto text = texts.find(code); text != texts.end())
            return text->second.asString();
    }
    return key;
}

const vestra::ValueMap& LocalizationMgr::_getFileFromCache(const std::string& fullPath)
{
    // The empty table goes in before the file is read, so a file that yields nothing is remembered
    // too and not read again.
    auto [entry, isNew] = _fileCache.try_emplace(fullPath);
    if (isNew)
        entry->second = FileUtils::getInstance()->getValueMapFromFile(fullPath);
    return entry->second;
}
