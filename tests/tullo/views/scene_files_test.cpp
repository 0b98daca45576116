/*
 * Checks which scene file a short name leads to under a given play mode, interface version and
 * pour setting. Each case puts its settings into the shared configuration, which sceneFile()
 * reads, and compares the full name.
 */
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/scene_files.h"
#include "tests/support/package.h"

#include <gtest/gtest.h>

namespace tullo {
namespace {

TEST(SceneFiles, dependOnModeLookAndPours)
{
    const ContentPackage package;
    using enum GameConfigLoader::PlayMode;
    struct Case {
        GameConfigLoader::PlayMode mode;
        int uiVersion;
        bool pourOptimize;
        const char* name;
        const char* file;
    };
    // Neighbouring rows mostly differ in one setting, to show what decides. With bags and no pour
    // setting, the selected bottle comes from the B, F or C file for versions 3, 8 and 4; version
    // 9 gives an H file with the setting on and a plain one with it off.
    for (const Case& test : {
             Case { PLAIN, 1, false, "水瓶类型A_待机", "水瓶类型A_待机" },
             Case { PLAIN, 1, true, "水瓶类型A_接水", "D_KIV玩法_水瓶类型A_接水" },
             Case { PLAIN, 1, false, "选中倒水瓶", "B_KIV玩法_选中倒水瓶" },
             Case { BAGS, 1, false, "水瓶类型A_接水", "KIV玩法_水瓶类型A_接水" },
             Case { BAGS, 1, true, "水瓶类型A_接水", "D_KIV玩法_水瓶类型A_接水" },
             Case { BAGS, 9, true, "水瓶类型A_开始倒水", "H_KIV玩法_水瓶类型A_开始倒水" },
             Case { BAGS, 9, false, "水瓶类型A_倒水结束", "KIV玩法_水瓶类型A_倒水结束" },
             Case { BAGS, 3, false, "水瓶类型A_选中倒水瓶", "B_KIV玩法_选中倒水瓶" },
             Case { BAGS, 8, false, "水瓶类型A_选中倒水瓶", "F_KIV玩法_选中倒水瓶" },
             Case { BAGS, 4, false, "水瓶类型A_选中倒水瓶", "C_KIV玩法_水瓶类型A_选中倒水瓶" },
             Case { BAGS, 2, false, "冰块_完整版碎裂_前", "A组_KIV玩法_冰块_完整版碎裂_前" },
             Case { BAGS, 5, false, "纸袋后层", "KIV玩法_纸袋后层" },
             Case { BAGS, 12, false, "加瓶子特效", "KIV玩法_加瓶子特效" },
             Case { BAGS, 1, false, "金币瓶按钮", "KIV玩法_金币瓶按钮" },
         }) {
        // Built anew for each case, so no setting is left from the row before.
        GameConfigLoader::ABTestData group;
        group.playMode = test.mode;
        group.uiVersion = test.uiVersion;
        group.pourOptimize = test.pourOptimize;
        GameConfigLoader::getInstance().onChangePlayMode(std::move(group));
        EXPECT_EQ(sceneFile(test.name), test.file) << test.uiVersion;
    }
}

}
}
