/*
 * Checks the JSON library from text to value and back: the form of its output, round trips, reads
 * as another type and refusal of malformed text. Sound texts go through parsed(), which turns a
 * parser error into a test failure that shows the text.
 */
#include "platform/base/json.h"

#include <gtest/gtest.h>

using json11::Json;

namespace {

Json parsed(const std::string& text, json11::JsonParse mode = json11::STANDARD)
{
    std::string error;
    Json json = Json::parse(text, error, mode);
    EXPECT_EQ(error, "") << text;
    return json;
}

TEST(Json, writesMembersInByteOrderInBothForms)
{
    Json json = Json::object { { "b", Json::array { 1, 2.5, "x" } }, { "a", true }, { "c", nullptr } };
    EXPECT_EQ(json.dump(), R"({"a": true, "b": [1, 2.5, "x"], "c": null})");
    EXPECT_EQ(json.dumpCompact(), R"({"a":true,"b":[1,2.5,"x"],"c":null})");
}

TEST(Json, whatItWritesReadsBackAlike)
{
    for (const char* text : { R"("瓶子 \"\\\n\u0001")", "0.1", "-1e-300", "123456789012345680", "[[], {}, [null, false]]" })
        EXPECT_EQ(parsed(parsed(text).dump()), parsed(text)) << text;
    // The two halves join to the single code point U+1F600.
    EXPECT_EQ(parsed(R"("\ud83d\ude00")").string_value(), "😀");
}

TEST(Json, answersEmptyForAnotherType)
{
    Json json = parsed(R"({"list": [1.9, -1.9], "text": "5"})");
    // Fractions are cut towards zero, so -1.9 gives -1 and not -2.
    EXPECT_EQ(json["list"][0].int_value(), 1);
    EXPECT_EQ(json["list"][1].int_value(), -1);
    EXPECT_EQ(json["text"].int_value(), 0);
    // Looking into a text or a missing member gives null again, so lookups can be chained without
    // a check between them.
    EXPECT_TRUE(json["text"]["missing"][3].is_null());
    EXPECT_EQ(json["list"].string_value(), "");
}

TEST(Json, refusesMalformedTexts)
{
    // Nesting this deep has to end in an error, not in an exhausted stack.
    const std::string deep(100'000, '[');
    for (const std::string& text :
        { std::string(), std::string("{"), std::string("[1,]"), std::string("01"), std::string("1 2"), std::string("\"a"),
            std::string("\"\\u12\""), std::string("{\"a\\"), std::string("nul"), std::string("// c\n1"), deep }) {
        std::string error;
        EXPECT_TRUE(Json::parse(text, error).is_null());
        EXPECT_NE(error, "") << text.substr(0, 20);
    }
}

TEST(Json, passesOverCommentsWhenAsked) { EXPECT_EQ(parsed("/* a */ [1, // b\n 2] // end", json11::COMMENTS), parsed("[1, 2]")); }

}
