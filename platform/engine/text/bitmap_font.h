// Bitmap fonts: a description (.fnt, text form) beside a picture of the glyphs.
#pragma once

#include "platform/engine/text/font_atlas.h"
#include "platform/engine/text/font_description.h"

#include <map>
#include <string>
#include <unordered_map>

namespace vestra {

class BitmapFontAtlas;

// Shared and never changed once loaded, so any thread may read it.
class BitmapFont : public Ref {
public:
    static RefPtr<BitmapFont> create(const std::string& path); // null, with a line in the log, when it is no font

    int getSpacingX() const { return description.spacingX; }
    int getSpacingY() const { return description.spacingY; }
    int getOriginalFontSize() const { return description.size; }
    const std::string& getFaceName() const { return description.face; }
    int getCommonHeight() const { return description.lineHeight; }
    int getBase() const { return description.base; }
    const FontDescription& getDescription() const { return description; }

    // Null when a page can't be loaded. The area is the merge area whose sheets may hold the pages.
    RefPtr<BitmapFontAtlas> createAtlas(const std::string& areaId = {});

private:
    std::string path;
    FontDescription description;
};

class BitmapFontAtlas : public FontAtlas {
public:
    BitmapFontAtlas(RefPtr<BitmapFont> font, std::map<int, RefPtr<Texture2D>> pages, std::unordered_map<char32_t, Glyph> glyphs);

    const BitmapFont& getFont() const { return *font; }
    float getLineHeight() const override { return static_cast<float>(font->getCommonHeight()); }
    float getAdvance(char32_t code) override;
    bool getGlyph(char32_t code, Glyph& glyph) override;
    Texture2D* getTexture(int page) override;

private:
    RefPtr<BitmapFont> font;
    std::map<int, RefPtr<Texture2D>> pages;
    std::unordered_map<char32_t, Glyph> glyphs;
};

// The atlases in use, by the path of their font. Each holds one reference, so a count of 1 means unused.
class FontAtlasCache {
public:
    static FontAtlasCache* getInstance();

    // For labels: loaded when need be, and anew when the file has changed since. Null when it is no font.
    RefPtr<BitmapFontAtlas> getAtlas(const std::string& path, const std::string& areaId = {});
    BitmapFontAtlas* findAtlas(const std::string& path) const; // null when not loaded
    bool releaseAtlas(FontAtlas* atlas); // whether it was here

private:
    struct Entry {
        RefPtr<BitmapFontAtlas> atlas;
        int64_t written = 0; // The modification time of the font's file, to notice a changed file.
    };
    std::unordered_map<std::string, Entry> atlases;
};

}
