/*
 * Lays out a text in a box with either a bitmap or a vector font and takes its content size from
 * the result. The setters change the text, font or box and then call layOut, which shrinks the
 * text in steps until it keeps to the line limit. layOutAtScale does one such attempt, choosing
 * the order of characters and the alignment by the script. In a merge area the bitmap font may be
 * swapped for a merged copy, so several setters call checkMergedFont before layOut.
 */
#include "platform/engine/text/label.h"

#include "platform/base/unicode.h"
#include "platform/engine/text/bidi.h"
#include "platform/engine/text/bitmap_font.h"
#include "platform/engine/text/unicode_script.h"
#include "platform/engine/text/vector_font.h"

#include <algorithm>

namespace vestra {

Label* Label::create() { return createWith<Label>(&Label::init); }

Label* Label::create(const std::string& text, const std::string& systemFont, float size)
{
    Label* label = create();
    // The size must be set before the name, because setSystemFontName loads the font at once and a
    // size of 0 loads none.
    label->systemFont.size = size;
    label->setSystemFontName(systemFont);
    label->setString(text);
    return label;
}

Label::Label()
{
    setAnchorPoint({ 0.5f, 0.5f });
    if (RefPtr<Component> language = labelTexts().createLanguageComponent([this] { followLanguage(); }))
        addComponent(language);
}

Label::~Label() = default;

// --- Text ----------------------------------------------------------------------------------------------------------

void Label::setString(const std::string& newText)
{
    // Kept only for texts set from outside; showText changes what is shown without touching the
    // template.
    localized.placeholderTemplate = newText;
    showText(newText);
}

void Label::showText(const std::string& newText)
{
    if (text == newText)
        return;
    text = newText;
    // Before the layout, because the merged font is chosen by the characters of the new text.
    checkMergedFont();
    layOut();
}

// The first character of a script that the game's fonts treat apart decides for the whole text.
static bool isArabic(std::u32string_view text)
{
    for (char32_t code : text) {
        if (UnicodeScript script = scriptOf(code); script != UnicodeScript::Other)
            return script == UnicodeScript::Arabic;
    }
    return false;
}

void Label::layOut()
{
    quadsDirty = true;
    FontAtlas* font = atlas();
    if (!font) {
        // Without a font the label has no lines but still takes up its box.
        layout = { { box.width, box.height }, {} };
        setContentSize(layout.size);
        return;
    }

    // Vector fonts show what players write, which has no longest form: it shrinks less, and then loses its end.
    constexpr int whole = 100, stride = 5; // In percent.
    const int smallest = vectorFont ? 75 : 50;
    std::u32string characters = os::toCodePoints(text);
    auto fitsAt = [&](int percent, const std::u32string& shown) {
        // layOutAtScale reads fitScale through glyphScale, so it has to be set before the call.
        fitScale = static_cast<float>(percent) / whole;
        layout = layOutAtScale(shown, *font);
        // Smaller lines take less height, so more of them are allowed: with a limit of 2, three
        // lines at 75 percent are too many (225 > 200), but four at 50 percent fit (200 <= 200).
        return lineLimit <= 0 || static_cast<int>(layout.lines.size()) * percent <= lineLimit * whole;
    };
    bool fits = false;
    // When no step fits, the layout at the smallest scale stays, which is final for a bitmap font.
    for (int percent = whole; !fits && percent >= smallest; percent -= stride)
        fits = fitsAt(percent, characters);
    while (!fits && vectorFont && !characters.empty()) {
        // Cuts at least one character and more from long texts, to need fewer attempts: 64
        // characters become 61. It works on code points, so no UTF-8 sequence is split. The loop
        // ends at the latest when only the ellipsis is left.
        characters.resize(characters.size() - 1 - characters.size() / 32);
        fits = fitsAt(smallest, characters + U'…');
    }
    setContentSize(layout.size);
}

TextLayout Label::layOutAtScale(const std::u32string& characters, FontAtlas& font) const
{
    const float scale = glyphScale();
    TextMetrics metrics { font.getLineHeight() * scale, [&](char32_t code) { return font.getAdvance(code) * scale; }, {} };
    // The direction is taken from the whole text, not from each line, so a line that starts with a
    // Latin word keeps the paragraph's order.
    if (vectorFont && hasRightToLeft(characters)) {
        metrics.display
            = [rightToLeft = beginsRightToLeft(characters)](std::u32string_view line) { return drawingOrder(line, rightToLeft); };
    } else if (bitmapAtlas && isArabic(characters)) {
        metrics.display
            = [](std::u32string_view line) { return os::toCodePoints(labelTexts().transormArabic(os::toUtf8(line))); };
    }
    TextBox fitted = box;
    // Swaps 0 and 2 and leaves 1. Only the copy changes, so box keeps the value that was set for
    // the next text.
    if (alignsByText && beginsRightToLeft(characters))
        fitted.horizontal = 2 - fitted.horizontal;
    // This replaces the spacing from setLineSpacing. With a box 60 high, a limit of 2 and fitScale
    // 0.5, line height and spacing add up to 15, so the four lines allowed at that scale fill the
    // box.
    if (lineLimit > 0 && box.height > 0) // The lines share the box, however tall the font of the language is.
        fitted.lineSpacing = box.height / static_cast<float>(lineLimit) * fitScale - metrics.lineHeight;
    return layOutText(characters, fitted, metrics);
}

std::u32string Label::missingLetters() const
{
    constexpr std::u32string_view blanks = U" \u200B\u200C\u200D\u200E\u200F\uFEFF"; // All but the first have no width.
    std::u32string missing;
    // layOut leaves no lines when there is no font, so atlas() is not asked for glyphs then. A
    // letter that is missing twice is listed twice.
    for (const TextLine& line : layout.lines) {
        for (char32_t code : line.text) {
            if (Glyph glyph; blanks.find(code) == blanks.npos && !atlas()->getGlyph(code, glyph))
                missing += code;
        }
    }
    return missing;
}

// --- Font ----------------------------------------------------------------------------------------------------------

FontAtlas* Label::atlas() const
{
    // At most one of the two is set: loadBitmapFont and useVectorFont each clear the other.
    return bitmapAtlas ? static_cast<FontAtlas*>(bitmapAtlas.get()) : static_cast<FontAtlas*>(vectorFont.get());
}

float Label::glyphScale() const
{
    // The description may give a negative size, hence the absolute value. An original size of 32
    // shown at 24 with fitScale 0.75 gives 0.5625. A vector font is loaded at its own size, so
    // only fitScale applies.
    int original = bitmapAtlas ? std::abs(bitmapAtlas->getFont().getOriginalFontSize()) : 0;
    return fitScale * (original > 0 ? getBitmapFontSize() / static_cast<float>(original) : 1);
}

bool Label::setBitmapFont(const std::string& path, float size)
{
    if (path.empty() || !loadBitmapFont(path))
        return false;
    // The path as asked for, not that of a merged copy, so that checkMergedFont can look for a
    // better copy later. On failure above, font and size stay as they were.
    bitmapFont = path;
    bitmapFontSize = size;
    layOut();
    return true;
}

// In a merge area the font may have a copy that holds the characters shown there, beside the area's pictures.
bool Label::loadBitmapFont(const std::string& path)
{
    std::string file = path;
    const std::string& area = getMergeID(this);
    if (!area.empty()) {
        if (mergeService().getMergeResult(area).status == 0)
            mergeService().requestMerge(area);
        bool arabic = isArabic(os::toCodePoints(text));
        // The service gets Arabic in the form that layOutAtScale will draw, since those are the
        // characters the copy must hold.
        MergeFont merged = mergeService().getMergeResultOfFnt(area, path, arabic ? labelTexts().transormArabic(text) : text);
        if (merged.useNewFnt)
            file = merged.newFntName;
    }
    RefPtr<BitmapFontAtlas> found = FontAtlasCache::getInstance()->getAtlas(file, area);
    // If the merged copy can't be loaded, the original font serves.
    if (!found && file != path)
        found = FontAtlasCache::getInstance()->getAtlas(path, area);
    if (!found)
        return false;
    bitmapAtlas = found;
    vectorFont = nullptr;
    return true;
}

void Label::checkMergedFont()
{
    // The result is ignored: when loading fails, the label keeps the atlas it has.
    if (bitmapAtlas && !getMergeID(this).empty())
        loadBitmapFont(bitmapFont);
}

void Label::setBitmapFontSize(float size)
{
    bitmapFontSize = size;
    checkMergedFont();
    layOut();
}

float Label::getBitmapFontSize() const
{
    constexpr float epsilon = 1.1920929e-07f;
    // A size of practically 0 means the font's own size, which makes glyphScale equal to fitScale.
    if (std::abs(bitmapFontSize) >= epsilon)
        return bitmapFontSize;
    return bitmapAtlas ? static_cast<float>(std::abs(bitmapAtlas->getFont().getOriginalFontSize())) : 0;
}

bool Label::useVectorFont(const TrueTypeFont& font)
{
    RefPtr<VectorFont> found = font.size > 0 ? VectorFont::get(font.file, font.size) : nullptr;
    if (!found)
        return false;
    // Changed only once the new font is there, so a failed call leaves the label as it was.
    // Clearing the bitmap font also stops checkMergedFont from bringing it back.
    vectorFont = found;
    bitmapAtlas = nullptr;
    bitmapFont.clear();
    layOut();
    return true;
}

bool Label::setTrueTypeFont(const TrueTypeFont& font)
{
    if (!useVectorFont(font))
        return false;
    // Noted only on success, unlike the system font's name and size, which are kept even when
    // loading fails.
    trueTypeFont = font;
    return true;
}

void Label::setSystemFontName(const std::string& name)
{
    systemFont.file = name;
    useVectorFont(systemFont);
}

void Label::setSystemFontSize(float size)
{
    systemFont.size = size;
    // Under a bitmap font the size is only noted, and used when setSystemFontName is called next.
    if (!bitmapAtlas)
        useVectorFont(systemFont);
}

// --- Box -----------------------------------------------------------------------------------------------------------

void Label::setDimensions(float width, float height)
{
    box.width = std::max(width, 0.f);
    box.height = std::max(height, 0.f);
    checkMergedFont();
    layOut();
}

void Label::setAlignment(int horizontal, int vertical)
{
    box.horizontal = horizontal;
    box.vertical = vertical;
    // From here on the horizontal value is literal; setReadingAlignment makes it follow the
    // direction of the text again.
    alignsByText = false;
    layOut();
}

void Label::setVerticalAlignment(int value)
{
    box.vertical = value;
    layOut();
}

void Label::setReadingAlignment(int value)
{
    box.horizontal = value;
    alignsByText = true;
    layOut();
}

void Label::enableWrap(bool on)
{
    box.wrap = on;
    layOut();
}

void Label::setLineLimit(int lines)
{
    // 0 or less means no limit, and then the text is laid out at full size.
    lineLimit = lines;
    layOut();
}

void Label::setLineSpacing(float spacing)
{
    box.lineSpacing = spacing;
    checkMergedFont();
    layOut();
}

}
