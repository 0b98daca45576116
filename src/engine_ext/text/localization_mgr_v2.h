// Turns keys into texts, fonts and pictures of the current language.
//
// A table is a property list: "localization" maps each key to its values by language code. A table may also list its keys
// one by one, and then names its languages in "lans".
#pragma once

#include "platform/engine/object/value.h"
#include "platform/engine/text/localization.h"

#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class I18nListener {
public:
    virtual ~I18nListener() = default;
    virtual void onLanguageChanged(const std::string& code) = 0;
};

class LocalizationMgrV2 {
public:
    static LocalizationMgrV2* getInstance();
    bool init(); // takes the platform's language

    std::string getCurrentLanguageCode() const { return _currentLanguageCode; }
    void setCurrentLanguageCode(const std::string& code); // tells every listener

    // What cannot be resolved comes back as its key.
    std::string getString(const std::string& key, const std::string& file);
    std::string getString(const std::string& key, const LocalizationModelV2& model);
    std::string getString(const LocalizationModelV2& model);
    // Text and bitmap font belong together: a language that lacks either shows English in the English font.
    bool getStringAndFont(const std::string& key, const LocalizationModelV2& modelV2, const LocalizationModel& model,
        const LocalizationFonts& fonts, std::string& outText, std::string& outFont);
    vestra::Value getLocalizationContent(const vestra::ValueMap& entry) const; // empty when nothing fits
    std::string getBMFontPath(const std::string& defaultPath, const LocalizationFonts& fonts, const LocalizationModelV2& modelV2,
        const LocalizationModel& model) const;

    // Languages that are written in the font of FontOptConfig.
    void setOptLans(const std::set<std::string>& codes) { _optLans = codes; }
    bool getIsUseOptiomizationFont(const LocalizationModelV2& modelV2, const LocalizationModel& model) const;

    // Whole tables
    std::vector<std::string> getLocalizationKeys(const LocalizationModelV2& model); // in the order of the file
    std::vector<std::string> getLocalizationValues(const LocalizationModelV2& model);
    std::vector<std::string> getLanguageCodes(const LocalizationModelV2& model);

    std::string transormArabic(const std::string& text) const;
    void clearAllCache() { _fileCache.clear(); }

    std::unordered_set<I18nListener*> _listeners; // Listeners add and remove themselves.

private:
    LocalizationMgrV2() { init(); }
    bool _isLocalizationFileExist(const LocalizationModelV2& model) const;
    const vestra::ValueMap& _getFileFromCache(const std::string& fullPath);
    const vestra::ValueMap& tableOf(const LocalizationModelV2& model);
    void _notifyLanguageChanged();
    bool _isStringAndTextExist(const vestra::ValueMap& entry, const LocalizationFonts& fonts, const std::string& code,
        std::string& outText, std::string& outFont) const;

    std::unordered_map<std::string, vestra::ValueMap> _fileCache; // by full path
    std::set<std::string> _optLans;
    std::string _currentLanguageCode;
};
