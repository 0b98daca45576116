/*
 * Checks that URL encoding turns spaces into plus signs, escapes reserved and non-ASCII bytes, and
 * can be undone for each byte value, zero included.
 */
#include "src/engine_ext/text/url_encode_helper.h"

#include <gtest/gtest.h>

TEST(UrlEncode, keepsEveryByteThroughBothWays)
{
    EXPECT_EQ(UrlEncodeHelper::url_encode("a b+c&\xE4"), "a+b%2Bc%26%E4");
    EXPECT_EQ(UrlEncodeHelper::url_decode("%e4%E4+%2B"), "\xE4\xE4 +");

    std::string all;
    for (int byte = 0; byte < 256; byte++)
        all += static_cast<char>(byte);
    EXPECT_EQ(UrlEncodeHelper::url_decode(UrlEncodeHelper::url_encode(all)), all);

    // Incomplete escapes pass through unchanged.
    for (std::string cut : { "%", "a%4", "%%" })
        EXPECT_EQ(UrlEncodeHelper::url_decode(cut), cut);
}
