// Ads in the running game. On a first launch they start after 15 seconds.

#include "tests/support/played_game.h"

namespace {

struct PlayedAds : PlayedGame {
    // The panel that a paused level leads to offers all boosters for a video.
    const std::string toVideoOffer = pastTheWheel + intoLevel + "press 点击暂停按钮\npress pause_home\n";
};

TEST_F(PlayedAds, aVideoIsNotThereThenClosedEarlyThenWatchedToItsReward)
{
    EXPECT_TRUE(plays(toVideoOffer + R"(
        press start_with_all
        expect 无广告提示
        wait 22
        press start_with_all
        expect phone_ad_video
        wait 1
        key back
        wait 5
        press start_with_all
        expect phone_ad_rewarded
        press close_ad
        press 点击暂停按钮)",
        "--level 12"));
}

}
