// The text form of a bitmap font's description (.fnt).
#pragma once

#include "platform/engine/text/font_atlas.h"

#include <map>
#include <string>
#include <unordered_map>

namespace vestra {

struct FontDescription {
    std::string face;
    int size = 0, spacingX = 0, spacingY = 0;
    int lineHeight = 0, base = 0;
    std::map<int, std::string> pages; // file names
    std::unordered_map<char32_t, Glyph> glyphs;

    static FontDescription parse(const std::string& text); // without glyphs when it is no font
};

}
