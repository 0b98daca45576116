/*
 * Turns the plain name of a scene into the name of the file to open. Optimised pours are decided
 * first, then the plain mode, which mostly keeps the name, and then the bag mode, which puts a
 * common prefix before the name and, for some files, a letter for the UI version before that. The
 * main scene has its own choice by level and banner and otherwise takes the same path.
 */
#include "src/tullo/views/scene_files.h"

#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/config/levels_config_loader.h"

#include <map>
#include <set>
#include <string_view>

namespace tullo {
namespace {

constexpr char bagModePrefix[] = "KIV玩法_";
constexpr char clickedFile[] = "选中倒水瓶"; // has no file of the plain mode
constexpr char selectedFile[] = "水瓶类型A_选中倒水瓶";

// The letters before a file's name in the bag mode. The first one is for all UI versions but 1 to 9, which have the others.
const std::map<std::string_view, std::string_view> lettersOfFiles {
    { "水瓶类型A_待机", "    CE CCH" },
    { selectedFile, "    CE   H" },
    { clickedFile, "BBBBBBBFFB" },
    { "水瓶类型A_开始倒水", "    CC CGH" },
    { "水瓶类型A_倒水结束", "    CC CC " },
    { "水瓶类型A_接水", "   BCE FGH" },
    { "水瓶类型A_重置", "   BCE FFH" },
    { "水瓶类型A_入场", "       FF " },
    { "加瓶子特效", "   B E BBH" },
    { "倒水完成特效", "   B   BB " },
    { "水_层级显示", "    CC CC " },
    { "神秘水解锁", "     E   H" },
    { "纸袋前层_待机", "  A       " },
    { "纸袋后层_待机", "  A       " },
    { "纸袋前层", "  AB E BBH" },
    { "纸袋后层", "  AB   BB " },
    { "冰块_完整版", "  aB   BB " },
    { "冰块_完整版碎裂_前", "  a  E   H" },
    { "广告瓶按钮", "     E   H" },
};

// With optimised pours both modes share these.
const std::set<std::string_view> filesOfPours { "水瓶类型A_开始倒水", "水瓶类型A_接水" };

std::string prefix(char letter)
{
    // A blank gives nothing, "B" gives "B_", and only the small "a" stands for a longer prefix.
    if (letter == ' ')
        return {};
    return letter == 'a' ? "A组_" : std::string(1, letter) + "_";
}

}

std::string sceneFile(const std::string& name)
{
    const auto& config = GameConfigLoader::getInstance();
    const int version = config.getUIVersion();
    if (config.isPourOptimize() && filesOfPours.contains(name))
        return prefix(config.ui().optimisedPourLetter) + bagModePrefix + name;
    if (!config.isBagMode() && name != clickedFile)
        return name;
    // The second call has a different name, so it cannot come back to this line.
    if (name == selectedFile && config.ui().hasClickAnimation)
        return sceneFile(clickedFile);
    // Every string in the table needs ten characters, as the version is used as an index. For
    // "加瓶子特效", version 3 gives "B_KIV玩法_加瓶子特效", while version 12 falls back to index 0, a blank,
    // and gives "KIV玩法_加瓶子特效".
    const auto letters = lettersOfFiles.find(name);
    const bool known = version > 0 && version < 10;
    return prefix(letters == lettersOfFiles.end() ? ' ' : letters->second[known ? version : 0]) + bagModePrefix + name;
}

std::string mainSceneFile()
{
    const auto& config = GameConfigLoader::getInstance();
    // This name is already complete, so it must not go through sceneFile, which could put the
    // prefix before it again.
    if (LevelsConfigLoader::hasComplicatedBottle())
        return "KIV玩法_游戏主界面_去除收集区域";
    return sceneFile(config.isBagMode() && !config.isBannerADEnabled() ? "游戏主界面_无广告banner" : "游戏主界面");
}

}
