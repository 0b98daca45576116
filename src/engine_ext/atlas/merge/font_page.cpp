/*
 * Arranges glyphs in rows, sizes the page around them and writes the text that describes it. Both
 * layouts walk the glyphs in the order of their codes and yield only rows of characters and a
 * size. The exact places are set when the page is drawn, and reach generateFNTContent() as the U
 * and V of each glyph.
 */
#include "src/engine_ext/atlas/merge/font_page.h"

#include "platform/base/device.h"
#include "src/engine_ext/atlas/merge/merge_utils.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

namespace mtp {

using vestra::FontDescription;

namespace {

// Rounded up, so that the square has room for all: 10 glyphs give 4.
size_t sideOfSquare(const GlyphTable& glyphs) { return static_cast<size_t>(std::ceil(std::sqrt(glyphs.size()))); }

int heightOfRows(size_t rows, const FontDescription& font, const GlyphTable& glyphs)
{
    // One gap lies above the first row and one below each row: 4 rows of height 20 with gaps of 2
    // make 2 + 4 * 22 = 90.
    return font.spacingY + static_cast<int>(rows) * (font.spacingY + os::toInt(std::ceil(tallestOf(glyphs))));
}

}

CharMapResult generateCharacterMapMinimum(const FontDescription& font, const GlyphTable& glyphs)
{
    CharMapResult page { .rows = std::vector<std::u32string>(sideOfSquare(glyphs)) };
    std::vector<float> widths(page.rows.size());
    for (const auto& [code, glyph] : glyphs) {
        // On a tie the upper row wins. Widths of 10, 8, 6 and 4 go to rows 0, 1, 1 and 0, which
        // makes both 14 wide. Without glyphs there are no rows, but then the loop never gets here.
        const size_t shortest = std::ranges::min_element(widths) - widths.begin();
        page.rows[shortest] += code;
        widths[shortest] += glyph.width;
    }
    // Each glyph has one gap before it, as renderNode() places them, and the last has none after
    // it. Gaps are added only here, so they play no part in the choice of the shortest row.
    for (size_t row = 0; row < widths.size(); ++row)
        page.width = std::max(page.width, os::toInt(widths[row]) + font.spacingX * std::max<int>(page.rows[row].size(), 1));
    page.height = heightOfRows(page.rows.size(), font, glyphs);
    return page;
}

CharMapResult generateCharacterMap(const FontDescription& font, const GlyphTable& glyphs)
{
    CharMapResult page;
    int rowWidth = 0;
    for (const auto& [code, glyph] : glyphs) {
        // With 5 glyphs a row holds 3, which gives rows of 3 and 2.
        if (page.rows.empty() || page.rows.back().size() == sideOfSquare(glyphs)) {
            page.rows.emplace_back();
            rowWidth = 0;
        }
        page.rows.back() += code;
        // Unlike the layout above, this one measures by the advance and not by the glyph's own
        // width.
        rowWidth += glyph.xAdvance + font.spacingX;
        page.width = std::max(page.width, rowWidth);
    }
    page.height = heightOfRows(page.rows.size(), font, glyphs);
    return page;
}

float tallestOf(const GlyphTable& glyphs)
{
    float tallest = 0;
    for (const auto& [code, glyph] : glyphs)
        tallest = std::max(tallest, glyph.height);
    return tallest;
}

std::string generateFNTContent(
    const std::string& pageFile, const FontDescription& font, size_t foundCount, const GlyphTable& drawn, int width, int height)
{
    std::string text = fmt::format("info face=\"{}\" size={} bold=1 italic=0 charset=\"\" unicode=0 stretchH=100 smooth=1 aa=1 "
                                   "padding=0,0,0,0 spacing={},{}\n",
        font.face.empty() ? "Generated" : font.face, font.size, font.spacingX, font.spacingY);
    text += fmt::format(
        "common lineHeight={} base={} scaleW={} scaleH={} pages=1 packed=0\n", font.lineHeight, font.base, width, height);
    text += fmt::format("page id=0 file=\"{}\"\nchars count={}\n", pageFile, foundCount);
    for (const auto& [code, glyph] : drawn) {
        text += fmt::format(
            "char id={} x={} y={} width={} height={} xoffset={} yoffset={} xadvance={} page=0 chnl=0 letter=\"{}\"\n",
            static_cast<uint32_t>(code), os::toInt(glyph.U), os::toInt(glyph.V), os::toInt(glyph.width), os::toInt(glyph.height),
            os::toInt(glyph.offsetX), os::toInt(glyph.offsetY), glyph.xAdvance, codePointSetToUtf8String({ code }));
    }
    return text + "kernings count=0\n";
}

}
