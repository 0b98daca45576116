/*
 * Checks how Arabic text is prepared for fonts that draw one glyph per code point. CArabicReshaper
 * picks the joined shape of each letter but keeps the reading order; CArabicTransformer goes
 * further and puts the line in drawing order, left to right. The helpers convert between UTF-8 and
 * code points, so that the expectations can name single shapes. The last test guards the sizes of
 * the letter and ligature tables.
 */
#include "src/engine_ext/text/arabic/arabic_reshaper.h"

#include "platform/base/unicode.h"
#include "src/engine_ext/text/arabic/arabic_letters.h"

#include <gtest/gtest.h>

namespace {

std::u32string reshape(const std::u32string& text) { return os::toCodePoints(CArabicReshaper().reshape(os::toUtf8(text))); }

std::u32string transform(const std::u32string& text)
{
    return os::toCodePoints(CArabicTransformer::TransformToString(os::toUtf8(text)));
}

constexpr char32_t alef = 0x627, beh = 0x628, lam = 0x644, heh = 0x647, dal = 0x62F, fatha = 0x64E, shadda = 0x651,
                   joiner = 0x200D, tatweel = 0x640;

TEST(ArabicReshaper, givesLettersTheShapeTheirNeighboursAskFor)
{
    // In beh, alef the first letter takes its initial shape FE91 and the second its final shape
    // FE8E. Two marks after a letter come out reversed, and a mark with no letter before it is
    // dropped.
    struct {
        std::u32string text, shaped;
    } cases[] = {
        { U"", U"" },
        { U"Level 12!", U"Level 12!" },
        { { beh }, U"\uFE8F" },
        { { beh, alef }, U"\uFE91\uFE8E" },
        { { beh, beh, beh }, U"\uFE91\uFE92\uFE90" },
        { { dal, beh }, U"\uFEA9\uFE8F" }, // dal joins nothing behind it
        { { beh, ' ', beh }, U"\uFE8F \uFE8F" },
        { { beh, tatweel, beh }, U"\uFE91\u0640\uFE90" },
        // Ligatures
        { { lam, alef }, U"\uFEFB" },
        { { beh, lam, alef }, U"\uFE91\uFEFC" },
        { { alef, lam, lam, heh }, U"\uFDF2" },
        { { beh, alef, lam, lam, heh }, U"\uFE91\uFE8E\uFEDF\uFEE0\uFEEA" }, // its final form does not exist
        // Marks stand before the letter that they belong to
        { { beh, fatha, alef }, U"\u064E\uFE91\uFE8E" },
        { { beh, alef, fatha, shadda }, U"\uFE91\u0651\u064E\uFE8E" },
        { { fatha, beh }, U"\uFE8F" },
        // A joiner joins and goes
        { { beh, joiner, beh }, U"\uFE91\uFE90" },
        { { beh, joiner }, U"\uFE91" },
        { { beh, joiner, beh, lam, alef }, U"\uFE91\uFE92\uFEFC" },
        { { beh, joiner, beh, joiner, beh, joiner, lam, alef }, U"\uFE91\uFE92\uFE92\uFEFC" },
    };
    for (const auto& [text, shaped] : cases)
        EXPECT_EQ(reshape(text), shaped) << os::toUtf8(text);
}

TEST(ArabicTransformer, putsALineInTheOrderOfDrawing)
{
    // Arabic runs are reversed while numbers and Latin words keep their inner order. Lam-alef
    // becomes one glyph, and the FEFF after it keeps the count of code points the same as in the
    // input.
    struct {
        const char* meaning;
        std::u32string text, drawn;
    } cases[] = {
        { "a word", U"باب", U"\uFE8F\uFE8E\uFE91" },
        { "numbers and Latin keep their order", U"باب 12 ab", U"ab 12 \uFE8F\uFE8E\uFE91" },
        { "brackets are mirrored", U"(باب)", U"(\uFE8F\uFE8E\uFE91)" },
        { "lam-alef, and the filler that labels skip", U"لا", U"\uFEFB\uFEFF" },
        { "a mark stands before its letter", U"بَا", U"\uFE8E\u064E\uFE91" },
        { "Latin before Arabic goes to the right", U"ab باب", U"\uFE8F\uFE8E\uFE91 ab" },
    };
    for (const auto& [meaning, text, drawn] : cases)
        EXPECT_EQ(transform(text), drawn) << meaning;
}

TEST(ArabicTransformer, takesTextsOfAnyLength)
{
    std::u32string text;
    for (int i = 0; i < 20000; i++)
        text += U"باب ";
    // Each repetition has four code points, so 80000 must come out again.
    EXPECT_EQ(transform(text).size(), text.size());
}

TEST(ArabicTables, holdWhatUnicodeHas)
{
    EXPECT_EQ(LETTERS_ARABIC.size(), 78u);
    EXPECT_EQ(CArabicLigatures::getAll().size(), 286u);
    EXPECT_EQ(CReshaperConfig::autoConfig().size(), 6 + 287u);
    int on = 0;
    // Looking up with at() throws on an unknown name, so this also proves that each ligature has a
    // switch in the configuration.
    for (const Ligature& ligature : CArabicLigatures::getAll())
        on += CReshaperConfig::autoConfig().at(ligature.name);
    EXPECT_EQ(on, 5);
}

}
