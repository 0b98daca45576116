#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/fake_scenes.h"

using namespace z5;
using testing::ElementsAre;

namespace {

struct AdFront : ProjectFixture {
    static z5TarvikTool& front() { return *z5TarvikTool::getInstance(); }
    static void enable() { front().setUp({ .adsEnabled = true, .group = 90, .analyticsOn = true }); }
    // Each callback appends its own word, so outcome tells both which ones ran and in what order.
    void offerVideo()
    {
        front().tryShowVideoAD(
            "Gift", [this] { outcome += "reward"; }, [this] { outcome += "fail"; }, [this] { outcome += "none"; });
    }

    RecordedAds ads;
    RecordedStatistics statistics;
    std::string outcome;
};

TEST_F(AdFront, isSilentUntilItIsEnabled)
{
    offerVideo();
    front().addCustomInt(15, 1);
    front().sendPropItemInfo(z5GameEventPlacement::inLevel, z5GameEventItem::coin, 5, 1, {});
    EXPECT_FALSE(front().isHaveVideoAD("Gift"));
    // Before the setup not even the callback for a missing video runs.
    EXPECT_TRUE(outcome.empty() && ads.pages.empty() && statistics.lines.empty());
    enable();
    EXPECT_EQ(front().getCustomInt(15), 0);
}

TEST_F(AdFront, countsRewardedVideosAndCountersOverARestart)
{
    enable();
    front().addCustomInt(15, 1);
    offerVideo();
    ads.fail();
    offerVideo();
    ads.succeed();
    kill();
    ads.enter();
    statistics.enter();
    enable();
    front().addCustomInt(15, 1);
    offerVideo();
    ads.succeed();
    EXPECT_EQ(outcome, "failrewardreward");
    // The failed video leaves no line in the statistics. After the restart both counters go on
    // from 1 to 2 instead of starting over.
    EXPECT_THAT(statistics.lines, ElementsAre("counter 15 = 1", "counter 21 = 1", "counter 15 = 2", "counter 21 = 2"));
}

TEST_F(AdFront, tellsThePlayerWhenThereIsNoVideo)
{
    FakeScenes scenes;
    enable();
    front().setNodes(scene);
    ads.isVideoReady = false;
    offerVideo();
    offerVideo();
    EXPECT_EQ(outcome, "nonenone");
    // The second offer runs the hint again in the scene that is already there, so one scene has
    // two lines in its log.
    ASSERT_EQ(scenes.all().size(), 1U);
    FakeScene& hint = scenes["Z5P_广告模块_无广告提示.quendo"];
    EXPECT_THAT(hint.log, ElementsAre("run 广告未加载提示", "run 广告未加载提示"));
    hint.tell("移除广告加载提示");
    EXPECT_FALSE(hint.isOpen());
}

TEST_F(AdFront, reportsItemChangesOnlyUnderPlacementsBelow500)
{
    enable();
    // 0 and 500 stay silent, while -503 and 499 are reported. Two hammers come out as 3:2, and the
    // extra item follows as 10:-1.
    for (int placement : { 0, -503, 499, 500 })
        reportItemChange(z5GameEventPlacement { placement }, z5GameAssetType::hammer, 2, { { z5GameEventItem::video, -1 } });
    EXPECT_THAT(statistics.lines, ElementsAre("at -503 item 3:2 10:-1", "at 499 item 3:2 10:-1"));
}

TEST_F(AdFront, readsAGameEventsPropertiesByItsType)
{
    struct Analytics : Registered<IAnalyticsService> {
        // Level 10 and price 1 are added, so the first event gives 11 and then its id, with the
        // blank at the end kept.
        void onRVReward(int level, int price, const std::string& id) override { seen += std::to_string(level + price) + id; }
        void onIAP(int, const std::string& id, float dollars) override { seen += id + (dollars == 0 ? " free" : ""); }
        std::string seen;
    } analytics;
    enable();
    front().onANAEventPush(z5GameGAGameType::videoReward, { { "level", 10 }, { "pirce", 1 }, { "iappid", "free2 " } });
    // No price is given here, and it arrives as 0 dollars. The type 6 below calls neither method.
    front().onANAEventPush(z5GameGAGameType::purchase, { { "iappid", "pack" } });
    front().onANAEventPush(z5GameGAGameType { 6 }, {});
    EXPECT_EQ(analytics.seen, "11free2 pack free");
}

}
