/*
 * Keeps the switches of the test group and fills the sizes and rules from the YAML file that they
 * select. onChangePlayMode() starts this: it stores the switches, then _loadData() overwrites the
 * public fields. Until the first such call those fields hold the defaults declared in the class.
 */
#include "src/tullo/config/game_config_loader.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/yaml_helper.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/levels_config_loader.h"

namespace tullo {
namespace {

using kivcore::YamlHelper;

// The banner switch matters only with bags. A mode outside the enum gives an empty name, for which
// _loadData() reads no file.
std::string configFileOf(GameConfigLoader::PlayMode mode, bool banner)
{
    switch (mode) {
    case GameConfigLoader::PlayMode::PLAIN: return "游戏配置.yaml";
    case GameConfigLoader::PlayMode::BAGS: return banner ? "游戏配置-kiv.yaml" : "游戏配置-kiv-无广告.yaml";
    }
    return {};
}

// A missing section is logged, but its node is returned all the same, so loading goes on with the
// other sections.
kivcore::YamlNode sectionOf(const kivcore::YamlNode& root, const std::string& name)
{
    kivcore::YamlNode section = YamlHelper::getNode(root, name);
    tlo_assert(static_cast<bool>(section), "yaml文件中没有找到'" + name + "'节点");
    return section;
}

vestra::Size readSize(const kivcore::YamlNode& node, const std::string& width, const std::string& height)
{
    return { static_cast<float>(YamlHelper::readInt(node, width, 0)), static_cast<float>(YamlHelper::readInt(node, height, 0)) };
}

}

GameConfigLoader& GameConfigLoader::getInstance()
{
    return *os::singleton<GameConfigLoader>([] { return new GameConfigLoader; });
}

void GameConfigLoader::onChangePlayMode(ABTestData&& data)
{
    // Must come before _loadData(), which picks the file from the stored switches.
    test = std::move(data);
    _loadData();
}

vestra::Size GameConfigLoader::getBoardItemsSize() const
{
    // Decided anew at each call, since the answer depends on the level being played.
    return LevelsConfigLoader::hasComplicatedBottle() ? boardItemsAreaSizeWithoutCollectArea : boardItemsAreaSize;
}

void GameConfigLoader::_loadData()
{
    const std::string file = configFileOf(test.playMode, test.bannerADEnabled);
    const std::string text = file.empty() ? file : vestra::FileUtils::getInstance()->getStringFromFile(file);
    const kivcore::YamlTree tree = YamlHelper::loadYamlFromString(text);
    const kivcore::YamlNode root = YamlHelper::getRoot(tree);

    const auto sizes = sectionOf(root, "主界面节点尺寸");
    boardItemsAreaSize = readSize(sizes, "BOARDITEM区尺寸:宽度", "BOARDITEM区尺寸:高度");
    boardItemsAreaSizeWithoutCollectArea = readSize(sizes, "BOARDITEM区尺寸:宽度_无收集区域", "BOARDITEM区尺寸:高度_无收集区域");
    // Read as doubles because this size may have a fraction; readSize() takes whole numbers only.
    boardItemSize = { static_cast<float>(YamlHelper::readDouble(sizes, "BOARDITEM尺寸:宽度", 0)),
        static_cast<float>(YamlHelper::readDouble(sizes, "BOARDITEM尺寸:高度", 0)) };
    boardItemMaxScale = static_cast<float>(YamlHelper::readDouble(sizes, "BOARDITEM尺寸:最大缩放", 1));
    boardItemClickSize = readSize(sizes, "BOARDITEM点击区尺寸:宽度", "BOARDITEM点击区尺寸:高度");
    itemSize = readSize(sizes, "ITEM尺寸:宽度", "ITEM尺寸:高度");
    boardItemSpacing = readSize(sizes, "BOARDITEM间距:水平", "BOARDITEM间距:垂直");

    const auto switches = sectionOf(root, "配置");
    // The fallbacks given here replace the declared defaults: adShown starts as true, but a file
    // without its key sets it to false.
    spareAreaShown = YamlHelper::readBool(switches, "备用区:是否显示", false);
    tutorialShown = YamlHelper::readBool(switches, "教程:是否显示", false);
    adShown = YamlHelper::readBool(switches, "广告:是否显示", false);
    // Only this exact text selects mode 0. Any other text, or none, gives 1.
    selectMode = YamlHelper::readString(switches, "选择方式", "") == "提水" ? 0 : 1;

    stepThreshold = YamlHelper::readInt(sectionOf(root, "胜负判定"), "步数门槛", 0);
}

}
