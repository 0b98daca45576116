// Ads in the running game. On a first launch they start after 15 seconds.

#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

struct PlayedAds : PlayedGame {
    // The panel that a paused level leads to offers all boosters for a video.
    const std::string toVideoOffer = pastTheWheel + intoLevel + "press 点击暂停按钮\npress pause_home\n";
    // The 30 seconds go past the start of ads, so an ad is due at the first occasion after this.
    const std::string intoLevelWithAds = pastTheWheel + intoLevel + "wait 30\n";
};

TEST_F(PlayedAds, aVideoIsNotThereThenClosedEarlyThenWatchedToItsReward)
{
    // The first press finds no video and gets only the notice. After 22 seconds one is there; the
    // back key leaves it early, and the offer still stands for the next press. The pause button at
    // the end belongs to a level, so the reward has led back into play.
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

TEST_F(PlayedAds, aWinBringsAnInterstitialAndLeavingBringsAHouseAdOnlyAfterTheGap)
{
    const std::string leave = "press 点击暂停按钮\npress pause_home\npress 主页按钮\n";
    // Leaving soon after the interstitial brings nothing to close, so intoLevel follows at once.
    // With 180 seconds skipped, the same way out meets the house ad, whose two buttons come before
    // intoLevel.
    ASSERT_TRUE(plays(intoLevelWithAds + R"(
        solve
        press Continue
        expect phone_ad_interstitial
        press close_ad
        )" + leave
            + intoLevel + "skip 180\n" + leave + R"(
        press btnDownload
        press btnClose
        )" + intoLevel,
        "--level 11"));
    EXPECT_THAT(read(data + "/backend/received.log"), HasSubstr("/ad-tracking/push/tracking.php"));
}

TEST_F(PlayedAds, onlyVideosAreLeftAfterBuyingNoAds)
{
    ASSERT_TRUE(plays(intoLevelWithAds + R"(
        expect phone_ad_banner
        press 免广告按钮点击
        press 点击永久免广告购买
        press 点击继续按钮
        wait 1
        screen bought.json
        solve
        press 完成
        press 关卡进入按钮点击
        wait 3
        screen next.json
        press 点击暂停按钮
        press pause_home
        press start_with_all
        expect phone_ad_video)",
        "--level 11 --group 1"));
    // Both screens are searched together: after the purchase and again in the next level.
    EXPECT_THAT(read("bought.json") + read("next.json"), Not(HasSubstr("phone_ad_")));
}

}
