/*
 * Checks that stored values come back unchanged, both from the defaults' own store and from a
 * key-value space supplied through a hook. The second test puts a space that keeps its texts in a
 * map behind the hook, so it can look at what was written and plant a damaged value. UserDefaults
 * is one shared instance, so values set in one test are still there in the next.
 */
#include "platform/engine/file/user_defaults.h"

#include <gtest/gtest.h>
#include <map>

using namespace vestra;

namespace {

// Keeps texts only, which is what bytes need.
class TextSpace : public KeyValueSpace {
public:
    // The getters for numbers leave the found flag untouched and hand back the fallback.
    bool getBoolForKey(const std::string&, bool fallback, bool*) override { return fallback; }
    int32_t getIntegerForKey(const std::string&, int32_t fallback, bool*) override { return fallback; }
    int64_t getInt64ForKey(const std::string&, int64_t fallback, bool*) override { return fallback; }
    float getFloatForKey(const std::string&, float fallback, bool*) override { return fallback; }
    double getDoubleForKey(const std::string&, double fallback, bool*) override { return fallback; }
    std::string getStringForKey(const std::string& key, const std::string& fallback, bool* found) override
    {
        // Callers may pass null when they do not need to know.
        if (found)
            *found = texts.contains(key);
        // Looks before it reads, since operator[] would add an empty entry for a missing key.
        return texts.contains(key) ? texts[key] : fallback;
    }
    // False tells the caller that nothing was stored, and setStringForKey is the one setter here
    // that returns true.
    bool setBoolForKey(const std::string&, bool) override { return false; }
    bool setIntegerForKey(const std::string&, int32_t) override { return false; }
    bool setInt64ForKey(const std::string&, int64_t) override { return false; }
    bool setFloatForKey(const std::string&, float) override { return false; }
    bool setDoubleForKey(const std::string&, double) override { return false; }
    bool setStringForKey(const std::string& key, const std::string& value) override
    {
        texts[key] = value;
        return true;
    }
    void removeKey(const std::string& key) override { texts.erase(key); }

    std::map<std::string, std::string> texts;
};

TEST(UserDefaults, keepsEveryKindWithoutASpace)
{
    auto& defaults = *UserDefaults::getInstance();
    // Relies on "on" and "text" not having been set earlier in the process.
    EXPECT_TRUE(defaults.getBoolForKey("on", true));
    EXPECT_EQ(defaults.getStringForKey("text", "none"), "none");
    defaults.setBoolForKey("on", true);
    defaults.setIntegerForKey("int", -5);
    // Too large for 32 bits, so a detour through an int would show. Likewise 0.1 has no exact
    // binary form, so the comparisons below fail if digits are lost.
    defaults.setInt64ForKey("long", 1LL << 60);
    defaults.setFloatForKey("float", 0.1f);
    defaults.setDoubleForKey("double", 0.1);
    defaults.setStringForKey("text", "瓶子");
    EXPECT_TRUE(defaults.getBoolForKey("on"));
    EXPECT_EQ(defaults.getIntegerForKey("int"), -5);
    EXPECT_EQ(defaults.getInt64ForKey("long"), 1LL << 60);
    EXPECT_EQ(defaults.getFloatForKey("float"), 0.1f);
    EXPECT_EQ(defaults.getDoubleForKey("double"), 0.1);
    EXPECT_EQ(defaults.getStringForKey("text"), "瓶子");
    EXPECT_EQ(defaults.getIntegerForKey("text", 7), 7) << "a text is no number";
    defaults.deleteValueForKey("text");
    EXPECT_EQ(defaults.getStringForKey("text"), "");
}

TEST(UserDefaults, usesTheSpaceThatIsThereNow)
{
    auto& defaults = *UserDefaults::getInstance();
    TextSpace first, second;
    TextSpace* current = &first;
    // The hook captures the pointer variable by reference, so assigning to current switches the
    // space without a new hook.
    UserDefaults::setSpaceHook([&] { return current; });

    // The length is given because the bytes begin and end with zero. In Base64, 00 ff 00 splits
    // into the six-bit values 0, 15, 60 and 0, which are written A, P, 8 and A.
    const Data bytes("\0\xff\0", 3);
    defaults.setDataForKey("board", bytes);
    EXPECT_EQ(first.texts["board"], "AP8A");
    EXPECT_EQ(defaults.getDataForKey("board"), bytes);
    current = &second;
    // The second space has no such key, so the fallback shows that nothing is carried over from
    // the first.
    EXPECT_EQ(defaults.getDataForKey("board", Data("x", 1)), Data("x", 1));
    // Seven characters do not make whole Base64 groups of four, and the result is empty data
    // instead of a partly decoded value.
    second.texts["board"] = "damaged";
    EXPECT_EQ(defaults.getDataForKey("board"), Data());

    // The hook refers to locals of this test and has to go before they do.
    UserDefaults::setSpaceHook({});
}

}
