/*
 * Resolves keys to texts and fonts of the current language and tells the listeners when that
 * language is set. A lookup goes from the model through tableOf to the parsed file in the cache,
 * then to the entry of the key, and there the value for the language is chosen. Both table forms
 * are brought to one shape when a file is first read, so later code sees only maps. Most lookups
 * work on references into the cache, which clearAllCache ends.
 */
#include "src/engine_ext/text/localization_mgr_v2.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/application.h"
#include "src/engine_ext/text/arabic/arabic_reshaper.h"
#include "src/engine_ext/text/language_choice.h"

using vestra::FileUtils;
using vestra::Value;
using vestra::ValueMap;
using vestra::ValueVector;

// Returns a reference into the map or to the shared null value and copies nothing, so the map has
// to outlive its use.
static const Value& member(const ValueMap& map, const std::string& key)
{
    auto found = map.find(key);
    return found == map.end() ? Value::Null : found->second;
}

LocalizationMgrV2* LocalizationMgrV2::getInstance()
{
    return os::singleton<LocalizationMgrV2>([] { return new LocalizationMgrV2; });
}

bool LocalizationMgrV2::init()
{
    auto* application = vestra::Application::getInstance();
    _currentLanguageCode = application ? application->getCurrentLanguageFullCode() : "en";
    return true;
}

void LocalizationMgrV2::setCurrentLanguageCode(const std::string& code)
{
    // Stored before the listeners are told, so one that asks the manager during the call already
    // gets the new language. Setting the same code again tells them again.
    _currentLanguageCode = code;
    _notifyLanguageChanged();
}

void LocalizationMgrV2::_notifyLanguageChanged()
{
    // Listeners may add or remove themselves while they are called, which would upset a loop over
    // the set itself. One that is added during the round is not called in it.
    const auto all = _listeners;
    for (I18nListener* listener : all) {
        if (_listeners.contains(listener)) // an earlier one may have taken it off the stage
            listener->onLanguageChanged(_currentLanguageCode);
    }
}

// --- Tables --------------------------------------------------------------------------------------------------------

bool LocalizationMgrV2::_isLocalizationFileExist(const LocalizationModelV2& model) const
{
    return !model.lanFile.empty() && FileUtils::getInstance()->isFileExist(model.lanFile);
}

// A list of one-entry maps becomes one map, with the keys in their order beside it.
static void makeMapOfList(ValueMap& table)
{
    // A list of {"a": x} and {"b": y} becomes {"a": x, "b": y} with the keys "a", "b". If a key
    // occurs twice, its last entry wins, but the key is listed twice.
    ValueMap entries;
    ValueVector keys;
    for (const Value& row : member(table, "localization").asValueVector()) {
        if (row.asValueMap().empty())
            continue;
        const auto& [key, entry] = *row.asValueMap().begin();
        entries[key] = entry;
        keys.emplace_back(key);
    }
    // This replaces the list that the loop above reads from, so it has to wait until the loop is
    // done.
    table["localization"] = Value(entries);
    table["localizationKeys"] = Value(keys);
}

const ValueMap& LocalizationMgrV2::_getFileFromCache(const std::string& fullPath)
{
    auto [entry, isNew] = _fileCache.try_emplace(fullPath);
    ValueMap& table = entry->second;
    // An empty path gets an empty table without touching the disk.
    if (isNew && !fullPath.empty()) {
        table = FileUtils::getInstance()->getValueMapFromFile(fullPath);
        // "lans" marks the list form; a table without it is taken as already keyed. The conversion
        // runs only for a new cache entry, because its result is no longer a list.
        if (table.contains("localization") && table.contains("lans"))
            makeMapOfList(table);
    }
    return table;
}

const ValueMap& LocalizationMgrV2::tableOf(const LocalizationModelV2& model)
{
    // Gives the function something lasting to refer to when there is no file.
    static const ValueMap none;
    if (!_isLocalizationFileExist(model))
        return none;
    return _getFileFromCache(FileUtils::getInstance()->fullPathForFilename(model.lanFile));
}

// --- One text ------------------------------------------------------------------------------------------------------

Value LocalizationMgrV2::getLocalizationContent(const ValueMap& entry) const
{
    // With "pt-br" set, the order is "pt-br", "pt", a code that starts with "pt", then "en".
    const Value* chosen = chooseByLanguage(entry, _currentLanguageCode);
    return chosen ? *chosen : Value();
}

std::string LocalizationMgrV2::getString(const std::string& key, const std::string& file)
{
    return getString(key, LocalizationModelV2 { true, file, key });
}

std::string LocalizationMgrV2::getString(const LocalizationModelV2& model) { return getString(model.lanKey, model); }

std::string LocalizationMgrV2::getString(const std::string& key, const LocalizationModelV2& model)
{
    if (!model.enabled)
        return key;
    const Value& entry = member(member(tableOf(model), "localization").asValueMap(), key);
    Value text = getLocalizationContent(entry.asValueMap());
    return text.isNull() ? key : text.asString();
}

bool LocalizationMgrV2::getStringAndFont(const std::string& key, const LocalizationModelV2& modelV2,
    const LocalizationModel& model, const LocalizationFonts& fonts, std::string& outText, std::string& outFont)
{
    // Set before the first check, so the caller has the key to show even when the answer is false.
    // outFont is left untouched in that case.
    outText = key;
    if (!modelV2.enabled && !model.enabled)
        return false;
    const ValueMap& entries = member(tableOf(modelV2), "localization").asValueMap();
    auto found = entries.find(key);
    if (found == entries.end())
        return false;

    const ValueMap& entry = found->second.asValueMap();
    // Here the code must match exactly: "pt-br" does not fall back to "pt" as it does in
    // getLocalizationContent.
    if (_isStringAndTextExist(entry, fonts, _currentLanguageCode, outText, outFont))
        return true;
    // Without an English text the key set above stays, and without an English font the path is
    // empty; the answer is true either way, because the key has an entry.
    if (const Value& english = member(entry, "en"); !english.isNull())
        outText = english.asString();
    auto font = fonts.fonts.find("en");
    outFont = font == fonts.fonts.end() ? "" : font->second;
    return true;
}

bool LocalizationMgrV2::_isStringAndTextExist(const ValueMap& entry, const LocalizationFonts& fonts, const std::string& code,
    std::string& outText, std::string& outFont) const
{
    // Both parts are looked up before either output is written, so a failed try leaves the
    // caller's values alone.
    const Value& text = member(entry, code);
    auto font = fonts.fonts.find(code);
    if (text.isNull() || font == fonts.fonts.end() || font->second.empty())
        return false;
    outText = text.asString();
    outFont = font->second;
    return true;
}

std::string LocalizationMgrV2::getBMFontPath(const std::string& defaultPath, const LocalizationFonts& fonts,
    const LocalizationModelV2& modelV2, const LocalizationModel& model) const
{
    // The newer model counts only when it names a file, the older one as soon as it is enabled.
    bool localized = (modelV2.enabled && !modelV2.lanFile.empty()) || model.enabled;
    // English comes before defaultPath: the default is used only if the text is not localized or
    // no listed font fits.
    const std::string* chosen = localized ? chooseByLanguage(fonts.fonts, _currentLanguageCode) : nullptr;
    return chosen ? *chosen : defaultPath;
}

bool LocalizationMgrV2::getIsUseOptiomizationFont(const LocalizationModelV2& modelV2, const LocalizationModel& model) const
{
    bool localized = model.enabled || (modelV2.enabled && !modelV2.lanFile.empty());
    return localized && _optLans.contains(_currentLanguageCode);
}

// --- Whole tables --------------------------------------------------------------------------------------------------

static std::vector<std::string> textsOf(const ValueVector& values)
{
    std::vector<std::string> texts;
    for (const Value& value : values)
        texts.push_back(value.asString());
    return texts;
}

std::vector<std::string> LocalizationMgrV2::getLocalizationKeys(const LocalizationModelV2& model)
{
    // makeMapOfList writes this list, so a table that was keyed from the start has none unless its
    // file brings one.
    return textsOf(member(tableOf(model), "localizationKeys").asValueVector());
}

std::vector<std::string> LocalizationMgrV2::getLanguageCodes(const LocalizationModelV2& model)
{
    return textsOf(member(tableOf(model), "lans").asValueVector());
}

std::vector<std::string> LocalizationMgrV2::getLocalizationValues(const LocalizationModelV2& model)
{
    std::vector<std::string> texts;
    // This follows the order of the map, which need not be that of getLocalizationKeys, so do not
    // pair the two lists by index.
    for (const auto& [key, entry] : member(tableOf(model), "localization").asValueMap())
        texts.push_back(getLocalizationContent(entry.asValueMap()).asString());
    return texts;
}

std::string LocalizationMgrV2::transormArabic(const std::string& text) const
{
    return CArabicTransformer::TransformToString(text);
}
