/*
 * Checks the steps from source pictures to finished sheets, without a stage or files. Rectangles
 * are placed into a bin by one of several methods, and the packer builds on this to choose sheet
 * sizes, keep distances and open further sheets. Around it stand the trimming and the colour
 * conversion of single pictures, and the layout and description of a font page with its character
 * sets. Expected values are small enough to be worked out by hand, apart from one test that checks
 * rules over many random sizes.
 */
#include "src/engine_ext/atlas/packer/packer.h"

#include "src/engine_ext/atlas/merge/font_page.h"
#include "src/engine_ext/atlas/merge/merge_utils.h"
#include "src/engine_ext/atlas/packer/source_images.h"

#include <gmock/gmock.h>
#include <random>

namespace pkr {
namespace {

using rbp::Method;
using rbp::Rect;
using rbp::RectSize;
using testing::ElementsAre;

// Worked by hand for a bin of 10 x 8 and the rectangles 6 x 4, 4 x 8 and 3 x 3.
TEST(MaxRects, eachMethodPlacesInItsOwnOrderAndBreaksTiesAlike)
{
    using Places = std::vector<std::pair<size_t, Rect>>;
    // Each step takes the best of all rectangles left, in either direction. For longSide, 6 x 4
    // leaves 4 and 4, while 4 x 8 turned to 8 x 4 leaves 2 and 4. The longer rests tie at 4, so
    // the shorter rest of 2 decides for the turned one. For bottomLeft the 3 x 3 goes first, as
    // its far edge at 3 is the lowest.
    const std::pair<Method, Places> cases[] = {
        { Method::shortSide, { { 1, { 0, 0, 4, 8 } }, { 0, { 4, 0, 6, 4 } }, { 2, { 4, 4, 3, 3 } } } },
        { Method::longSide, { { 1, { 0, 0, 8, 4 } }, { 0, { 0, 4, 6, 4 } }, { 2, { 6, 4, 3, 3 } } } },
        { Method::bestArea, { { 1, { 0, 0, 4, 8 } }, { 0, { 4, 0, 6, 4 } }, { 2, { 4, 4, 3, 3 } } } },
        { Method::bottomLeft, { { 2, { 0, 0, 3, 3 } }, { 0, { 3, 0, 6, 4 } }, { 1, { 0, 4, 8, 4 } } } },
        { Method::contactPoint, { { 1, { 0, 0, 4, 8 } }, { 0, { 4, 0, 6, 4 } }, { 2, { 4, 4, 3, 3 } } } },
        { Method::none, {} },
    };
    for (const auto& [method, expected] : cases) {
        std::vector<size_t> indices { 0, 1, 2 };
        Places places;
        for (const auto& [index, rect] : rbp::MaxRects(10, 8, true).insert(method, { { 6, 4 }, { 4, 8 }, { 3, 3 } }, indices))
            places.emplace_back(index, rect);
        EXPECT_EQ(places, expected) << static_cast<int>(method);
        // Placed rectangles are taken out of the indices, so what remains is what found no place.
        // Method::none leaves all three.
        EXPECT_EQ(indices.size(), 3 - expected.size());
    }
}

TEST(Packer, aSheetGrowsUntilAllFitAndIsCroppedUnlessItsSizeIsGiven)
{
    struct Case {
        PackCfg config;
        int width, height;
    };
    // The border is 4 on each side, so a picture of 10 needs 4 + 10 + 4 = 18, and the next power
    // of two is 32. Sizes that are given stay as they are: 20 x 24 is not rounded up even with
    // power_of_two.
    for (const auto& [config, width, height] :
        { Case { {}, 18, 18 }, Case { { .power_of_two = true }, 32, 32 }, Case { { .width = 40, .height = 20 }, 40, 20 },
            Case { { .power_of_two = true, .width = 20, .height = 24, .max_size = true }, 20, 24 } }) {
        const std::vector<Result> sheets = Packer(config, { { 10, 10 } }).compute_results();
        ASSERT_EQ(sheets.size(), 1u);
        EXPECT_EQ(std::pair(sheets[0].width, sheets[0].height), std::pair(width, height));
        EXPECT_THAT(sheets[0].places, ElementsAre(Result::Place { 0, 4, 4, false }));
    }
    // Mode names are matched with their case, and an unknown one gives no sheets at all.
    EXPECT_TRUE(Packer({ .pack_mode = "Auto" }, { { 10, 10 } }).compute_results().empty());
}

TEST(Packer, picturesKeepTheirDistanceOverSeveralSheetsAndOnlyTheOversizedAreLeftOut)
{
    // The standard fixes the numbers of this generator, so the seed gives the same sizes
    // everywhere.
    std::mt19937 random(3);
    // A sheet of 128 has 128 - 8 = 120 pixels inside its border. The first picture is one too long
    // in either direction, the second just fits.
    std::vector<RectSize> sizes { { 121, 5 }, { 5, 120 } };
    for (int i = 0; i < 60; ++i)
        sizes.push_back({ static_cast<int>(1 + random() % 40), static_cast<int>(1 + random() % 40) });
    for (const char* mode : { "auto", "short-side", "long-side", "best-area", "contact-point" }) {
        const std::vector<Result> sheets
            = Packer({ .pack_mode = mode, .width = 128, .height = 128, .max_size = true }, sizes).compute_results();
        EXPECT_GT(sheets.size(), 1u);
        // A multiset, so that a picture placed twice also counts twice in the total below.
        std::multiset<size_t> placed;
        for (const Result& sheet : sheets) {
            std::set<std::pair<int, int>> taken;
            for (const Result::Place& place : sheet.places) {
                placed.insert(place.index);
                // A place holds no size, so it comes from the input, with the sides swapped for a
                // turned picture.
                auto [width, height] = sizes[place.index];
                if (place.rotated)
                    std::swap(width, height);
                ASSERT_TRUE(Rect({ 4, 4, sheet.width - 8, sheet.height - 8 }).contains({ place.x, place.y, width, height }));
                // Each picture claims 2 pixels more on all sides. No pixel may be claimed twice,
                // so two pictures are at least 4 apart.
                for (int y = -2; y < height + 2; ++y) {
                    for (int x = -2; x < width + 2; ++x)
                        ASSERT_TRUE(taken.emplace(place.x + x, place.y + y).second) << mode;
                }
            }
        }
        EXPECT_EQ(placed.size(), sizes.size() - 1);
        EXPECT_EQ(placed.count(0), 0u);
    }
}

TEST(Trimming, keepsAMarginAndTheParityOfTheSize)
{
    Pixels picture(10, 10);
    Image_st image;
    deal_trim_metrics(picture, image);
    // Without a visible pixel there is still a rectangle of 1 x 1, so the size never becomes zero
    // here.
    EXPECT_EQ(image.rect, (Rect { 0, 0, 1, 1 }));
    picture.at(3, 4) = picture.at(5, 6) = { 0, 0, 0, 1 };
    deal_trim_metrics(picture, image);
    // An alpha of 1 counts as visible. The pixels span x 3 to 5 and y 4 to 6, and a margin of 1
    // makes that 5 x 5 from (2, 3). The picture's sides are even, so one more column and row are
    // added in front, which gives 6 x 6 from (1, 2).
    EXPECT_EQ(image.rect, (Rect { 1, 2, 6, 6 }));
    // The rectangle's centre is (4, 5) and the picture's is (5, 5). Sides of equal parity keep
    // this difference whole.
    EXPECT_EQ(image.offset, vestra::Vec2(-1, 0));
}

TEST(Pixels, areUnpremultipliedWithoutOverflow)
{
    Pixels pixels(3, 1);
    pixels.data = { { 100, 50, 25, 200 }, { 10, 20, 30, 0 }, { 128, 64, 0, 128 } };
    pixels.unpremultiplyAlpha();
    // Fractions are cut off: 100 * 255 / 200 is 127.5 and becomes 127. The product is too large
    // for a byte on the way. With an alpha of 0 there is nothing to divide by, so the colour
    // stays. A colour equal to its alpha is expected at 254, not 255.
    EXPECT_THAT(pixels.data, ElementsAre(Pixel { 127, 63, 31, 200 }, Pixel { 10, 20, 30, 0 }, Pixel { 254, 127, 0, 128 }));
}

TEST(FontPage, glyphsGoToTheShortestRowAndAreDescribed)
{
    const mtp::GlyphTable glyphs { { '"', { .width = 10, .height = 7.2f, .offsetY = -3 } }, { 'a', { .width = 20 } },
        { 'b', { .width = 5 } } };
    const vestra::FontDescription font { .size = 12, .spacingX = 1, .spacingY = 2, .lineHeight = 14, .base = 11 };
    const mtp::CharMapResult page = mtp::generateCharacterMapMinimum(font, glyphs);
    // The quote takes 10 + 1 of the first row and a takes 20 + 1 of the empty second one. At 11
    // against 21 the first is shorter, so b goes there. The longer row gives the page its width of
    // 21.
    EXPECT_THAT(page.rows, ElementsAre(U"\"b", U"a"));
    EXPECT_EQ(std::pair(page.width, page.height), std::pair(21, 22));
    EXPECT_THAT(mtp::generateCharacterMap(font, glyphs).rows, ElementsAre(U"\"a", U"b"));
    // The count is printed as it is passed, 3 here for a single glyph. The height 7.2 is written
    // as 7, the quote is not escaped, and the page name loses just the last ending of "a.b.fnt".
    EXPECT_EQ(mtp::generateFNTContent(mtp::pageNameOfFont("a.b.fnt"), font, 3, { *glyphs.begin() }, 21, 22),
        R"(info face="Generated" size=12 bold=1 italic=0 charset="" unicode=0 stretchH=100 smooth=1 aa=1 padding=0,0,0,0 spacing=1,2
common lineHeight=14 base=11 scaleW=21 scaleH=22 pages=1 packed=0
page id=0 file="a.b.png"
chars count=3
char id=34 x=0 y=0 width=10 height=7 xoffset=0 yoffset=-3 xadvance=0 page=0 chnl=0 letter="""
kernings count=0
)");
}

TEST(CharacterSets, ofAMalformedTextHoldOnlyItsAsciiBytes)
{
    mtp::CodePoints set;
    mtp::stringInsertToUtf32CodePoint("aé\xFF", set);
    // The é is well formed by itself, but one bad byte spoils the whole text, and then just the
    // ASCII bytes are kept.
    EXPECT_THAT(set, ElementsAre('a'));
    // 0xD800 is half of a surrogate pair and has no UTF-8 form, so it is left out.
    EXPECT_EQ(mtp::codePointSetToUtf8String({ 'A', 0xD800 }), "A");
}

}
}
