/*
 * Plays the lava race in the whole game and checks that its prize is paid once across kills, that
 * its invitation comes before a saved board, and that a fall is shown only after a house ad has
 * gone. joinRace() takes a player of level 16 into the race, and restart() kills and launches the
 * game while its saved data stays. Prizes are measured as the difference in coins, so the count
 * before them has to be read ahead of the first restart.
 */
#include "app/screen_reader.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

using namespace z5;

namespace {

class LavaInTheGame : public PlayedProject {
protected:
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }

    void joinRace()
    {
        allowedOffer = "LavaTreasure";
        launch(16);
        actlib::ActivityPlatform::get().isNetworkAvailable = [] { return true; };
        for (const char* button : { "点击start", "continue", "lava_goal" })
            press(button);
        pass(1);
    }

    void restart()
    {
        kill();
        launch();
        pass(3);
    }
};

TEST_F(LavaInTheGame, thePrizeIsPaidOnceWhateverKillsComeBetween)
{
    joinRace();
    // Seven wins, levels 16 to 22, finish the race. They are only reported, not played.
    for (int level = 16; level < 23; level++)
        ActivityManager::getInstance()->onLevelFinished({ .levelId = level, .won = true });
    const int before = coins();

    restart();
    ASSERT_TRUE(shows("lava_won"));
    restart();
    press("reward_take");
    const int share = coins() - before;
    // In whole numbers 10000 / 19 is 526, the smallest share if 19 split the prize.
    EXPECT_GE(share, 10000 / 19);
    restart();
    EXPECT_EQ(coins() - before, share);
    EXPECT_TRUE(closes("lava_入口"));

    // A day later the finished race no longer stands in the way of a new invitation.
    os::clock::shiftWall(actlib::secondsPerDay);
    restart();
    EXPECT_TRUE(shows("lava_invitation"));
}

TEST_F(LavaInTheGame, itsInvitationComesBeforeTheSavedBoard)
{
    allowedOffer = "LavaTreasure";
    launch(16);
    pass(1);
    press("关闭按钮");
    goOnTo(16);
    // A board that has been begun is what the game offers to resume after the restart.
    solveLevel(player, 0, 1);
    pass(2);
    os::clock::shiftWall(actlib::secondsPerDay);
    restart();
    EXPECT_TRUE(shows("lava_invitation"));
    EXPECT_FALSE(screen_reader::shows("saved_title"));
    press("关闭按钮");
    EXPECT_TRUE(shows("saved_title"));
}

TEST_F(LavaInTheGame, theFallAfterAQuitWaitsForTheHouseAd)
{
    struct HouseAd : RecordedAds {
        bool isHouseAdShowing() override { return isUp; }
        bool isUp = true;
    };
    joinRace();
    goOnTo(16);
    HouseAd ad;
    for (const char* button : { "点击暂停按钮", "pause_home" })
        press(button);
    pass(1);
    pressIfThere({ "主页按钮" });
    pass(10);
    EXPECT_FALSE(screen_reader::shows("lava_赛场"));
    // The ad answers from this field, so the page is held back until the test lets the ad go.
    ad.isUp = false;
    EXPECT_TRUE(shows("lava_out"));
}

}
