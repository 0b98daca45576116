/*
 * Checks how text is broken into lines, where the lines are placed and how much work that takes.
 * The metrics are made up, so widths and heights can be worked out by hand and no font is needed.
 */
#include "platform/engine/text/text_layout.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace vestra;

namespace {

// Every character is 10 wide, lines are 20 high.
const TextMetrics metrics { 20, [](char32_t) { return 10.f; }, {} };

std::vector<std::u32string> linesOf(const std::u32string& text, float width, const TextMetrics& with = metrics)
{
    std::vector<std::u32string> lines;
    for (const TextLine& line : layOutText(text, { .width = width }, with).lines)
        lines.push_back(line.text);
    return lines;
}

TEST(TextLayout, breaksWhereReadersExpectIt)
{
    // A width of 0 sets no limit. "one two" has 7 characters and takes 70, so it fits at 70 and
    // breaks at 69. "Go! Tap" would fit too, but the break after the clause costs no extra line.
    // "a. b c. d" would need three lines if its clauses stayed whole, so there the lines are
    // filled instead.
    struct {
        std::u32string text;
        float width;
        std::vector<std::u32string> lines;
    } cases[] = {
        { U"one two three", 0, { U"one two three" } }, { U"one two three", 70, { U"one two", U"three" } },
        { U"one two   three", 70, { U"one two", U"three" } }, // spaces at the break belong to no line
        { U"one two", 69, { U"one", U"two" } },
        { U"abcdefgh ij", 30, { U"abc", U"def", U"gh", U"ij" } }, // a word that is too wide alone
        { U"中文可以断开", 40, { U"中文可以", U"断开" } },
        { U"中文断开。好", 40, { U"中文断", U"开。好" } }, // no line begins with a full stop
        { U"得分ab分", 30, { U"得分", U"ab分" } }, { U"a\n\nb", 50, { U"a", U"", U"b" } },
        { U"对了，换个顺序", 50, { U"对了，", U"换个顺序" } }, // clauses stay whole
        { U"Go! Tap it", 70, { U"Go!", U"Tap it" } },
        { U"a. b c. d", 40, { U"a. b", U"c. d" } }, // unless that takes another line
        { U"ab", 5, { U"a", U"b" } }, // narrower than any character
    };
    for (const auto& [text, width, lines] : cases)
        EXPECT_EQ(linesOf(text, width), lines);
}

TEST(TextLayout, measuresFreeSidesAndPlacesLinesInFixedOnes)
{
    TextLayout free = layOutText(U"abc\nd", { .lineSpacing = 5 }, metrics);
    // The longest line has 3 characters, hence 30, and two lines with the spacing between them
    // make 20 + 5 + 20 = 45. Tops are measured upwards from the bottom edge, so the lower line has
    // its top at 20.
    EXPECT_EQ(free.size, (Size { 30, 45 }));
    EXPECT_EQ(free.lines[1].top, 20);

    TextLayout centred = layOutText(U"abc\nd", { .width = 100, .height = 100, .horizontal = 1, .vertical = 1 }, metrics);
    // The lines are centred one by one: (100 - 30) / 2 = 35 and (100 - 10) / 2 = 45. Together they
    // are 40 high, which leaves 30 above them and puts the first top at 70.
    EXPECT_EQ(centred.size, (Size { 100, 100 }));
    EXPECT_EQ(centred.lines[0].x, 35);
    EXPECT_EQ(centred.lines[1].x, 45);
    EXPECT_EQ(centred.lines[0].top, 70);

    TextLayout corner = layOutText(U"abc", { .width = 100, .height = 100, .horizontal = 2, .vertical = 2 }, metrics);
    EXPECT_EQ(corner.lines[0].x, 70);
    EXPECT_EQ(corner.lines[0].top, 20);

    EXPECT_EQ(layOutText(U"", {}, metrics).size, Size());
}

TEST(TextLayout, wrapsBeforeTheLineIsPutInDrawingOrder)
{
    TextMetrics backwards = metrics;
    backwards.display = [](std::u32string_view line) { return std::u32string(line.rbegin(), line.rend()); };
    // Were the text reversed before wrapping, "ihg" would land on the first line instead of the
    // last.
    EXPECT_EQ(linesOf(U"abc def ghi", 70, backwards), (std::vector<std::u32string> { U"fed cba", U"ihg" }));
}

TEST(TextLayout, longTextsAreLaidOutQuickly)
{
    // The second length puts no space into the text at all, so it is one word of 100000 characters
    // that has to be cut every 30.
    for (const size_t wordLength : { 7, 100000 }) {
        std::u32string text(100000, U'x');
        for (size_t i = wordLength; i < text.size(); i += wordLength)
            text[i] = U' ';
        TextMetrics slow = metrics;
        size_t shown = 0;
        slow.display = [&](std::u32string_view line) {
            shown += line.size();
            return std::u32string(line);
        };
        TextLayout layout = layOutText(text, { .width = 300 }, slow);
        EXPECT_GT(layout.lines.size(), 3000u);
        // Counts the characters handed to display instead of the time, so the result does not
        // depend on the machine. Handing over the whole rest of the text for each line would come
        // to more than a thousand times its size.
        EXPECT_LT(shown, 20 * text.size());
    }
}

}
