/*
 * Finds fonts, measures characters and draws their glyphs into texture pages, each step once and
 * on demand. `get` shares one font per name and size. In it, `character` settles which face draws
 * a code and how far it advances, and `getGlyph` has the picture drawn and put on a page by
 * `place`; both keep their results in maps. FreeType faces are shared by fonts of different sizes
 * and carry their size as state, so a size has to be set before anything is loaded from one.
 */
#include "platform/engine/text/vector_font.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/text/unicode_script.h"

#include <algorithm>
#include <bit>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace vestra {

// Made on the first call and never released, since the faces kept below depend on it.
static FT_Library freeType()
{
    static FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    return library;
}

// --- Faces: opened once, kept for good -----------------------------------------------------------------------------

static FT_Face faceOfFile(const std::string& path)
{
    struct File {
        Data bytes; // the face reads from them
        FT_Face face = nullptr;
    };
    static auto& files = *new std::map<std::string, File>;

    // A failure is kept as well: the entry then holds a null face, and a damaged file is not read
    // again.
    auto [entry, isNew] = files.try_emplace(path);
    File& file = entry->second;
    if (isNew) {
        file.bytes = FileUtils::getInstance()->getDataFromFile(path);
        auto length = static_cast<FT_Long>(file.bytes.getSize());
        if (FT_New_Memory_Face(freeType(), file.bytes.getBytes(), length, 0, &file.face) != 0)
            file.face = nullptr;
    }
    return file.face;
}

// The index is part of the key because one file can be a collection of several faces.
static FT_Face faceOfSystem(const std::string& path, int index)
{
    static auto& faces = *new std::map<std::pair<std::string, int>, FT_Face>;

    auto [entry, isNew] = faces.try_emplace({ path, index });
    if (isNew && FT_New_Face(freeType(), path.c_str(), index, &entry->second) != 0)
        entry->second = nullptr;
    return entry->second;
}

// The system's font that is most like the wanted one; when a code is given, one that has it, or none.
static FT_Face findSystemFace(const std::string& family, bool bold, char32_t code = 0)
{
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    FcPatternAddBool(wanted, FC_COLOR, family == "emoji");
    if (bold)
        FcPatternAddInteger(wanted, FC_WEIGHT, FC_WEIGHT_BOLD);
    // Many Han characters have one code but different shapes by region, and the language tips the
    // choice.
    if (scriptOf(code) == UnicodeScript::Cjk)
        FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("zh-cn"));
    if (code) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, code);
        FcPatternAddCharSet(wanted, FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    // Fontconfig expects both substitutions before a match: the first applies the user's rules and
    // aliases, the second fills in what is still unset.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);

    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FT_Face face = nullptr;
    FcChar8* file = nullptr;
    int index = 0;
    // The string belongs to `found`, so the face is opened before the pattern is destroyed.
    if (found && FcPatternGetString(found, FC_FILE, 0, &file) == FcResultMatch) {
        FcPatternGetInteger(found, FC_INDEX, 0, &index);
        face = faceOfSystem(reinterpret_cast<const char*>(file), index);
    }
    if (found)
        FcPatternDestroy(found);
    FcPatternDestroy(wanted);
    // A match is only the nearest font and may still lack the code. Glyph index 0 means that it
    // does.
    return face && (!code || FT_Get_Char_Index(face, code)) ? face : nullptr;
}

// Every new label asks for a font of the system before it is given its own, and a search takes a third of a millisecond.
static FT_Face faceOfFamily(const std::string& family)
{
    static auto& faces = *new std::map<std::string, FT_Face>;

    auto [entry, isNew] = faces.try_emplace(family);
    if (isNew)
        entry->second = findSystemFace(family, false);
    return entry->second;
}

// FreeType counts in 64ths: a size of 12.5 becomes 800. At 72 dots per inch a point is one pixel,
// and a width of 0 means the same as the height.
static void setSize(FT_Face face, float size) { FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(size * 64), 72, 72); }

// --- Emoji: pictures in one size, which are scaled down ----------------------------------------------------------------

static constexpr char32_t firstEmoji = 0x1F000; // Older symbols are also in ordinary fonts.
static constexpr float emojiWidth = 1.2f; // In sizes of the font.

static bool holdsPictures(FT_Face face) { return FT_HAS_COLOR(face) && FT_HAS_FIXED_SIZES(face); }

static FT_Face emojiFaceWith(char32_t code)
{
    FT_Face face = faceOfFamily("emoji");
    return face && holdsPictures(face) && FT_Get_Char_Index(face, code) ? face : nullptr;
}

// From BGRA to RGBA, both premultiplied. Each pixel is the mean of those that it covers.
static std::vector<uint8_t> scaledPixels(const FT_Bitmap& bitmap, unsigned width, unsigned height)
{
    std::vector<uint8_t> pixels;
    for (unsigned i = 0; i < width * height; i++) {
        // Shrinking 136 columns to 24, pixel 0 covers columns 0 to 4 and pixel 1 covers 5 to 10,
        // so neighbours meet without a gap.
        const unsigned left = i % width * bitmap.width / width, top = i / width * bitmap.rows / height;
        // At least one column is taken even when the picture is enlarged, which also keeps the
        // divisor below from being zero.
        const unsigned right = std::max(left + 1, (i % width + 1) * bitmap.width / width);
        const unsigned bottom = std::max(top + 1, (i / width + 1) * bitmap.rows / height);
        // This order picks red, green, blue and alpha out of BGRA.
        for (const unsigned channel : { 2, 1, 0, 3 }) {
            unsigned sum = 0;
            for (unsigned y = top; y < bottom; y++) {
                for (unsigned x = left; x < right; x++)
                    sum += bitmap.buffer[y * static_cast<unsigned>(bitmap.pitch) + 4 * x + channel];
            }
            pixels.push_back(static_cast<uint8_t>(sum / ((right - left) * (bottom - top))));
        }
    }
    return pixels;
}

// --- The font ------------------------------------------------------------------------------------------------------

static constexpr float smallest = 1, largest = 1000;

RefPtr<VectorFont> VectorFont::get(const std::string& name, float size)
{
    // The size is limited before it enters the key, so requests for 2000 and 3000 share the font
    // of size 1000.
    Key key(name, std::clamp(size, smallest, largest));
    // The destructor removes a font's entry, so one that is found here belongs to a font still in
    // use.
    if (auto known = fontsInUse().find(key); known != fontsInUse().end())
        return known->second.get();

    bool isFile = !name.empty() && FileUtils::getInstance()->isFileExist(name);
    Face face = isFile ? faceOfFile(FileUtils::getInstance()->fullPathForFilename(name)) : faceOfFamily(name);
    if (!face) {
        os::log(os::LogError, "vestra", "no font: " + name);
        return nullptr;
    }
    auto font = RefPtr<VectorFont>::adopt(new VectorFont(key, face));
    fontsInUse()[key] = font;
    return font;
}

void VectorFont::readListOfSystemFonts() { FcInit(); }

std::map<VectorFont::Key, Weak<VectorFont>>& VectorFont::fontsInUse()
{
    // Never destroyed, so that a font released while the program exits can still remove itself.
    static auto& fonts = *new std::map<Key, Weak<VectorFont>>;
    return fonts;
}

VectorFont::VectorFont(Key key, Face face) : key(std::move(key)), faces { face }
{
    // The parameter has been moved from, hence `this->key`. Metrics are in 64ths, and the
    // descender is negative below the baseline: 928 and -256 give an ascender of 14.5 and a line
    // height of 18.5.
    setSize(face, this->key.second);
    const FT_Size_Metrics& metrics = face->size->metrics;
    ascender = static_cast<float>(metrics.ascender) / 64;
    lineHeight = ascender - static_cast<float>(metrics.descender) / 64;
}

VectorFont::~VectorFont() { fontsInUse().erase(key); }

// The entry is made before the search, so an invisible or missing character stays as a null face
// with no advance and is not looked up again. References into the map survive later insertions.
const VectorFont::Character& VectorFont::character(char32_t code)
{
    auto [entry, isNew] = characters.try_emplace(code);
    Character& character = entry->second;
    if (!isNew || isInvisible(code))
        return character;

    Face face = faceWith(code);
    if (face && holdsPictures(face)) {
        // The advance comes from the font's size alone, 24 for a size of 20, because the pictures
        // have a size of their own.
        character = { face, FT_Get_Char_Index(face, code), key.second * emojiWidth };
    } else if (face) {
        setSize(face, key.second);
        unsigned index = FT_Get_Char_Index(face, code);
        if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0)
            character = { face, index, static_cast<float>(face->glyph->advance.x) / 64 };
    }
    return character;
}

// From `firstEmoji` on, the emoji font goes first. Then come the font's own face and those found
// earlier, and only then the slow search of the system. What that finds is appended, so further
// characters of the same script need no search.
VectorFont::Face VectorFont::faceWith(char32_t code)
{
    if (Face face = code >= firstEmoji ? emojiFaceWith(code) : nullptr)
        return face;
    for (Face face : faces) {
        if (FT_Get_Char_Index(face, code))
            return face;
    }
    Face face = findSystemFace(
        faces.front()->family_name ? faces.front()->family_name : "", faces.front()->style_flags & FT_STYLE_FLAG_BOLD, code);
    if (face)
        faces.push_back(face);
    return face;
}

// False leaves `glyph` untouched. That happens for invisible and missing characters, and for emoji
// with an outline, since a picture has no contour to stroke.
bool VectorFont::getGlyph(char32_t code, int outline, Glyph& glyph)
{
    const Character& found = character(code);
    if (!found.face || (outline > 0 && holdsPictures(found.face)))
        return false;
    // Kept even when nothing was drawn: a space is a valid glyph with an advance and no page area.
    auto [entry, isNew] = glyphs.try_emplace({ code, outline });
    if (isNew)
        entry->second = holdsPictures(found.face) ? drawEmoji(found) : drawGlyph(found, outline);
    glyph = entry->second;
    return true;
}

Texture2D* VectorFont::getTexture(int page)
{
    return page >= 0 && page < static_cast<int>(pages.size()) ? pages[page].texture.get() : nullptr;
}

Glyph VectorFont::drawGlyph(const Character& character, int outline)
{
    Glyph glyph;
    glyph.valid = true;
    glyph.xAdvance = static_cast<int>(std::lround(character.advance));

    // Another font may have set its own size on this face since the character was measured.
    setSize(character.face, key.second);
    FT_Glyph shape = nullptr;
    // `FT_Get_Glyph` copies the shape out of the face's slot, which the next load overwrites. If
    // either call fails, the glyph keeps its advance but has no picture.
    if (FT_Load_Glyph(character.face, character.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0
        || FT_Get_Glyph(character.face->glyph, &shape) != 0)
        return glyph;
    if (outline > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(freeType(), &stroker);
        // The radius is in 64ths too: an outline of 2 is 128 and adds two pixels on each side.
        FT_Stroker_Set(stroker, outline * 64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        // Takes the outer border, which gives the whole letter grown and filled, not a hollow
        // line. The stroked shape replaces the old one, which is freed.
        FT_Glyph_StrokeBorder(&shape, stroker, false, true);
        FT_Stroker_Done(stroker);
    }

    // On success the bitmap replaces the outline in `shape`; on failure the outline stays. Either
    // way one `FT_Done_Glyph` at the end is enough.
    if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
        auto picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = picture->bitmap;
        glyph.width = static_cast<float>(bitmap.width);
        glyph.height = static_cast<float>(bitmap.rows);
        glyph.offsetX = static_cast<float>(picture->left);
        // FreeType measures up from the baseline, the glyph down from the top of the line. With an
        // ascender of 14.5 and a top of 11 the offset is 15 - 11 = 4.
        glyph.offsetY = std::round(ascender) - static_cast<float>(picture->top);

        std::vector<uint8_t> pixels; // white, premultiplied
        pixels.reserve(size_t(2) * bitmap.width * bitmap.rows);
        for (unsigned y = 0; y < bitmap.rows; y++) {
            for (unsigned x = 0; x < bitmap.width; x++)
                pixels.insert(pixels.end(), 2, bitmap.buffer[static_cast<int>(y) * bitmap.pitch + static_cast<int>(x)]);
        }
        if (!pixels.empty())
            place(glyph, pixels);
    }
    FT_Done_Glyph(shape);
    return glyph;
}

Glyph VectorFont::drawEmoji(const Character& character)
{
    Glyph glyph { .valid = true, .xAdvance = static_cast<int>(std::lround(character.advance)), .colored = true };
    // Picks the first of the face's fixed sizes, whatever the font's size is; the scaling follows
    // below.
    if (FT_Select_Size(character.face, 0) != 0 || FT_Load_Glyph(character.face, character.index, FT_LOAD_COLOR) != 0)
        return glyph;
    const FT_Bitmap& bitmap = character.face->glyph->bitmap;
    // `scaledPixels` reads four bytes per pixel and divides by the picture's width, so other
    // formats and empty pictures stop here.
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || bitmap.width == 0 || bitmap.rows == 0)
        return glyph;
    glyph.width = std::floor(character.advance);
    glyph.height = std::ceil(glyph.width * static_cast<float>(bitmap.rows) / static_cast<float>(bitmap.width));
    glyph.offsetY = std::round((lineHeight - glyph.height) / 2);
    place(glyph, scaledPixels(bitmap, static_cast<unsigned>(glyph.width), static_cast<unsigned>(glyph.height)));
    return glyph;
}

// Letters and emoji have pages of their own, since these need all four channels.
void VectorFont::place(Glyph& glyph, const std::vector<uint8_t>& pixels)
{
    int width = static_cast<int>(glyph.width), height = static_cast<int>(glyph.height);
    // Only the newest page of each kind is filled; gaps left in older ones are not used again.
    const auto newest = std::ranges::find(pages.rbegin(), pages.rend(), glyph.colored, &Page::colored);
    Page* page = newest == pages.rend() ? nullptr : &*newest;
    // The comparison leaves a free column at the right edge: with a side of 256, a glyph 16 wide
    // still fits at x = 239 but not at 240.
    if (page && page->x + width >= page->side) {
        page->x = 1;
        page->y += page->rowHeight + 1;
        page->rowHeight = 0;
    }
    if (!page || page->y + height >= page->side || page->x + width >= page->side) {
        // Room for some hundred glyphs, one pixel between them.
        auto usual = std::clamp(std::bit_ceil(static_cast<unsigned>(key.second * 10)), 128u, 1024u);
        // A size of 20 gives 200, rounded up to a side of 256. A glyph 1100 wide needs 1102 with
        // its margins and gets 2048, beyond the usual limit.
        int side = std::max<int>(usual, std::bit_ceil(static_cast<unsigned>(std::max(width, height) + 2)));
        auto texture = makeRef<Texture2D>();
        // Zeros make the gaps transparent, so smooth filtering at a glyph's edge blends with
        // nothing visible.
        std::vector<uint8_t> blank(size_t(glyph.colored ? 4 : 2) * side * side);
        texture->load(blank.data(), blank.size(), glyph.colored ? PixelFormat::RGBA8888 : PixelFormat::AI88, side, side);
        texture->setPremultiplied(true);
        page = &pages.emplace_back(Page { texture, side, 1, 1, 0, glyph.colored });
    }

    page->texture->updateWithData(pixels.data(), page->x, page->y, width, height);
    glyph.U = static_cast<float>(page->x);
    glyph.V = static_cast<float>(page->y);
    // An index, because a pointer would go stale when the vector of pages grows.
    glyph.page = static_cast<int>(page - pages.data());
    page->x += width + 1;
    page->rowHeight = std::max(page->rowHeight, height);
}

}
