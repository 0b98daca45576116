/*
 * Finds emoji in texts and replaces "emoji:" links in SVG by embedded PNG images. Both go through
 * one shared EmojiFont, so what motifsIn accepts depends on the glyphs of the installed font.
 * withMotifs uses motifsIn to check a link before it draws it.
 */
#include "content/tool/pictures/motifs.h"

#include "content/tool/builders/font_file.h"
#include "content/tool/pictures/picture.h"
#include "platform/base/unicode.h"
#include "platform/engine/file/encoding.h"

#include <algorithm>
#include <ft2build.h>
#include <mutex>
#include <optional>
#include FT_FREETYPE_H

namespace content {

namespace {

// The font is opened when the first motif is asked for. Jobs on several threads share it.
class EmojiFont {
public:
    static EmojiFont& shared()
    {
        static EmojiFont font;
        return font;
    }
    ~EmojiFont() { FT_Done_FreeType(library); }

    bool has(char32_t code)
    {
        std::lock_guard lock(mutex);
        return FT_Get_Char_Index(face, code) != 0;
    }

    std::optional<Picture> draw(char32_t code)
    {
        // A FreeType face must not be used by two threads at once, and its one glyph slot is
        // overwritten by the next load. The lock is therefore held until the picture is made.
        std::lock_guard lock(mutex);
        const unsigned index = FT_Get_Char_Index(face, code);
        // Index 0 means that the font lacks the sign; glyphs without colour bitmaps are refused
        // too.
        if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_COLOR) != 0 || face->glyph->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA)
            return std::nullopt;
        const FT_Bitmap& bitmap = face->glyph->bitmap;
        return Picture::fromPremultiplied(bitmap.buffer, int(bitmap.width), int(bitmap.rows), bitmap.pitch);
    }

private:
    EmojiFont()
    {
        const FontFile font = findFont("Noto Color Emoji");
        FT_Init_FreeType(&library);
        if (FT_New_Face(library, font.path.c_str(), font.index, &face) != 0 || FT_Select_Size(face, 0) != 0)
            throw std::runtime_error("the emoji font is damaged");
    }

    std::mutex mutex;
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

}

std::set<std::string> motifsIn(std::string_view text)
{
    constexpr char32_t colourSelector = 0xFE0F; // Keyboards put it behind some emoji.
    const std::u32string codes = os::toCodePoints(text);
    std::set<std::string> motifs;
    for (size_t i = 0; i < codes.size(); i++) {
        const char32_t code = codes[i];
        // Tested before the font is asked, so digits and letters are no motifs and a text without
        // symbols doesn't open the font.
        const bool isSymbol = (code >= 0x2190 && code <= 0x2BFF) || (code >= 0x1F000 && code <= 0x1FAFF);
        // At the last sign codes[i + 1] is the terminating zero, which a string allows to be read.
        if (isSymbol && EmojiFont::shared().has(code))
            motifs.insert(os::toUtf8(codes.substr(i, codes[i + 1] == colourSelector ? 2 : 1)));
    }
    return motifs;
}

std::string withMotifs(std::string svg, const Path& file)
{
    constexpr std::string_view scheme = "\"emoji:";
    for (size_t at = 0; (at = svg.find(scheme, at)) != svg.npos;) {
        const size_t from = at + scheme.size(), end = svg.find('"', from);
        const std::string motif = svg.substr(from, end - from);
        // True only if the whole link is a single motif: two emoji are found one by one, never as
        // the pair.
        const bool isOne = motifsIn(motif).contains(motif);
        const std::optional<Picture> picture = isOne ? EmojiFont::shared().draw(os::toCodePoints(motif)[0]) : std::nullopt;
        if (!picture)
            throw ContentError(file, std::ranges::count(svg.substr(0, at), '\n') + 1, "no such motif: " + motif);
        // The closing quote stays. The new text doesn't begin with the scheme, so the search moves
        // on from here.
        svg.replace(at, end - at, "\"data:image/png;base64," + vestra::base64Encode(picture->png()));
    }
    return svg;
}

}
