#include "platform/engine/text/vector_font.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/text/script.h"

#include <algorithm>
#include <bit>
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H

namespace vestra {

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
    FcPatternAddBool(wanted, FC_COLOR, FcFalse);
    if (bold)
        FcPatternAddInteger(wanted, FC_WEIGHT, FC_WEIGHT_BOLD);
    if (scriptOf(code) == Script::Cjk)
        FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("zh-cn"));
    if (code) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, code);
        FcPatternAddCharSet(wanted, FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);

    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FT_Face face = nullptr;
    FcChar8* file = nullptr;
    int index = 0;
    if (found && FcPatternGetString(found, FC_FILE, 0, &file) == FcResultMatch) {
        FcPatternGetInteger(found, FC_INDEX, 0, &index);
        face = faceOfSystem(reinterpret_cast<const char*>(file), index);
    }
    if (found)
        FcPatternDestroy(found);
    FcPatternDestroy(wanted);
    return face && (!code || FT_Get_Char_Index(face, code)) ? face : nullptr;
}

static void setSize(FT_Face face, float size) { FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(size * 64), 72, 72); }

// --- The font ------------------------------------------------------------------------------------------------------

static constexpr float smallest = 1, largest = 1000;

RefPtr<VectorFont> VectorFont::get(const std::string& name, float size)
{
    Key key(name, std::clamp(size, smallest, largest));
    if (auto known = fontsInUse().find(key); known != fontsInUse().end())
        return known->second.get();

    bool isFile = !name.empty() && FileUtils::getInstance()->isFileExist(name);
    Face face = isFile ? faceOfFile(FileUtils::getInstance()->fullPathForFilename(name)) : findSystemFace(name, false);
    if (!face) {
        os::log(os::LogError, "vestra", "no font: " + name);
        return nullptr;
    }
    auto font = RefPtr<VectorFont>::adopt(new VectorFont(key, face));
    fontsInUse()[key] = font;
    return font;
}

std::map<VectorFont::Key, Weak<VectorFont>>& VectorFont::fontsInUse()
{
    static auto& fonts = *new std::map<Key, Weak<VectorFont>>;
    return fonts;
}

VectorFont::VectorFont(Key key, Face face) : key(std::move(key)), faces { face }
{
    setSize(face, this->key.second);
    const FT_Size_Metrics& metrics = face->size->metrics;
    ascender = static_cast<float>(metrics.ascender) / 64;
    lineHeight = ascender - static_cast<float>(metrics.descender) / 64;
}

VectorFont::~VectorFont() { fontsInUse().erase(key); }

const VectorFont::Character& VectorFont::character(char32_t code)
{
    auto [entry, isNew] = characters.try_emplace(code);
    Character& character = entry->second;
    if (!isNew || isInvisible(code))
        return character;

    if (Face face = faceWith(code)) {
        setSize(face, key.second);
        unsigned index = FT_Get_Char_Index(face, code);
        if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0)
            character = { face, index, static_cast<float>(face->glyph->advance.x) / 64 };
    }
    return character;
}

VectorFont::Face VectorFont::faceWith(char32_t code)
{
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

bool VectorFont::getGlyph(char32_t code, int outline, Glyph& glyph)
{
    const Character& found = character(code);
    if (!found.face)
        return false;
    auto [entry, isNew] = glyphs.try_emplace({ code, outline });
    if (isNew)
        entry->second = drawGlyph(found, outline);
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

    setSize(character.face, key.second);
    FT_Glyph shape = nullptr;
    if (FT_Load_Glyph(character.face, character.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0
        || FT_Get_Glyph(character.face->glyph, &shape) != 0)
        return glyph;
    if (outline > 0) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(freeType(), &stroker);
        FT_Stroker_Set(stroker, outline * 64, FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&shape, stroker, false, true);
        FT_Stroker_Done(stroker);
    }

    if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
        auto picture = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = picture->bitmap;
        glyph.width = static_cast<float>(bitmap.width);
        glyph.height = static_cast<float>(bitmap.rows);
        glyph.offsetX = static_cast<float>(picture->left);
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

void VectorFont::place(Glyph& glyph, const std::vector<uint8_t>& pixels)
{
    int width = static_cast<int>(glyph.width), height = static_cast<int>(glyph.height);
    if (!pages.empty() && pages.back().x + width >= pages.back().side) {
        Page& page = pages.back();
        page.x = 1;
        page.y += page.rowHeight + 1;
        page.rowHeight = 0;
    }
    if (pages.empty() || pages.back().y + height >= pages.back().side || pages.back().x + width >= pages.back().side) {
        // Room for some hundred glyphs, one pixel between them.
        auto usual = std::clamp(std::bit_ceil(static_cast<unsigned>(key.second * 10)), 128u, 1024u);
        int side = std::max<int>(usual, std::bit_ceil(static_cast<unsigned>(std::max(width, height) + 2)));
        auto texture = makeRef<Texture2D>();
        std::vector<uint8_t> blank(size_t(2) * side * side);
        texture->load(blank.data(), blank.size(), PixelFormat::AI88, side, side);
        texture->setPremultiplied(true);
        pages.push_back({ texture, side, 1, 1, 0 });
    }

    Page& page = pages.back();
    page.texture->updateWithData(pixels.data(), page.x, page.y, width, height);
    glyph.U = static_cast<float>(page.x);
    glyph.V = static_cast<float>(page.y);
    glyph.page = static_cast<int>(pages.size()) - 1;
    page.x += width + 1;
    page.rowHeight = std::max(page.rowHeight, height);
}

}
