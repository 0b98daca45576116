#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;

namespace {

class LavaInTheGame : public PlayedProject {
protected:
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }

    void restart()
    {
        kill();
        launch();
        pass(3);
    }
};

TEST_F(LavaInTheGame, thePrizeIsPaidOnceWhateverKillsComeBetween)
{
    allowedOffer = "LavaTreasure";
    launch(16);
    actlib::ActivityPlatform::get().isNetworkAvailable = [] { return true; };
    for (const char* button : { "点击start", "continue", "lava_goal" })
        press(button);
    pass(1);
    for (int level = 16; level < 23; level++)
        ActivityManager::getInstance()->onLevelFinished({ .levelId = level, .won = true });
    const int before = coins();

    restart();
    ASSERT_TRUE(shows("lava_won"));
    restart();
    press("reward_take");
    const int share = coins() - before;
    EXPECT_GE(share, 10000 / 19);
    restart();
    EXPECT_EQ(coins() - before, share);
    EXPECT_TRUE(closes("lava_入口"));

    os::clock::shiftWall(actlib::secondsPerDay);
    restart();
    EXPECT_TRUE(shows("lava_invitation"));
}

}
