// The part of Label that turns keys into texts and picks the font for the language.
#include "platform/engine/text/label.h"

#include "platform/engine/text/bitmap_font.h"

namespace vestra {

void Label::setLocalizationString(const std::string& key)
{
    localized.key = key;
    updateStringAndFont();
}

std::string Label::getLocalizationString(const std::string& key) const
{
    if (localized.modelV2.enabled) {
        // A key that comes back unchanged counts as not found, and the first kind of table is
        // asked instead.
        std::string found = labelTexts().getString(key, localized.modelV2);
        if (found != key)
            return found;
    }
    return labelTexts().getString(key, localized.model);
}

void Label::setLocalizationModel(const LocalizationModel& model)
{
    localized.model = model;
    updateStringAndFont();
}

void Label::setLocalizationModelV2(const LocalizationModelV2& model)
{
    localized.modelV2 = model;
    updateStringAndFont();
}

void Label::setLocalizationFonts(const LocalizationFonts& fonts)
{
    localized.fonts = fonts;
    // From now on updateStringAndFont picks the font as well as the text.
    localized.choosesFont = true;
    updateStringAndFont();
}

void Label::setDefaultFont(const std::string& path)
{
    localized.defaultFont = path;
    localized.choosesFont = true;
    updateStringAndFont();
}

void Label::setFontOptConfig(const FontOptConfig& config)
{
    localized.optimised = config;
    updateStringAndFont();
}

// Takes the first case that applies: text alone, the optimised font, a font from the second kind
// of table, or the default font. In each the font is set before the text.
void Label::updateStringAndFont()
{
    if (!localized.choosesFont) {
        setString(getLocalizationString(localized.key));
    } else if (usesOptimisedFont()) {
        useOptimisedFont();
        setString(getLocalizationString(localized.key));
    } else if (localized.modelV2.enabled && !localized.modelV2.lanFile.empty()) {
        std::string found, font;
        // When this fails the label keeps its font, but still shows what was put in `found`; the
        // default service puts the key there.
        if (labelTexts().getStringAndFont(localized.key, localized.modelV2, localized.model, localized.fonts, found, font))
            setBitmapFont(font, bitmapFontSize);
        setString(found);
    } else {
        // Passing the current size keeps it through a change of font, where 0 would mean the one
        // in the file.
        setBitmapFont(localized.defaultFont, bitmapFontSize);
        setString(labelTexts().getString(localized.key, localized.model));
    }
}

bool Label::usesOptimisedFont() const { return labelTexts().getIsUseOptiomizationFont(localized.modelV2, localized.model); }

void Label::useOptimisedFont()
{
    const FontOptConfig& config = localized.optimised;
    // Stored before the name is set, so that setSystemFontName already works with the new size.
    systemFont.size = config.fontSize;
    setSystemFontName(config.fontTTF);
    setTextColor(config.textColor);
    setOutline(config.outlineColor, config.outlineSize);
}

void Label::updatePlaceHolderContent(const std::string& a1, const std::string& a2, const std::string& a3, const std::string& a4)
{
    localized.placeholders = { a1, a2, a3, a4 };
    // Starts from the template and not from the shown text, in which the markers are already
    // replaced. Only the first place of each marker is filled, and a marker that isn't there is
    // passed over.
    std::string filled = localized.placeholderTemplate;
    for (size_t i = 0; i < localized.placeholders.size(); i++) {
        std::string marker = "#!" + std::to_string(i + 1);
        if (size_t place = filled.find(marker); place != filled.npos)
            filled.replace(place, marker.size(), getLocalizationString(localized.placeholders[i]));
    }
    showText(filled);
}

void Label::followLanguage()
{
    // With neither model enabled the text doesn't depend on the language and must not be replaced
    // by that of a key.
    if (!localized.model.enabled && !localized.modelV2.enabled)
        return;
    updateStringAndFont();
    // Must come last, since updateStringAndFont sets the plain text of the key. The copy is passed
    // because the call assigns the member anew.
    if (auto values = localized.placeholders; values.size() == 4)
        updatePlaceHolderContent(values[0], values[1], values[2], values[3]);
}

void Label::updateLabelWithBatchEnd()
{
    // The optimised font is applied again from its configuration. Otherwise the bitmap font is
    // loaded again from the same path, and the text is laid out only if that succeeds.
    if (localized.choosesFont && usesOptimisedFont())
        useOptimisedFont();
    else if (bitmapAtlas && loadBitmapFont(bitmapFont))
        layOut();
}

}
