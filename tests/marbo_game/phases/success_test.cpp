/*
 * Tests the way from a won level to the settled reward, first the plain rules and then the pages.
 * A win shows the victory feedback, whose end brings the reward page; a button there chooses plain
 * or multiplied coins, and the settlement reaches the host some time later. Whatever is tapped,
 * rewarded or failed in between, a win may settle only once. The Success tests therefore send
 * messages twice or out of turn, let time pass, and count the settlements in the host's log.
 */
#include "platform/engine/file/user_defaults.h"
#include "src/marbo_game/phases/succeed/succeed_system.h"
#include "tests/marbo_game/phases/phases_fixture.h"

namespace z5 {
namespace {

constexpr char ratingKey[] = "UserDefault_RatedStarLastPopLevel";

TEST(SucceedRules, theSliderPaysBestInTheMiddle)
{
    // A boundary belongs to the zone on its left: 10 still pays 2 and 11 pays 3, 30 still pays 5
    // and 31 pays 3.
    const std::pair<float, int> cases[] { { 0, 2 }, { 10, 2 }, { 11, 3 }, { 20, 3 }, { 21, 5 }, { 30, 5 }, { 31, 3 }, { 41, 2 } };
    for (const auto& [x, multiplier] : cases)
        EXPECT_EQ(multiplierAt(x, { 10, 20, 30, 40 }), multiplier) << x;
}

TEST(SucceedRules, everyThirdChestHoldsOnlyCoins)
{
    for (const int nextLevel : { 6, 11, 16, 21, 26, 31 }) {
        // Chests come five levels apart, so every third one is 15 levels after the last: 6, then
        // 21. It pays 100 coins; the others pay 50 and a booster.
        const bool onlyCoins = nextLevel == 6 || nextLevel == 21;
        const ChestReward chest = drawChestReward(nextLevel);
        EXPECT_EQ(chest.coins, onlyCoins ? 100 : 50) << nextLevel;
        EXPECT_EQ(chest.booster == z5GameAssetType::none, onlyCoins) << nextLevel;
    }
}

TEST(SucceedRules, theGroupTheRatingAndTheActivitiesDecideWhereAWinLeads)
{
    // Most rows come in pairs on both sides of a border, such as level 14 going on and 15 not.
    // Numbers a row leaves out of the win keep their defaults.
    struct Case {
        const char* rule;
        int ratedAt;
        WinOutcome win;
        bool goesOn;
    };
    const Case cases[] {
        { "直接进入下一关", 0, { 14 }, true },
        { "直接进入下一关", 0, { 15 }, false },
        { "直接进入下一关", 10, { 23 }, true },
        { "直接进入下一关", 10, { 24 }, false },
        { "20关后直接进入下一关", 15, { 20 }, false },
        { "20关后直接进入下一关", 15, { 21 }, true },
        { "返回主界面", 0, { 5 }, false },
        { "有活动奖励物返回", 0, { 5, 0, 5 }, true },
        { "有活动奖励物返回", 0, { 5, 1, 2 }, false },
        { "有活动奖励物返回", 0, { 5, 2, 2 }, false },
        { "有活动奖励物返回", 0, { 5, 3, 2, true }, true },
        { "有活动奖励物返回", 0, { 5, 3, 3 }, false },
    };
    for (const Case& one : cases) {
        // The rating is read from the stored defaults, which outlive a case, so each row writes
        // its own and the key is deleted at the end for the sake of other tests.
        vestra::UserDefaults::getInstance()->setIntegerForKey(ratingKey, one.ratedAt);
        EXPECT_EQ(startsNextLevelAtOnce(one.rule, one.win), one.goesOn) << "case " << &one - cases;
    }
    vestra::UserDefaults::getInstance()->deleteValueForKey(ratingKey);
}

class Success : public PhasesFixture {
protected:
    // Leaves page at the reward page, which has a slider only from level 21 on. Call it before
    // pointAt, which places its nodes on that page.
    void winWithVideoButton(int level)
    {
        playAt(level, videoGroup);
        protocol().succeedGame();
        fake("JRQ_成功模块_界面_胜利反馈.quendo").tell("胜利反馈结束");
        page = &fake(level < 21 ? "JRQ_成功模块_界面_奖励结算_无倍数滑动条.quendo" : "JRQ_成功模块_界面_奖励结算.quendo");
    }
    // Puts the boundaries at 100, 200, 300 and 400. A pointer at 250 then stands in the middle
    // zone and pays 5 times, one at 150 pays 3 times.
    void pointAt(float x)
    {
        int place = 0;
        for (const char* boundary : { "1_2", "2_3", "3_4", "4_5" })
            bind(*page, std::string("滑动条位置") + boundary)->setPosition({ static_cast<float>(place += 100), 0 });
        bind(*page, "指针位置")->setPosition({ x, 0 });
    }
    long settlements() const { return timesHostHeard("onSucceedModuleSettled"); }

    FakeScene* page = nullptr;
};

TEST_F(Success, aTutorialLevelLeadsStraightToTheNext)
{
    playAt(3, plainGroup);
    protocol().succeedGame();
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);
    EXPECT_FALSE(isOpen("JRQ_成功模块_界面_胜利反馈.quendo"));
    // This second win is at level 4, the first that shows the victory feedback.
    protocol().succeedGame();
    EXPECT_TRUE(isOpen("JRQ_成功模块_界面_胜利反馈.quendo"));
}

TEST_F(Success, thePlainCoinsAreSettledOnceWhateverIsTapped)
{
    winWithVideoButton(7);
    EXPECT_EQ(page->variable("P-目标关卡数"), "10");
    EXPECT_EQ(page->announce("按钮组").variable("P-关卡数"), "8");
    // Only the first tap counts: the plain 20 coins are paid and no video is asked for.
    for (const char* button : { "完成按钮点击", "完成按钮点击", "广告完成按钮点击", "继续按钮点击" })
        page->tell(button);
    advance(5);
    EXPECT_EQ(settlements(), 1);
    EXPECT_EQ(host.lastOver.rewardCoins, 20);
    EXPECT_TRUE(host.videos.empty());
    EXPECT_EQ(timesHostHeard("showInterAD 0"), 1);
    EXPECT_EQ(timesHostHeard("onGameQuit"), 1);
    EXPECT_FALSE(page->isOpen());
}

TEST_F(Success, aVideoMultipliesByTheZoneAndHoldsTheOtherButton)
{
    winWithVideoButton(21);
    pointAt(250);
    page->tell("广告完成按钮点击");
    page->tell("广告完成按钮点击");
    page->tell("完成按钮点击");
    ASSERT_EQ(host.videos.size(), 1u);
    // The video is still running, so neither the second tap on it nor the plain button may have
    // settled anything. Of its three answers only the first counts.
    advance(3);
    host.videos[0].reward();
    host.videos[0].reward();
    host.videos[0].fail();
    advance(5);
    EXPECT_EQ(settlements(), 1);
    EXPECT_EQ(host.lastOver.rewardCoins, 5 * baseCoins(host.lastOver.hardType));
    EXPECT_TRUE(host.lastOver.isDoubleReward);
}

TEST_F(Success, afterAFailedVideoThePlayerChoosesAgain)
{
    winWithVideoButton(7);
    page->tell("广告完成按钮点击");
    host.videos.at(0).fail();
    EXPECT_TRUE(isOpen("JRQ_成功模块_全屏反馈文本.quendo"));
    page->tell("广告完成按钮点击");
    host.videos.at(1).reward();
    advance(2);
    // Without a slider the video doubles: 2 * 20.
    EXPECT_EQ(host.lastOver.rewardCoins, 40);
}

TEST_F(Success, aVideoThatNeverAnswersFreesTheButtonsAndCannotSettleTheNextWin)
{
    winWithVideoButton(7);
    page->tell("广告完成按钮点击");
    advance(SucceedSystem::videoPatience + 0.1f);
    page->tell("完成按钮点击");
    advance(3);
    ASSERT_EQ(settlements(), 1);

    // The next win is waiting on its page when the old video answers at last. The count must stay
    // at 1, or that reward would have settled the wrong level.
    system->enterGameDirectly();
    protocol().succeedGame();
    fake("JRQ_成功模块_界面_胜利反馈.quendo").tell("胜利反馈结束");
    host.videos.at(0).reward();
    advance(3);
    EXPECT_EQ(settlements(), 1);
}

TEST_F(Success, aChestOpensOnceAndHoldsTheButtonsUntilThen)
{
    winWithVideoButton(10);
    // Too early: the chest is still locked. The tap between unlocking and opening is lost as well,
    // and only the one after the opening settles.
    page->tell("完成按钮点击");
    page->tell("宝箱解锁动画播放完毕");
    page->tell("宝箱解锁动画播放完毕");
    page->tell("完成按钮点击");
    advance(2);
    EXPECT_EQ(timesHostHeard("showRewardCollectAni"), 1);
    EXPECT_EQ(settlements(), 0);

    page->tell("宝箱开启动画播放完毕");
    page->tell("完成按钮点击");
    advance(2);
    EXPECT_EQ(settlements(), 1);
    EXPECT_FALSE(isOpen("JRQ_成功模块_资源栏.quendo"));
}

TEST_F(Success, theMainGroupMultipliesWithoutAVideoAndPlaysOn)
{
    playAt(7);
    protocol().succeedGame();
    advance(0.1f);
    page = &fake("JRQ_成功模块_界面_奖励结算_结合胜利反馈.quendo");
    FakeScene& amount = page->announce("金币节点");
    pointAt(150);
    // Lets the page read the moved pointer: at 150 it pays 3 * 20 = 60.
    advance(0.1f);
    EXPECT_EQ(amount.variable("P-翻倍获取金币数"), "60");

    page->tell("继续按钮点击");
    advance(3);
    EXPECT_EQ(settlements(), 0) << "the coins are still flying";
    fake("rc_发放奖励_组件_金币收集.quendo").tell("金币动画播放完毕");
    advance(1.2f);
    EXPECT_EQ(host.lastOver.rewardCoins, 60);
    // The coins were multiplied without a video, so this is no double reward, and the next level
    // starts without a way home.
    EXPECT_FALSE(host.lastOver.isDoubleReward);
    EXPECT_EQ(timesHostHeard("onGameStart"), 2);
    EXPECT_EQ(timesHostHeard("onGameQuit"), 0);
}

TEST_F(Success, aKillBeforeTheSettlementKeepsTheLevelAndForfeitsTheCoins)
{
    winWithVideoButton(7);
    page->tell("完成按钮点击");
    advance(0.5f);
    // New phases stand in for an app started again after a kill, half a second after the tap and
    // before the settlement.
    launch(createPhases());
    advance(3);
    EXPECT_EQ(system->getLevelID(), 8);
    EXPECT_EQ(settlements(), 0);
}

}
}
