/*
 * Plays levels through the StatManager singleton and checks its answers as well as what it leaves
 * in the user defaults. The data is cleared ahead of each test, because the singleton outlives the
 * fixture.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/tullo/rules/stat_manager.h"
#include "src/tullo/rules/user_model.h"

#include <gtest/gtest.h>

namespace tullo {
namespace {

class Statistics : public testing::Test {
protected:
    void SetUp() override { stat.clearAllData(); }
    static std::string stored() { return vestra::UserDefaults::getInstance()->getStringForKey("Stat.ten.window"); }
    static int sum(const char* key) { return vestra::UserDefaults::getInstance()->getIntegerForKey(key); }

    StatManager& stat = StatManager::getInstance();
};

TEST_F(Statistics, areStoredAsOneList)
{
    stat.onStartGame(1);
    // Level -1 counts for the level just started.
    stat.onAction(-1, ButtonClickEvent::UNDO);
    EXPECT_EQ(stored(),
        "1,3,-1,-1,-1,-1,-1,-1,-1,-1,-1,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,1,0,0,0,0,0,0,0,0,0");
}

TEST_F(Statistics, sumTheHelpOfTheLastLevels)
{
    stat.onStartGame(7);
    stat.onFinishGame(7);
    stat.onStartGame(7); // again
    stat.onStartGame(8);
    stat.onAction(8, ButtonClickEvent::UNDO);
    stat.onAction(8, ButtonClickEvent::SWAP);
    stat.onAction(8, ButtonClickEvent::SWAP);
    stat.onAction(8, ButtonClickEvent::CLOSE); // no help
    stat.onFinishGame(8);
    // Level 7 has 1 for its second start; level 8 has 3 for the undo and 2 for each swap, so 1 + 7
    // = 8.
    EXPECT_EQ(sum("pre_5_levels_score"), 8);
    EXPECT_EQ(stat.getSwapCount(8, 10), 2);

    stat.onStartGame(17); // 8 to 17
    stat.onFinishGame(17);
    EXPECT_EQ(sum("pre_10_levels_score"), 7);
    stat.onStartGame(18);
    EXPECT_EQ(stat.getSwapCount(18, 20), 0) << "out of the window";
    EXPECT_EQ(stat.getLevelScore(17), 0);
}

TEST_F(Statistics, surviveADamagedRecord)
{
    vestra::UserDefaults::getInstance()->setStringForKey("Stat.ten.window", "3,x,5");
    stat.onStartGame(12);
    // The unreadable entry adds nothing, and the 5 after it is still read.
    EXPECT_EQ(stat.getStatData(12, 10, ScoreType::SCORE), 5);
}

}
}
