// The glyphs of a font on textures. Labels measure texts by it and draw from it.
#pragma once

#include "platform/engine/texture/texture.h"

#include <cstdint>

namespace vestra {

// Pixels; y down, from the top left of the page and of the line.
struct Glyph {
    float U = 0, V = 0; // the upright width and height lie there, turned clockwise when rotated
    float width = 0, height = 0;
    float offsetX = 0, offsetY = 0;
    int page = 0;
    bool valid = false;
    int xAdvance = 0;
    bool rotated = false;
    bool colored = false; // An emoji, which does not take the colour of its text.
};

class FontAtlas : public Ref {
public:
    virtual float getLineHeight() const = 0;
    virtual float getAdvance(char32_t code) = 0; // 0 without a glyph; touches no texture
    virtual bool getGlyph(char32_t code, Glyph& glyph) = 0; // false when the font has none
    virtual Texture2D* getTexture(int page) = 0; // null when there is no such page
};

}
