/*
 * Exercises a JSON record that is filled by typed setters, read back by typed getters and dumped
 * as text. Getters given a container fill the caller's own one, so the tests start with values in
 * it to show what is kept, replaced or added. The last part covers 64-bit numbers, which are
 * packed into texts of base-64 digits.
 */
#include "src/kiv_core/json/json11_utils.h"

#include <gmock/gmock.h>
#include <limits>

using testing::ElementsAre;
using testing::Pair;

namespace {

struct Record : kivcore::Json11Utils {
    using Json11Utils::changed;
};

TEST(JsonRecord, readsDefaultsWithoutMarkingAChange)
{
    Record record;
    EXPECT_EQ(record.getIntegerForKey("coin", 5), 5);
    EXPECT_EQ(record.dumpString(), R"({"coin": null})");
    EXPECT_FALSE(record.changed);

    record.setIntegerForKey("coin", 7);
    EXPECT_TRUE(record.changed);
    EXPECT_EQ(record.getIntegerForKey("coin", 5), 7);
    // The entry exists but is a number, so the text getter answers its default.
    EXPECT_EQ(record.getStringForKey("coin", "none"), "none");

    // A text that does not parse leaves the record as it was, whereas a valid text that is no
    // object succeeds and empties it.
    EXPECT_FALSE(record.initWithString("{"));
    EXPECT_EQ(record.getIntegerForKey("coin", 5), 7);
    EXPECT_TRUE(record.initWithString("[1, 2]"));
    EXPECT_EQ(record.dumpString(), "{}");
}

TEST(JsonRecord, keepsContainers)
{
    Record record;
    std::map<int, std::vector<int>> rows { { 10, { 1, 2 } }, { 2, {} } };
    record.setMap_IntArrForKey("rows", rows);
    // The last argument stores whole numbers, cut towards zero: 1.9 becomes 1 and -1.9 becomes -1.
    record.setVec2ListForKey("way", { { 1.9f, -1.9f } }, true);
    // The length is given because the bytes contain a zero, at which a plain C string would end.
    record.setDataForKey("bytes", vestra::Data("a\0b", 3));
    EXPECT_EQ(record.dumpString(), R"({"bytes": "YQBi", "rows": {"10": [1, 2], "2": []}, "way": [1, -1]})");

    std::map<int, std::vector<int>> readRows { { 5, { 5 } }, { 10, { 0 } } };
    record.getMap_IntArrForKey("rows", readRows);
    // Reading merges into the map: 2 is added, 5 stays, and the list of 10 is replaced, not
    // extended.
    EXPECT_THAT(readRows, ElementsAre(Pair(2, ElementsAre()), Pair(5, ElementsAre(5)), Pair(10, ElementsAre(1, 2))));
    EXPECT_EQ(record.getDataForKey("bytes", {}), vestra::Data("a\0b", 3));

    record.initWithString(R"({"mixed": [1, "x", true, [2]], "odd": [1, 2, 3], "text": "x"})");
    EXPECT_THAT(record.getIntArrayForKey("mixed"), ElementsAre(1, 0, 0, 0));
    std::vector<std::vector<int>> lists { { 9 } };
    record.getMultIntArrayForKey("mixed", lists);
    // Lists are appended behind the 9, one for each item, and an item that is no array gives an
    // empty list. Positions therefore still match those in the JSON.
    EXPECT_THAT(lists, ElementsAre(ElementsAre(9), ElementsAre(), ElementsAre(), ElementsAre(), ElementsAre(2)));
    std::vector<vestra::Vec2> points;
    record.getVec2ListForKey("odd", points);
    // Three numbers do not make pairs, so no point is read.
    EXPECT_TRUE(points.empty());
    std::vector<int> untouched { 1, 2 };
    record.getIntArrayForKey("text", untouched);
    EXPECT_EQ(untouched.size(), 2);
}

TEST(JsonRecord, keepsLargeNumbersInTexts)
{
    constexpr uint64_t largest = std::numeric_limits<uint64_t>::max();
    const std::vector<uint64_t> numbers { 0, 1, 64, 4095, largest, (uint64_t { 1 } << 60) + 1 };
    Record record;
    record.setHeaderLengthUInt64ListForKey("long", numbers);
    // Two base-64 digits give the length and the number follows: 0 is "00", 1 is "01" and "1", 64
    // is "02" and "10", 4095 is "02" and "__". The largest value needs 11 digits, written as "0B".
    EXPECT_EQ(record.getStringForKey("long", ""), "00011021002__0BF__________0B10000000001");
    std::vector<uint64_t> read;
    record.getHeaderLengthUInt64ListForKey("long", read);
    EXPECT_EQ(read, numbers);

    // Eleven digits of six bits hold 66 bits, enough for 64.
    record.setUInt64ListForKey("wide", numbers, 11);
    read.clear();
    record.getUInt64ListForKey("wide", read, 11);
    EXPECT_EQ(read, numbers);
    record.setUInt64ListForKey("wide", { 1, 64, 4095 }, 2);
    EXPECT_EQ(record.getStringForKey("wide", ""), "0110__");
    read.clear();
    // Six characters cannot be split into fours, and a width of 0 splits nothing, so both calls
    // add no number.
    record.getUInt64ListForKey("wide", read, 4);
    record.getUInt64ListForKey("wide", read, 0);
    EXPECT_TRUE(read.empty());

    // "02" promises two digits that do not follow, so it gives nothing, while "00" is a complete
    // zero.
    for (auto [text, count] :
        { std::pair("0", 1), std::pair("5", 0), std::pair("02", 0), std::pair("00", 1), std::pair("", 0) }) {
        read.clear();
        Record::stringToVectorUint64(text, read);
        EXPECT_EQ(read.size(), count) << text;
    }
}

}
