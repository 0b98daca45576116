// A TrueType file or a font of the system at one size, drawn glyph by glyph as labels need them. Characters that it lacks
// come from the system's other fonts, and emoji from its colour font.
#pragma once

#include "platform/engine/text/font_atlas.h"

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

struct FT_FaceRec_;

namespace vestra {

class VectorFont : public FontAtlas {
public:
    // Shared among labels. A name without a file is a font of the system, or the one most like it.
    // Null, with a line in the log, when the file is damaged.
    static RefPtr<VectorFont> get(const std::string& name, float size);
    ~VectorFont() override;

    // The first use of a system font would do this, and it takes longer than a frame. Any thread may call it.
    static void readListOfSystemFonts();

    float getLineHeight() const override { return lineHeight; }
    float getAdvance(char32_t code) override { return character(code).advance; }
    bool getGlyph(char32_t code, Glyph& glyph) override { return getGlyph(code, 0, glyph); }
    bool getGlyph(char32_t code, int outline, Glyph& glyph); // grown by the outline's width on every side
    Texture2D* getTexture(int page) override;

private:
    using Face = FT_FaceRec_*;
    using Key = std::pair<std::string, float>;

    struct Character {
        Face face = nullptr; // null: no font has it
        unsigned index = 0;
        float advance = 0;
    };

    // Glyphs stand in rows, each as high as its highest.
    struct Page {
        RefPtr<Texture2D> texture;
        int side = 0, x = 0, y = 0, rowHeight = 0;
        bool colored = false;
    };

    VectorFont(Key key, Face face);
    const Character& character(char32_t code);
    Face faceWith(char32_t code);
    Glyph drawGlyph(const Character& character, int outline);
    Glyph drawEmoji(const Character& character);
    void place(Glyph& glyph, const std::vector<uint8_t>& pixels);

    Key key;
    std::vector<Face> faces; // the font's own first
    float lineHeight = 0, ascender = 0;
    std::unordered_map<char32_t, Character> characters;
    std::map<std::pair<char32_t, int>, Glyph> glyphs; // by code and outline
    std::vector<Page> pages;

    static std::map<Key, Weak<VectorFont>>& fontsInUse();
};

}
