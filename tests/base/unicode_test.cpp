#include "platform/base/unicode.h"

#include <gtest/gtest.h>

namespace {

TEST(Unicode, turnsTextsIntoCodePointsAndBack)
{
    std::string text = "a é € 中 \xF0\x9F\x8D\x80";
    EXPECT_EQ(os::toCodePoints(text), U"a é € 中 \U0001F340");
    EXPECT_EQ(os::toUtf8(os::toCodePoints(text)), text);
    EXPECT_EQ(os::toUtf8(U"a\xD800z\x110000"), "az");
}

TEST(Unicode, skipsMalformedBytesOnly)
{
    struct {
        std::string bytes;
        std::u32string text;
    } cases[] = {
        { "a\x80z", U"az" }, // a continuation alone
        { "a\xC3", U"a" }, // cut short at the end
        { "a\xE4\xB8z", U"az" }, // cut short before a character
        { "a\xC0\xAFz", U"az" }, // longer than it need be
        { "a\xED\xA0\x80z", U"az" }, // half a surrogate pair
        { "a\xF5\x80\x80\x80z", U"az" }, // beyond the last character
        { "a\xFF\xFEz", U"az" },
    };
    for (const auto& [bytes, text] : cases)
        EXPECT_EQ(os::toCodePoints(bytes), text);
}

}
