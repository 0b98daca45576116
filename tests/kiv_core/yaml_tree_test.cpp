#include "src/kiv_core/formats/yaml_tree.h"

#include <gtest/gtest.h>

using kivcore::parseYaml;
using kivcore::YamlNode;

namespace {

TEST(YamlTree, keepsOrderKeysAndQuoting)
{
    YamlNode root = parseYaml("配置:\n  显示: true\n  空: \n  码: '0012'\n列表: [1, {a: b}, ~]\n").root;
    ASSERT_EQ(root.kind(), YamlNode::Map);
    YamlNode config = root.find("配置");
    ASSERT_EQ(config.size(), 3);
    EXPECT_EQ(config[0].key(), "显示");
    EXPECT_EQ(config[0].value(), "true");
    EXPECT_TRUE(config.find("空").isNullScalar());
    EXPECT_TRUE(config.find("码").isQuoted());
    YamlNode list = root.find("列表");
    ASSERT_EQ(list.size(), 3);
    EXPECT_FALSE(list[0].hasKey());
    EXPECT_EQ(list[1].find("a").value(), "b");
    EXPECT_TRUE(list[2].isNullScalar());
    EXPECT_FALSE(root.find("没有"));
}

TEST(YamlTree, tellsWhereATextIsWrong)
{
    try {
        parseYaml("a: 1\nb: [1, 2\n");
        FAIL();
    } catch (const kivcore::YamlError& error) {
        EXPECT_GE(error.line, 2);
        EXPECT_STRNE(error.what(), "");
    }
    EXPECT_THROW(parseYaml("? [a]\n: 1"), kivcore::YamlError);
    EXPECT_FALSE(parseYaml("").root);
    EXPECT_FALSE(parseYaml("").root.find("a").find("b"));
}

TEST(YamlTree, aByteOrderMarkIsSkippedAndAMistakeBehindTheRootIsSeen)
{
    EXPECT_EQ(kivcore::parseYaml("\xEF\xBB\xBF"
                                 "a: 1\nb: 2")
                  .root.find("b")
                  .value(),
        "2");
    EXPECT_THROW(kivcore::parseYaml(" a: 1\nb: 2"), kivcore::YamlError);
}

}
