/*
 * Reads small YAML texts through YamlHelper and compares both the values and the log. A text goes
 * through loadYamlFromString and getRoot, and the read functions then follow a path from the root.
 * The fixture gathers log lines in order, which tells a value that was read from a fallback that
 * happens to be equal.
 */
#include "src/kiv_core/formats/yaml_helper.h"

#include "platform/base/log.h"

#include <gmock/gmock.h>

using kivcore::YamlHelper;
using kivcore::YamlNode;
using testing::ElementsAre;

namespace {

class Yaml : public testing::Test {
protected:
    Yaml()
    {
        os::setLogSink([this](int, const std::string&, const std::string& text) { lines.push_back(text); });
    }
    ~Yaml() override { os::setLogSink({}); }

    std::vector<std::string> lines;
};

TEST_F(Yaml, readsByColonPathWithFallbacks)
{
    YamlNode root = YamlHelper::getRoot(YamlHelper::loadYamlFromString(R"(
尺寸: {瓶子: {宽: 12.5, 高: "0012", 多: 99999999999}}
空: ~
无: {}
开: TRUE
关: 0
是: yes
表: [1, ~, 'x']
双: {k: 1, k: 2}
)"));
    EXPECT_EQ(YamlHelper::readDouble(root, "尺寸:瓶子:宽", 1), 12.5);
    EXPECT_EQ(YamlHelper::readInt(root, "尺寸:瓶子:宽", 1), 12);
    // Read as decimal despite the leading zeros, which the string below keeps.
    EXPECT_EQ(YamlHelper::readInt(root, "尺寸:瓶子:高", 1), 12);
    EXPECT_EQ(YamlHelper::readString(root, "尺寸:瓶子:高", ""), "0012");
    EXPECT_TRUE(YamlHelper::readBool(root, "开", false));
    EXPECT_FALSE(YamlHelper::readBool(root, "关", true));
    EXPECT_EQ(YamlHelper::readVector(root, "表").size(), 3);
    // Of two equal keys the later one wins.
    EXPECT_EQ(YamlHelper::readMap(root, "双").at("k").value(), "2");
    EXPECT_THAT(lines, ElementsAre());

    EXPECT_EQ(YamlHelper::readInt(root, "尺寸:瓶子:多", 7), 7);
    // "yes" is no bool here: the true is the fallback, as the second log line shows.
    EXPECT_TRUE(YamlHelper::readBool(root, "是", true));
    EXPECT_THAT(lines, ElementsAre("[Yaml解析] 键为: 尺寸:瓶子:多 的值转化int失败", "[Yaml解析] 键为: 是 的值转化bool失败"));

    lines.clear();
    EXPECT_TRUE(YamlHelper::isReadable(root, "空"));
    EXPECT_EQ(YamlHelper::readInt(root, "空", 5), 5);
    EXPECT_EQ(YamlHelper::readInt(root, "尺寸:瓶子", 5), 5);
    EXPECT_EQ(YamlHelper::readString(root, "尺寸:盖子:宽", "无"), "无");
    EXPECT_FALSE(YamlHelper::isReadable(root, "无"));
    EXPECT_EQ(lines.size(), 1 + 1 + 3);
    EXPECT_THROW(YamlHelper::assertNode(root, "无", "缺少"), std::runtime_error);
}

TEST_F(Yaml, aBrokenTextIsLoggedAndReadsAsFallbacks)
{
    // The list is never closed. Loading logs this instead of throwing, and the root of the empty
    // tree can still be asked.
    YamlNode root = YamlHelper::getRoot(YamlHelper::loadYamlFromString("a: [1, 2"));
    EXPECT_EQ(YamlHelper::readInt(root, "a", 3), 3);
    // ASSERT stops the test here, as the lines below index up to 2.
    ASSERT_GE(lines.size(), 3);
    EXPECT_THAT(lines[0], testing::StartsWith("[Yaml解析] YAML解析错误:"));
    EXPECT_EQ(lines[2], "[Yaml解析] YAML树为空，无法获取根节点");
}

}
