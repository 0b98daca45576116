/*
 * Writes a JSON text into a temporary asset folder, opens it as a BaseConf by its bare name, and
 * compares what the lookups answer. The asset folder is shared by the process, so the fixture sets
 * it before a test and clears it afterwards.
 */
#include "src/kiv_core/base_conf.h"

#include "platform/base/device.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <unistd.h>

using kivutils::BaseConf;
using testing::ElementsAre;

namespace {

class Conf : public testing::Test {
protected:
    Conf() : folder(std::filesystem::temp_directory_path() / ("conf_test_" + std::to_string(getpid())))
    {
        std::filesystem::create_directories(folder);
        os::setAssetFolder(folder.string());
    }
    ~Conf() override
    {
        os::setAssetFolder({});
        std::filesystem::remove_all(folder);
    }

    BaseConf read(const std::string& text)
    {
        // The unnamed stream closes at the end of this statement, so the text is on disk before
        // BaseConf opens the file.
        std::ofstream(folder / "shop.json") << text;
        return BaseConf("shop.json");
    }

    std::filesystem::path folder;
};

TEST_F(Conf, answersTextsByColonPath)
{
    // Comments inside the JSON are accepted, and the empty key is there for a path that ends in a
    // colon.
    BaseConf conf = read(R"(/* prices */ {"title": "1,,2.5", "s": {"a": {"b": "7.5", "n": 7, "": "end"}, "x": "1"}, // groups
        "groups": {"grp_3": {"options": {"pool": "红"}}}})");
    ASSERT_TRUE(conf.isValid());
    EXPECT_EQ(conf.getConf("s", "a:b"), "7.5");
    EXPECT_EQ(conf.getConf("s", "a:"), "end");
    // A number is no text: the lookup answers empty although hasConf finds the entry.
    EXPECT_EQ(conf.getConf("s", "a:n"), "");
    EXPECT_TRUE(conf.hasConf("s", "a:n"));
    EXPECT_EQ(conf.getConf("s", "x:b"), "");
    EXPECT_FALSE(conf.hasConf("none", "a"));
    EXPECT_EQ(conf.getGrpOptions(3, "pool"), "红");
    EXPECT_EQ(conf.getConfAsFloat("s", "a:b"), 7.5f);
    // An empty item counts as 0, so "1,,2.5" gives three numbers.
    EXPECT_THAT(conf.getConfAsFloatList("title"), ElementsAre(1, 0, 2.5f));
    EXPECT_THAT(conf.getConfAsFloatList("missing"), ElementsAre());
}

TEST_F(Conf, aMissingOrBrokenFileAnswersEmpty)
{
    for (const BaseConf& conf : { read("{"), BaseConf("missing.json") }) {
        EXPECT_FALSE(conf.isValid());
        EXPECT_EQ(conf.getConf("s", "a"), "");
        EXPECT_EQ(conf.getConfAsFloat("a"), 0);
    }
}

}
