// Scene files come from elsewhere: their bytes must mean what they always meant.

#include "src/quendo/schema/quendo_info.pb.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

// A failed parse is noted without ending the test, so the message may come back partly filled.
template <typename Message> Message parsed(const std::string& bytes)
{
    Message message;
    EXPECT_TRUE(message.ParseFromString(bytes));
    return message;
}

TEST(SceneFileSchema, readsAFileWrittenByHand)
{
    // Each tag is the member's number times 8 plus its wire type: hex 12 is member 2 with a
    // length, and AA 06 is 810, so member 101. The lengths must add up: the root's 16 (22 bytes)
    // covers a property of 2 + 15 and a child of 5. The final s keeps the zero bytes, which would
    // otherwise end the text.
    const std::string bytes = "\x12\x06QSNode" // the string cache
                              "\x12\x08position"
                              "\x1A\x12" // a timeline
                              "\x0D\x00\x00\x00\x3F" // of half a second
                              "\x10\x01"
                              "\x20\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01" // without successor
                              "\x20\x05" // auto-play 5
                              "\x2A\x16" // the root
                              "\x2A\x0F\x08\x01" // with a property named "position"
                              "\x1A\x0B\x2A\x09\x0D\x00\x00\x80\x3F\x18\x02\x20\x03"
                              "\xAA\x06\x02\x08\x01"s; // and a child
    auto file = parsed<QuendoInfo::KivFile>(bytes);
    ASSERT_EQ(file.stringcache_size(), 2);
    EXPECT_EQ(file.sequences(0).duration(), 0.5f);
    // A negative number is stored as a 64-bit varint, hence the ten bytes above.
    EXPECT_EQ(file.sequences(0).chainedsequenceid(), -1);
    EXPECT_EQ(file.autoplaysequenceid(), 5);
    const QuendoInfo::Position& position = file.root().properties(0).value().position();
    EXPECT_EQ(file.stringcache(file.root().properties(0).name()), "position");
    EXPECT_EQ(position.x(), 1);
    EXPECT_EQ(position.referencecorner(), 2);
    EXPECT_EQ(position.xunit(), 3);
    EXPECT_EQ(file.root().children(0).classname(), 1);
}

// The member, its number and its wire type, each as one byte string.
TEST(SceneFileSchema, valueMembersKeepTheirNumbers)
{
    struct Case {
        std::string bytes;
        QuendoInfo::Value::AttriCase member;
    };
    // From member 16 on the tag needs two bytes: 82 01 is 130, that is 16 * 8 + 2.
    for (const auto& [bytes, member] : {
             Case { "\x08\x00"s, QuendoInfo::Value::kIntValue },
             Case { "\x15\x00\x00\x00\x00"s, QuendoInfo::Value::kFloatValue },
             Case { "\x18\x01"s, QuendoInfo::Value::kBoolValue },
             Case { "\x6A\x00"s, QuendoInfo::Value::kBlockControl },
             Case { "\x82\x01\x00"s, QuendoInfo::Value::kVec3 },
             Case { "\xE2\x01\x00"s, QuendoInfo::Value::kStringValue },
             Case { "\xA0\x02\x07"s, QuendoInfo::Value::kToggleGroup },
             Case { "\xB2\x02\x00"s, QuendoInfo::Value::kVideoconfig },
         }) {
        auto value = parsed<QuendoInfo::Value>(bytes);
        EXPECT_EQ(value.attri_case(), member);
        // A oneof member is written even when it is zero, so 08 00 comes back whole.
        EXPECT_EQ(value.SerializeAsString(), bytes);
    }
}

TEST(SceneFileSchema, refusesTextsThatAreNotUtf8)
{
    QuendoInfo::KivFile file;
    // Tag and length are right; only FF, a byte no UTF-8 text contains, can make this fail.
    EXPECT_FALSE(file.ParseFromString("\x12\x01\xFF"s));
}

}
