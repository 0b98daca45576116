/*
 * Checks how texts are looked up by key and language, in the newer manager and in the older one.
 * SetUp writes small property lists into a temporary folder, one for each table layout, and the
 * tests read them back through the managers. Both managers are shared instances that keep their
 * language between calls, so it is set before each lookup and restored at the end. When nothing
 * fits, the key itself is the answer.
 */
#include "src/engine_ext/text/localization_mgr.h"
#include "src/engine_ext/text/localization_mgr_v2.h"

#include "platform/engine/file/property_list.h"
#include "tests/engine/temporary_folder.h"

#include <gtest/gtest.h>

using vestra::Value;
using vestra::ValueMap;
using vestra::ValueVector;

namespace {

// Makes the innermost table, from language code to text.
Value texts(std::initializer_list<std::pair<const char*, const char*>> all)
{
    ValueMap map;
    for (auto [code, text] : all)
        map[code] = Value(text);
    return Value(map);
}

class LocalizationTest : public testing::Test {
protected:
    void SetUp() override
    {
        write("map.plist",
            { { "localization",
                Value(ValueMap {
                    { "play", texts({ { "en", "Play" }, { "zh-cn", "玩" }, { "zh-tw", "玩玩" }, { "ar", "العب" } }) },
                    { "only", texts({ { "fr", "seul" } }) },
                }) } });
        // In this layout the entries are a list of one-key tables, so a key can occur twice; b
        // does so on purpose.
        write("list.lan",
            { { "lans", Value(ValueVector { Value("en"), Value("fr") }) },
                { "localization",
                    Value(ValueVector {
                        Value(ValueMap { { "b", texts({ { "en", "first" } }) } }),
                        Value(ValueMap { { "a", texts({ { "en", "A" } }) } }),
                        Value(ValueMap { { "b", texts({ { "en", "second" } }) } }),
                    }) } });
        // The older layout has the keys at the top level, with no "localization" table around
        // them.
        write("KivLocalization.plist",
            { { "play", texts({ { "en", "Old" }, { "zh", "旧" } }) }, { "cn", texts({ { "zh-cn", "玩" } }) } });
    }
    void TearDown() override
    {
        // The files vanish with the temporary folder, so tables cached from them must not reach
        // the next test.
        manager.clearAllCache();
        manager.setCurrentLanguageCode("en");
    }
    void write(const std::string& name, const ValueMap& table)
    {
        folder.write(folder.packaged() + name, vestra::writePropertyList(table));
    }

    TemporaryFolder folder;
    LocalizationMgrV2& manager = *LocalizationMgrV2::getInstance();
};

TEST_F(LocalizationTest, findsTheNearestLanguage)
{
    // The search goes from the exact code to another region of the same language, then to English,
    // and ends with the key. "only" has just a French text, so German gets the key back.
    struct {
        const char *code, *key, *text;
    } cases[] = {
        { "zh-tw", "play", "玩玩" },
        { "zh-Hans", "play", "玩" }, // any region of the language
        { "zh", "play", "玩" },
        { "ar-EG", "play", "العب" },
        { "de", "play", "Play" },
        { "", "play", "Play" },
        { "de", "only", "only" },
        { "en", "absent", "absent" },
    };
    for (const auto& [code, key, text] : cases) {
        manager.setCurrentLanguageCode(code);
        EXPECT_EQ(manager.getString(key, "map.plist"), text) << code;
    }
    EXPECT_EQ(manager.getString("play", "absent.plist"), "play");
    // A model whose first field is false gives the key, even though the table has a text for it.
    EXPECT_EQ(manager.getString("play", LocalizationModelV2 { false, "map.plist", "play" }), "play");
}

TEST_F(LocalizationTest, readsBothLayouts)
{
    LocalizationModelV2 list { true, "list.lan", "" };
    // Of two entries with the same key the later one wins.
    EXPECT_EQ(manager.getString("b", "list.lan"), "second");
    // Keys are listed as they stand, repeats included, whereas the values below come once per key
    // and in key order.
    EXPECT_EQ(manager.getLocalizationKeys(list), (std::vector<std::string> { "b", "a", "b" }));
    EXPECT_EQ(manager.getLanguageCodes(list), (std::vector<std::string> { "en", "fr" }));
    EXPECT_EQ(manager.getLocalizationValues(list), (std::vector<std::string> { "A", "second" }));
    // The keyed layout yields no list of keys.
    EXPECT_TRUE(manager.getLocalizationKeys({ true, "map.plist", "" }).empty());
}

TEST_F(LocalizationTest, textAndFontBelongTogether)
{
    // Text and font must come from the same language. Arabic has a text but an empty font name,
    // and zh-tw has a text but no font of its own, so both fall back to the English pair.
    LocalizationFonts fonts { true, { { "en", "en.fnt" }, { "zh-cn", "zh.fnt" }, { "ar", "" } } };
    LocalizationModelV2 model { true, "map.plist", "play" };
    struct {
        const char *code, *text, *font;
    } cases[] = { { "zh-cn", "玩", "zh.fnt" }, { "ar", "Play", "en.fnt" }, { "zh-tw", "Play", "en.fnt" } };
    for (const auto& [code, wantedText, wantedFont] : cases) {
        manager.setCurrentLanguageCode(code);
        std::string text, font;
        EXPECT_TRUE(manager.getStringAndFont("play", model, {}, fonts, text, font));
        EXPECT_EQ(text, wantedText);
        EXPECT_EQ(font, wantedFont);
    }
    // On failure the text becomes the key, but the font argument is left alone.
    std::string text, font = "untouched";
    EXPECT_FALSE(manager.getStringAndFont("absent", model, {}, fonts, text, font));
    EXPECT_EQ(text, "absent");
    EXPECT_EQ(font, "untouched");
}

TEST_F(LocalizationTest, oldTablesLookAtTwoLetters)
{
    LocalizationMgr& old = *LocalizationMgr::getInstance();
    LocalizationModel model { true, false, "", "play" };
    struct {
        // For zh-Hant the entry "zh" is found; where a key has just "zh-cn", zh-Hans still reaches
        // it. French falls back to English, and without an English text the key is returned.
        const char *code, *key, *text;
    } cases[] = { { "zh-Hant", "play", "旧" }, { "zh-Hans", "cn", "玩" }, { "fr", "play", "Old" }, { "en", "cn", "cn" } };
    for (const auto& [code, key, text] : cases) {
        old.setCurrentLanguageCode(code);
        EXPECT_EQ(old.getString(key, model), text) << code;
    }
    // TearDown resets the newer manager, so the older one is put back here.
    old.setCurrentLanguageCode("en");
    EXPECT_EQ(old.getString("play", LocalizationModel()), "play");
}

}
