/*
 * Checks how a player is put into a test group and what that group then switches on. A test first
 * writes the two stored group ids or the weights in the version config, then calls
 * initializeUserGroup, and looks at the group it settled on and at the sound and board singletons
 * that it set. The ids and the weights outlive a single test, so the fixture puts both back.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/audio/kiv_wise.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/tullo/config/game_config_loader.h"

#include <gtest/gtest.h>

using z5::KivABTest;

namespace {

void storeGroups(int current, int first)
{
    vestra::UserDefaults::getInstance()->setIntegerForKey("abtest_now_group_id", current);
    vestra::UserDefaults::getInstance()->setIntegerForKey("abtest_first_group_id", first);
}

// The test member is constructed before the constructor's body stores noGroup, so the ids must be
// read in initializeUserGroup, not when a KivABTest is created.
struct ABTest : testing::Test {
    ABTest() { storeGroups(KivABTest::noGroup, KivABTest::noGroup); }
    ~ABTest() override
    {
        storeGroups(KivABTest::noGroup, KivABTest::noGroup);
        z5::VersionConfig::current() = {};
    }

    KivABTest test;
};

}

TEST_F(ABTest, aNewPlayerGetsGroup90AndTheBoardItsSettings)
{
    ASSERT_TRUE(test.initializeUserGroup());
    EXPECT_EQ(test.getCurrentGroup(), 90);
    EXPECT_EQ(test.getInitialGroup(), 90);
    EXPECT_FALSE(KivWise::getInstance()->isBGMEnable());
    const auto& board = tullo::GameConfigLoader::getInstance();
    EXPECT_TRUE(board.isBagMode() && board.isCoinBottleEnabled());
    EXPECT_EQ(board.getLevelConfigDirectory(), "KIV1-reset-1-2");
    EXPECT_EQ(test.getGroupName(90), "用户分组90");
    EXPECT_EQ(test.getGroupName(89), "Unknown Group");
}

// Group 18 is drawn while it is the only one with weight. The second call runs under the default
// weights, which would give a new player 90, and still finds the stored 18. It also leaves the
// music on, so a later start does not overwrite the player's own switches.
TEST_F(ABTest, otherWeightsDecideOnlyTheFirstStart)
{
    z5::VersionConfig::current() = z5::VersionConfig::only(18);
    test.initializeUserGroup();
    EXPECT_TRUE(KivWise::getInstance()->isVibrateEnable());
    z5::VersionConfig::current() = {};
    KivWise::getInstance()->setBGMEnable(true);
    test.initializeUserGroup();
    EXPECT_EQ(test.getCurrentGroup(), 18);
    EXPECT_TRUE(KivWise::getInstance()->isBGMEnable());
}

// A player stored in 1 moves to 11 if 1 was also the first group, but to 90 if the first was 11.
// Values from both calls are summed, so a report sent twice would show 8 instead of 4.
TEST_F(ABTest, playersOfRetiredGroupsAreMovedAndReportedOnce)
{
    const struct {
        int stored, first, expected, report;
    } cases[] { { 1, 1, 11, 0 }, { 1, 11, 90, 4 }, { 38, 38, 90, 2 }, { 90, 38, 90, 0 }, { 95, 95, 95, 0 } };
    for (const auto& [stored, first, expected, report] : cases) {
        storeGroups(stored, first);
        test.initializeUserGroup();
        EXPECT_EQ(test.getCurrentGroup(), expected);
        EXPECT_EQ(vestra::UserDefaults::getInstance()->getIntegerForKey("abtest_now_group_id"), expected);
        int reported = 0;
        for (int time = 0; time < 2; ++time)
            test.sendCustomInt13([&](int, int value) { reported += value; });
        EXPECT_EQ(reported, report);
    }
}

// The range runs past both ends, so -1, 0, 91 and 92 must give the text "0" and version 0, the
// marks of a missing setting.
TEST_F(ABTest, exactlyTheGroups1To90HaveSettings)
{
    for (int group = -1; group <= 92; ++group) {
        const KivABTest settings(group);
        const bool exists = group >= 1 && group <= 90;
        for (const std::string& text : { settings.getLevelConfigDirectory(), settings.getColorConfigFileName(),
                 settings.getTutorialConfigFileName(), settings.getHowToEnterNextLevel(), settings.getWaterConfigFileName() })
            EXPECT_EQ(text != "0", exists) << group;
        EXPECT_EQ(settings.getUIVersion() != 0, exists) << group;
    }
}
