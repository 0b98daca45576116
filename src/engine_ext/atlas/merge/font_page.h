// The page of a cut-down font: how its glyphs are laid out in rows, and its description. None of this needs the engine thread.
#pragma once

#include "platform/engine/text/font_description.h"

#include <vector>

namespace mtp {

using GlyphTable = std::map<char32_t, vestra::Glyph>;

struct CharMapResult {
    std::vector<std::u32string> rows; // from the top
    int width = 0, height = 0;
};

// Both make about as many rows as a row has glyphs. The first gives each glyph to the row that is shortest, the second fills
// one row after the other.
CharMapResult generateCharacterMapMinimum(const vestra::FontDescription& font, const GlyphTable& glyphs);
CharMapResult generateCharacterMap(const vestra::FontDescription& font, const GlyphTable& glyphs);
float tallestOf(const GlyphTable& glyphs);

// `foundCount` also counts the glyphs that the font has but that could not be drawn.
std::string generateFNTContent(const std::string& pageFile, const vestra::FontDescription& font, size_t foundCount,
    const GlyphTable& drawn, int width, int height);

}
