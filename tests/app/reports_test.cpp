// What the servers learn from the real program.
#include "tests/support/board/played_game.h"

#include <gmock/gmock.h>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

struct PlayedReports : PlayedGame {
    std::string received() const { return read(data + "/backend/received.log"); } // in the last run
};

TEST_F(PlayedReports, levelsAndAPurchaseArriveDecoded)
{
    ASSERT_TRUE(plays(R"(
        press 点商店
        press $ 4.99
        press reward_take
        wait 3
        press 点主页
        )" + intoLevel
            + R"(
        solve
        expect Collect
        background
        foreground
        wait 1)",
        "--level 4"));
    EXPECT_THAT(received(), HasSubstr(R"("event_name":"ANA_kInAppPurchase")"));
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"ANA_kLevelEnd"[^}]*"end_type":"1"[^}]*"level_id":"4")"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=203&data=\[\{"f":\[4,[0-9]+,[0-9]+,2,1,)"));
    EXPECT_THAT(received(), ContainsRegex(R"(statistics/gateway.php\?act=114&data=[^}]*"pm":4.98999)"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=113&data=[^}]*,4.990,1,[^}]*\|4\*1\*)"));
    EXPECT_THAT(received(), HasSubstr("POST /retention/gateway.php act=304&data=[{"));
    EXPECT_THAT(received() + log(), Not(testing::AnyOf(HasSubstr("Bearer"), HasSubstr("PRIVATE KEY"))));
}

TEST_F(PlayedReports, aWatchedVideoIsCountedInEveryReport)
{
    ASSERT_TRUE(plays(pastTheWheel + intoLevel + R"(
        press 点击暂停按钮
        press pause_home
        wait 22
        press start_with_all
        expect phone_ad_rewarded
        press close_ad
        wait 2
        background
        foreground
        wait 1)",
        "--level 12"));
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"ANA_kAdShow"[^}]*"ad_platform":"AdType_Video_[^}]*"ecpm":"[1-9])"));
    EXPECT_THAT(received(), ContainsRegex(R"(act=113&data=[^}]*PrelevelItem\*1\*1\*1\*0\*0)"));
    EXPECT_THAT(received(), ContainsRegex(R"(\|38:1\|39:[1-9][0-9]*\|40:1\|)")) << "one video, its worth, and one ad in all";
}

TEST_F(PlayedReports, theSamplePatchArrivesOnceIsReportedAndChangesTheHomePage)
{
    const std::string lookAtHome = "wait 1\nscreen early.json\nwait 3\nscreenshot home.png\nbackground\nforeground\nwait 1";
    ASSERT_TRUE(plays(intoLevel + "solve\npress Collect\nwait 3", "--level 3"));
    EXPECT_THAT(received(), Not(HasSubstr("festival")));

    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_THAT(read("early.json"), HasSubstr("phone_notice"));
    EXPECT_THAT(received(), ContainsRegex(R"("event_name":"HotUpdateComplete"[^}]*_patch_info":"festival:1")"));
    const std::string plainHome = read("home.png");

    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_THAT(received(), Not(HasSubstr("festival.zip")));
    EXPECT_TRUE(read("home.png") != plainHome);

    const char* installed = "game/_game_data/sync/document/vestra_data_default/sdk_hot_update";
    ASSERT_GT(std::filesystem::remove_all(folder / data / installed), 0U);
    ASSERT_TRUE(plays(lookAtHome));
    EXPECT_TRUE(read("home.png") == plainHome) << "nothing but the patch made the difference";
}

}
