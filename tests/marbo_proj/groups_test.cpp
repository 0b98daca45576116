/*
 * Checks the test groups in two ways: by playing as a new player of a group, and by looking up the
 * files its settings name. The first launches the game and is run once per chosen group, the
 * second only asks the file system and so can afford groups 2 to 90 each time.
 */
#include "platform/engine/file/file_utils.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;

namespace {

// Between them these have every look, layout, success page, tutorial and way to the next level. ALL_GROUPS=1 plays all ninety.
std::vector<int> groupsToPlay()
{
    if (!std::getenv("ALL_GROUPS"))
        return { 1, 5, 17, 23, 24, 27, 29, 39, 44, 55, 60, 63, 90 };
    std::vector<int> all;
    for (int group = 1; group <= 90; ++group)
        all.push_back(group);
    return all;
}

struct NewPlayer : PlayedProject, testing::WithParamInterface<int> { };
INSTANTIATE_TEST_SUITE_P(Groups, NewPlayer, testing::ValuesIn(groupsToPlay()), testing::PrintToStringParamName());

TEST_P(NewPlayer, winsTheFirstTwoLevels)
{
    // The group is joined before the launch, so that the game starts up with it.
    joinGroup(GetParam());
    launch();
    for (int level : { 1, 2 }) {
        goOnTo(level);
        solve();
    }
    // Nothing is solved here; arriving at level 3 shows that the way onward from the second win
    // works too.
    goOnTo(3);
}

TEST(Groups, findTheirTablesAndLevelsInThePackage)
{
    const ContentPackage package;
    for (int group = 2; group <= 90; ++group) {
        const KivABTest settings(group);
        // One level file stands for the whole directory; the other four are the tables the
        // settings name.
        for (const std::string& file :
            { settings.getLevelConfigDirectory() + "/lv120-1.json", settings.getColorConfigFileName(),
                settings.getWaterConfigFileName(), settings.getTutorialConfigFileName(), settings.getPackageBagConfigFileName() })
            EXPECT_TRUE(vestra::FileUtils::getInstance()->isFileExist(file)) << group << ": " << file;
    }
}

}
