/*
 * Holds the functions that cut up texts, read numbers and lists, and convert durations to fixed
 * results. The tests call them directly and share no state, so they can run in any order. Many of
 * the cases are edges: empty text, empty pieces, separators at the end, signs and numbers too
 * large for an int.
 */
#include "src/kiv_core/text.h"
#include "src/kiv_core/value_lists.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Pair;

namespace {

TEST(Text, splitKeepsEveryPiece)
{
    EXPECT_THAT(kivcore::split(",a,,b,", ","), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(kivcore::split("", ","), ElementsAre(""));
    EXPECT_THAT(kivcore::split("a--b-c", "--"), ElementsAre("a", "b-c"));
}

TEST(Text, splitStringAppendsAndDropsAnEmptyTail)
{
    // "x" shows that earlier content is kept. Unlike split, an empty piece after the last
    // separator is dropped, so "" adds nothing and "," adds one empty piece.
    std::vector<std::string> pieces { "x" };
    kivutils::splitString("a,b,,c,", pieces, ",");
    kivutils::splitString("", pieces, ",");
    kivutils::splitString(",", pieces, ",");
    EXPECT_THAT(pieces, ElementsAre("x", "a", "b", "", "c", ""));
}

TEST(Text, readsTheNumberATextBeginsWith)
{
    // Numbers out of range stop at the limits of int, and a second sign makes the text unreadable,
    // which gives 0.
    const std::pair<const char*, double> cases[] = { { "12ab", 12 }, { "  -7", -7 }, { "+3", 3 }, { "", 0 }, { "x1", 0 },
        { "+-3", 0 }, { "99999999999", 2147483647 }, { "-99999999999", -2147483648.0 } };
    for (auto [text, expected] : cases)
        EXPECT_EQ(kivcore::leadingInt(text), expected) << text;
    // 2.5e1 is 25, and the x ends the number.
    EXPECT_EQ(kivcore::leadingDouble(" +2.5e1x"), 25);
    EXPECT_EQ(kivcore::leadingDouble("nan"), 0);
}

TEST(ValueLists, keepEmptyPieces)
{
    // Empty or unreadable pieces turn into 0 rather than vanish, so the others keep their
    // positions.
    EXPECT_THAT(kivutils::parseAsIntList("3, 5,,x,"), ElementsAre(3, 5, 0, 0, 0));
    EXPECT_THAT(kivutils::parseAsIntList(""), ElementsAre(0));
    EXPECT_THAT(kivutils::parseAsFloatList("1,,2.5"), ElementsAre(1, 0, 2.5f));
    // The first colon divides, later ones belong to the value; without a colon the piece is both
    // key and value.
    EXPECT_THAT(kivutils::parseAsPairStringList("1:10,a:b:c,k:,v"),
        ElementsAre(Pair("1", "10"), Pair("a", "b:c"), Pair("k", ""), Pair("v", "v")));
    auto pairs = kivutils::parseAsPairList("gold:20;hammer:1", ";");
    ASSERT_EQ(pairs.size(), 2);
    EXPECT_EQ(pairs[1].first.asString(), "hammer");
    EXPECT_EQ(pairs[0].second.asInt(), 20);
}

TEST(Durations, readAndWritten)
{
    // 1d2h30m15 is 86400 + 7200 + 1800 + 15 = 95415; a number without a unit counts as seconds.
    const std::pair<const char*, int> read[] = { { "1d2h30m15", 95415 }, { "2h", 7200 }, { "90m", 5400 }, { "45", 45 },
        { "1h30s", 3630 }, { "", 0 }, { "2d", 172800 } };
    for (auto [text, seconds] : read)
        EXPECT_EQ(kivutils::parseStringAsTime(text), seconds) << text;
    const std::pair<int, const char*> written[] = { { 0, "0s" }, { 60, "1m" }, { 61, "1m1s" }, { 3605, "1h5s" }, { 86400, "1d" },
        { 86401, "1d1s" }, { 90061, "1d1h1m1s" } };
    for (auto [seconds, text] : written)
        EXPECT_EQ(kivutils::formatTimeAsString(seconds), text);
}

TEST(Durations, countdown)
{
    // Without hours the minutes run past 59: 3725 = 62 * 60 + 5. Hours of zero appear only when
    // padded, and from one day on the text is days and hours whatever the flags: 90000 = 86400 +
    // 3600.
    struct {
        int seconds;
        bool showHours, padHours;
        const char* text;
    } cases[] = { { 125, false, false, "02:05" }, { 3725, false, false, "62:05" }, { 3725, true, false, "1:02:05" },
        { 125, true, false, "02:05" }, { 3725, true, true, "01:02:05" }, { 125, true, true, "00:02:05" },
        { 36000, true, true, "10:00:00" }, { 90000, true, true, "1d 1h" }, { 172800, false, false, "2d 0h" } };
    for (const auto& c : cases)
        EXPECT_EQ(kivutils::countdownText(c.seconds, c.showHours, c.padHours), c.text);
}

}
