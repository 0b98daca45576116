// What labels know of languages: the records that scene files give them, and the service that turns keys into texts.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/scene/component.h"

#include <functional>
#include <string>
#include <unordered_map>

// A text by key in the first kind of table.
struct LocalizationModel {
    bool enabled = false;
    bool useCustomFile = false; // customFilePath names the table, else it is "KivLocalization.plist"
    std::string customFilePath;
    std::string key;
};

// A text by key in the second kind of table.
struct LocalizationModelV2 {
    bool enabled = false;
    std::string lanFile;
    std::string lanKey;
};

// A bitmap font for each language.
struct LocalizationFonts {
    bool enabled = false;
    std::unordered_map<std::string, std::string> fonts; // language code, file
};

// The font for languages that no bitmap font holds.
struct FontOptConfig {
    std::string fontTTF = "Helvetica"; // a TrueType file, else the name of a font of the system
    vestra::Color4B textColor { 255, 255, 255, 255 };
    float fontSize = 12;
    vestra::Color4B outlineColor { 0, 0, 0, 255 };
    int outlineSize = 0; // below 1: none
};

namespace vestra {

// Installed by the game. Without it a key is its own text.
struct LabelTexts {
    virtual ~LabelTexts() = default;
    virtual std::string getString(const std::string& key, const LocalizationModelV2&) { return key; }
    virtual std::string getString(const std::string& key, const LocalizationModel&) { return key; }
    virtual bool getIsUseOptiomizationFont(const LocalizationModelV2&, const LocalizationModel&) { return false; }
    virtual bool getStringAndFont(const std::string& key, const LocalizationModelV2&, const LocalizationModel&,
        const LocalizationFonts&, std::string& text, std::string& /*font*/)
    {
        text = key;
        return false;
    }
    virtual std::string transormArabic(const std::string& text) { return text; }
    virtual RefPtr<Component> createLanguageComponent(std::function<void()> /*onLanguageChanged*/) { return nullptr; }
};

void setLabelTexts(LabelTexts* texts); // null: none
LabelTexts& labelTexts();

}
