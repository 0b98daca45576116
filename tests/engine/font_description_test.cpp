/*
 * Checks the reader of textual bitmap font descriptions with one awkward but valid sample, with
 * texts that are no fonts, and with thousands of damaged copies of the sample. The sample is
 * shared, so a change to it alters both the expected values and the damage.
 */
#include "platform/engine/text/font_description.h"

#include <gtest/gtest.h>
#include <random>

using namespace vestra;

namespace {

// Gathers the hard cases: quotes inside a quoted name, a quote and an equals sign as letters,
// columns padded with blanks, and a line feed as letter that breaks its entry over two lines. The
// header speaks of 90 characters, but five are listed and five must be read.
const std::string font = R"(info face="My "own"-Font" size=-48 bold=1 charset="" unicode=0 padding=0,0,0,0 spacing=2,3
common lineHeight=60 base=45 scaleW=256 scaleH=128 pages=1 packed=0
page id=0 file="my font.png"
chars count=90
char id=65   x=2     y=3     width=30    height=40    xoffset=-1    yoffset=5    xadvance=31    page=0  chnl=0 letter="A"
char id=34 x=40 y=3 width=10 height=12 xoffset=0 yoffset=0 xadvance=11 page=0 chnl=0 letter="""
char id=61 x=60 y=3 width=10 height=12 xoffset=0 yoffset=0 xadvance=12 page=0 chnl=0 letter="="
char id=10 x=0 y=0 width=0 height=0 xoffset=0 yoffset=0 xadvance=0 page=0 chnl=0 letter="
"
char id=32 x=0 y=0 width=0 height=0 xoffset=0 yoffset=0 xadvance=14 page=0 chnl=0 letter=" "
kernings count=0
)";

TEST(FontDescription, readsWhatFontToolsWrite)
{
    FontDescription read = FontDescription::parse(font);
    EXPECT_EQ(read.face, "My \"own\"-Font");
    EXPECT_EQ(read.size, -48);
    EXPECT_EQ(read.spacingX, 2);
    EXPECT_EQ(read.spacingY, 3);
    EXPECT_EQ(read.lineHeight, 60);
    EXPECT_EQ(read.base, 45);
    EXPECT_EQ(read.pages, (std::map<int, std::string> { { 0, "my font.png" } }));
    ASSERT_EQ(read.glyphs.size(), 5u);
    EXPECT_EQ(read.glyphs['='].xAdvance, 12);
    EXPECT_EQ(read.glyphs[' '].xAdvance, 14);
    EXPECT_EQ(read.glyphs['"'].U, 40);

    const Glyph& letter = read.glyphs['A'];
    EXPECT_EQ(letter.width, 30);
    EXPECT_EQ(letter.height, 40);
    EXPECT_EQ(letter.offsetX, -1);
    EXPECT_EQ(letter.offsetY, 5);
}

TEST(FontDescription, otherFilesAreNoFonts)
{
    // A line height of 0 is how a caller recognises that nothing usable was read. Bare keywords
    // and values cut off after the opening quote belong here too.
    for (std::string text : { "", "\n\n", "<?xml version=\"1.0\"?><font/>", "common", "char id=65", "page =\"", "info face=\"" })
        EXPECT_EQ(FontDescription::parse(text).lineHeight, 0) << text;
}

TEST(FontDescription, survivesAnyDamage)
{
    // The fixed seed makes a failure repeatable, as this generator yields the same numbers
    // everywhere.
    std::mt19937 random(7);
    for (int round = 0; round < 3000; round++) {
        // Cuts the sample anywhere from empty to whole, then overwrites up to 11 bytes with
        // characters that matter to the reader: separators, signs, digits and an invalid byte.
        std::string damaged = font.substr(0, random() % (font.size() + 1));
        for (unsigned i = random() % 12; i > 0 && !damaged.empty(); i--)
            damaged[random() % damaged.size()] = static_cast<char>("\"=\n ,-9\xFF"[random() % 8]);
        for (const auto& [code, glyph] : FontDescription::parse(damaged).glyphs) {
            // Nines written into an id can make it huge, and a minus can make a width negative.
            // The reader must keep codes within Unicode, whose last one is 10FFFF, and sizes at
            // zero or more.
            EXPECT_LE(code, 0x10FFFFu);
            EXPECT_GE(glyph.width, 0);
            EXPECT_LE(std::abs(glyph.U), 100000);
        }
    }
}

}
