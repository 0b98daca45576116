// Bitmap fonts: for every language and size the letters, and a soft shadow of them with the same metrics.
#include "content/tool/builders.h"
#include "content/tool/builders/font_file.h"
#include "content/tool/pictures/picture.h"
#include "content/tool/style.h"

#include "platform/base/unicode.h"

#include <algorithm>
#include <cmath>
#include <ft2build.h>
#include <memory>
#include <set>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace content {

using kivcore::YamlNode;

// One plan makes one page of letters and a .fnt file for each of its names.
struct FontPlan {
    std::string name;
    std::vector<std::string> otherNames; // These fonts share its page.
    std::vector<std::string> faces; // fontconfig patterns; the first that has a character draws it
    std::set<char32_t> characters;
    int size = 0;
    bool shadow = false;
};

// The offsets lead from the pen's place, at the top of the line, to the picture's upper left
// corner. For a shadow they take in its soft margin.
struct FontGlyph {
    char32_t code = 0;
    Picture picture; // white
    int offsetX = 0, offsetY = 0, advance = 0;
};

// --- Drawing -------------------------------------------------------------------------------------------------------

namespace {

// Each font job has its own FreeType library and faces, because jobs may run on several threads at
// once. The faces keep the order of the plan, which decides who draws a character.
class Faces {
public:
    explicit Faces(const FontPlan& plan)
    {
        FT_Init_FreeType(&library);
        for (const std::string& pattern : plan.faces) {
            faces.push_back(open(pattern));
            FT_Set_Pixel_Sizes(faces.back(), 0, plan.size);
        }
    }
    ~Faces() { FT_Done_FreeType(library); } // closes the faces
    // A copy would close the same library twice.
    Faces(const Faces&) = delete;

    // With the letter's picture drawn; null when no font has it.
    FT_GlyphSlot draw(char32_t code) const
    {
        // The slot belongs to the face and is overwritten by the next letter from it, so the
        // caller must copy the picture first.
        for (FT_Face face : faces) {
            unsigned index = FT_Get_Char_Index(face, code);
            // Index 0 means that the face lacks the character. A face that can't load or render it
            // is passed over in the same way.
            if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0)
                continue;
            if (face == faces.front()) { // The Latin letters are made as heavy as those of the other scripts.
                // In 64ths of a pixel, as FreeType counts: at 36 pixels the outline grows by 64,
                // one whole pixel, at 72 by two. The advance grows equally, or the heavier letters
                // would crowd each other.
                const FT_Pos weight = face->size->metrics.y_ppem * 64 / 36;
                FT_Outline_Embolden(&face->glyph->outline, weight);
                face->glyph->advance.x += weight;
            }
            if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) == 0)
                return face->glyph;
        }
        return nullptr;
    }

private:
    FT_Face open(const std::string& pattern)
    {
        FontFile font = findFont(pattern);
        FT_Face face = nullptr;
        if (FT_New_Face(library, font.path.c_str(), font.index, &face) != 0)
            throw std::runtime_error("the font \"" + pattern + "\" is damaged");
        return face;
    }

    FT_Library library = nullptr;
    std::vector<FT_Face> faces;
};

}

// Replaces each of `length` values, `step` apart, by the mean of those within the radius.
static void smoothLine(uint8_t* values, int length, int step, int radius, uint8_t* copy)
{
    // The sum below still needs the old values after they have been replaced, hence the copy.
    for (int i = 0; i < length; i++)
        copy[i] = values[i * step];
    // A running sum: each step adds the value that enters the window and takes away the one that
    // leaves it. Starting at -radius fills the window before the first result. Values beyond the
    // ends count as 0. With radius 2, a lone 255 becomes 51 in five places.
    for (int i = -radius, sum = 0; i < length; i++) {
        sum += (i + radius < length ? copy[i + radius] : 0) - (i > radius ? copy[i - radius - 1] : 0);
        if (i >= 0)
            values[i * step] = static_cast<uint8_t>(sum / (2 * radius + 1));
    }
}

// A white picture whose alpha is made of the values around each pixel, twice over: nearly a bell curve.
static Picture blurred(const Picture& sharp, int radius)
{
    // Each of the two passes spreads the letter by one radius, so this much room keeps the shadow
    // from being cut off.
    const int margin = 2 * radius;
    Picture soft(sharp.width + 2 * margin, sharp.height + 2 * margin);
    std::ranges::fill(soft.pixels, 255);
    for (size_t i = 3; i < soft.pixels.size(); i += 4)
        soft.pixels[i] = 0;
    soft.paste(sharp, { 0, 0, sharp.width, sharp.height }, margin, margin);
    // Long enough for a row as well as a column.
    std::vector<uint8_t> copy(std::max(soft.width, soft.height));
    for (int pass = 0; pass < 2; pass++) {
        // Only alpha, the byte at offset 3, is smoothed. The next value is 4 bytes on in a row,
        // and a whole row of pixels on in a column. Doing rows and then columns gives the mean
        // over a square at little cost.
        for (int y = 0; y < soft.height; y++)
            smoothLine(soft.at(0, y) + 3, soft.width, 4, radius, copy.data());
        for (int x = 0; x < soft.width; x++)
            smoothLine(soft.at(x, 0) + 3, soft.height, 4 * soft.width, radius, copy.data());
    }
    for (size_t i = 3; i < soft.pixels.size(); i += 4) // Denser, so that white letters stand out on a light ground too.
        soft.pixels[i] = static_cast<uint8_t>(std::min(soft.pixels[i] * 2, 255));
    return soft;
}

// `base` is the distance from the top of the line to the baseline. The glyphs come in the order of
// their codes, and a character that no face has stops the font, so that no text shows a gap.
static std::vector<FontGlyph> drawGlyphs(const FontPlan& plan, int base)
{
    Faces faces(plan);
    std::vector<FontGlyph> glyphs;
    for (char32_t code : plan.characters) {
        FT_GlyphSlot slot = faces.draw(code);
        if (!slot)
            throw std::runtime_error("no font for " + plan.name + " has \"" + os::toUtf8({ &code, 1 }) + "\"");
        FontGlyph& glyph = glyphs.emplace_back();
        const FT_Bitmap& bitmap = slot->bitmap;
        glyph.code = code;
        // FreeType gives the advance in 64ths of a pixel: 650 becomes 10.
        glyph.advance = static_cast<int>(std::lround(static_cast<double>(slot->advance.x) / 64));
        glyph.offsetX = slot->bitmap_left;
        // bitmap_top counts upwards from the baseline, the offset downwards from the top of the
        // line: with base 34 and a top of 26 it is 8.
        glyph.offsetY = base - slot->bitmap_top;
        glyph.picture = Picture(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
        for (int y = 0; y < glyph.picture.height; y++) {
            for (int x = 0; x < glyph.picture.width; x++) {
                uint8_t* pixel = glyph.picture.at(x, y);
                std::fill_n(pixel, 3, 255);
                // The coverage of the pixel becomes its alpha. Rows are `pitch` bytes apart, which
                // may be more than the width.
                pixel[3] = bitmap.buffer[y * bitmap.pitch + x];
            }
        }
        // A space has no picture, so there is nothing to blur.
        if (plan.shadow && glyph.picture.width > 0) {
            int radius = std::max(plan.size / 32, 2);
            glyph.picture = blurred(glyph.picture, radius);
            // The picture has grown by 2 * radius on each side, and the offsets take that back. At
            // size 36 the radius is 2, and offsetY changes by 2 - 4 = -2: the shadow lies 2 pixels
            // below its letter. The advance stays, so that a text and its shadow keep in step.
            glyph.offsetX -= 2 * radius;
            glyph.offsetY += plan.size / 18 - 2 * radius; // below the letter
        }
    }
    return glyphs;
}

// Draws all glyphs, packs them into one page, and describes the page in the text form of BMFont.
// Areas, places and glyphs share their indices throughout.
static void buildFont(const FontPlan& plan, Package& package)
{
    // In whole pixels: size 40 gives a line of 50 with the baseline at 38.
    int lineHeight = plan.size * 5 / 4, base = plan.size * 19 / 20;
    std::vector<FontGlyph> glyphs = drawGlyphs(plan, base);
    std::vector<Area> areas;
    for (const FontGlyph& glyph : glyphs)
        areas.push_back({ 0, 0, glyph.picture.width, glyph.picture.height });
    Packing packing = pack(areas);
    refuseOversized(packing, "the font " + plan.name);

    Picture page(packing.width, packing.height);
    std::string text = "info face=\"" + plan.name + "\" size=" + std::to_string(plan.size)
        + " bold=1 italic=0 charset=\"\" unicode=1 stretchH=100 smooth=1 aa=1 padding=0,0,0,0 spacing=0,0\n"
        + "common lineHeight=" + std::to_string(lineHeight) + " base=" + std::to_string(base)
        + " scaleW=" + std::to_string(page.width) + " scaleH=" + std::to_string(page.height) + " pages=1 packed=0\n"
        + "page id=0 file=\"" + plan.name + ".png\"\n" + "chars count=" + std::to_string(glyphs.size()) + "\n";
    for (size_t i = 0; i < glyphs.size(); i++) {
        const FontGlyph& glyph = glyphs[i];
        const Area& place = packing.places[i];
        page.paste(glyph.picture, areas[i], place.x, place.y);
        std::pair<const char*, int> fields[] = { { "id", static_cast<int>(glyph.code) }, { "x", place.x }, { "y", place.y },
            { "width", place.width }, { "height", place.height }, { "xoffset", glyph.offsetX }, { "yoffset", glyph.offsetY },
            { "xadvance", glyph.advance }, { "page", 0 }, { "chnl", 15 } };
        text += "char";
        for (const auto& [key, value] : fields)
            text += std::string(" ") + key + "=" + std::to_string(value);
        text += "\n";
    }
    page.save(package.place(plan.name + ".png"));
    package.write(plan.name + ".fnt", text);
    // The other names get the same text, which names the one page, so the picture is not stored
    // again.
    for (const std::string& name : plan.otherNames)
        package.write(name + ".fnt", text);
}

// --- What is needed ------------------------------------------------------------------------------------------------

static void addRange(std::set<char32_t>& characters, char32_t first, char32_t last)
{
    for (char32_t code = first; code <= last; code++)
        characters.insert(code);
}

// What any text may hold: Latin letters and signs, and in Arabic fonts the joined forms of the letters.
static std::set<char32_t> usualCharacters(const std::string& language)
{
    std::set<char32_t> characters;
    addRange(characters, 0x20, 0x7E);
    addRange(characters, 0xA1, 0xFF);
    // The soft hyphen, which is not meant to be seen. The ranges also leave out the control
    // characters and the no-break space between 0x7E and 0xA1.
    characters.erase(0xAD);
    for (char32_t code : std::u32string_view(U"‘’“”–—…•×€"))
        characters.insert(code);
    if (language == "ar") {
        for (char32_t code : std::u32string_view(U"،؛؟ـ٪\u0670\uFDF2"))
            characters.insert(code);
        // Letters, then letters with the vowel marks, then the digits, then the joined forms. The
        // faces for Arabic must have all of them between them, or drawGlyphs throws.
        addRange(characters, 0x621, 0x63A);
        addRange(characters, 0x641, 0x652);
        addRange(characters, 0x660, 0x669);
        addRange(characters, 0xFE80, 0xFEFC);
    }
    return characters;
}

// Adds to the usual characters all that the tables use in this language.
static std::set<char32_t> charactersOf(const std::string& language, const std::vector<Path>& tables)
{
    std::set<char32_t> characters = usualCharacters(language);
    for (const Path& file : tables) {
        kivcore::YamlTree tree = readYaml(file);
        for (size_t i = 0; tree.root && i < tree.root.size(); i++) {
            // Entries that are not maps, or lack this language, add nothing.
            YamlNode text = tree.root[i].kind() == YamlNode::Map ? tree.root[i].find(language) : YamlNode();
            for (char32_t code : os::toCodePoints(text ? text.value() : "")) {
                // Leaves out line breaks and other control characters. The space is among the
                // usual characters already.
                if (code > ' ')
                    characters.insert(code);
            }
        }
    }
    return characters;
}

// The job runs again only when the plan changes, not with every new text.
static Job fontJob(const FontPlan& plan)
{
    // The characters come from a set, sorted and without duplicates, so a new text made of known
    // letters leaves the recipe as it was. Size and shadow are missing here because fontPlans puts
    // them into the name.
    std::string recipe = os::toUtf8(std::u32string(plan.characters.begin(), plan.characters.end()));
    for (const std::vector<std::string>& names : { plan.faces, plan.otherNames }) {
        for (const std::string& name : names)
            recipe += '\n' + name;
    }
    return { "font " + plan.name, {}, [=](Package& package) { buildFont(plan, package); }, recipe };
}

// One plan for every language, size and layer. In a size that is only for numbers, all languages share the first one's font.
static std::vector<FontPlan> fontPlans(const Content& content, const StyleFile& texts)
{
    const YamlNode languages = texts.at("fonts"), sizes = texts.at("sizes"), latinFrom = texts.root().find("latin-only-from");
    const std::vector<Path> tables = content.files("languages", ".yaml");
    std::vector<FontPlan> plans;
    for (size_t i = 0; i < languages.size(); i++) {
        const std::string& language = languages[i].key();
        const std::set<char32_t> characters = charactersOf(language, tables);
        // Each size comes twice, first the letters and then the shadow: k = 0 and 1 are the first
        // size, 2 and 3 the second.
        for (size_t k = 0; k < sizes.size() * 2; k++) {
            FontPlan plan { .size = static_cast<int>(texts.number(sizes[k / 2])), .shadow = k % 2 == 1 };
            const std::string suffix = "_" + std::to_string(plan.size) + (plan.shadow ? "_shadow" : "");
            const bool latinOnly = latinFrom && plan.size >= texts.number(latinFrom);
            plan.name = language + suffix;
            if (latinOnly && i > 0) {
                // The first language never comes this way, so its plans fill the front of the
                // list, one for each k. That is why k alone finds the plan of the same size and
                // layer.
                plans[k].otherNames.push_back(plan.name);
                continue;
            }
            // Without the characters of the tables, a new text can't change the fonts that all
            // languages share.
            plan.characters = latinOnly ? usualCharacters(language) : characters;
            for (size_t face = 0; face < languages[i].size(); face++)
                plan.faces.push_back(languages[i][face].value());
            plans.push_back(std::move(plan));
        }
    }
    return plans;
}

std::vector<Job> fonts(const Content& content)
{
    const StyleFile texts(content, "texts.yaml");
    std::vector<FontPlan> plans = fontPlans(content, texts);
    // Further names, each for a font that has a plan of its own; a name that merely shares a plan
    // is not found here. They must be added before the jobs are made, as each job copies its plan
    // and takes the names into its recipe.
    const YamlNode names = texts.root().find("names");
    for (size_t i = 0; names && i < names.size(); i++) {
        auto plan = std::ranges::find(plans, names[i].value(), &FontPlan::name);
        if (plan == plans.end())
            texts.fail(names[i], "no such font: " + names[i].value());
        plan->otherNames.push_back(names[i].key());
    }

    std::vector<Job> jobs;
    std::ranges::transform(plans, std::back_inserter(jobs), fontJob);
    const YamlNode files = texts.at("files");
    for (size_t i = 0; i < files.size(); i++) {
        std::string name = files[i].key(), pattern = files[i].value();
        // Puts the installed font file into the package whole. The font is looked up when the job
        // runs, and the pattern is the recipe, so naming another font runs the job again.
        jobs.push_back({ "font file " + name, {},
            [=](Package& package) { package.write(name, readFile(findFont(pattern).path)); }, pattern });
    }
    return jobs;
}

}
