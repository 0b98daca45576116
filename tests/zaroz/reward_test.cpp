/*
 * Checks rewards from the bottom up: the records read from YAML, the sorting of items into
 * batches, the task that waits for what still flies, and whole screens. The screens run on fake
 * scenes, so a test plays the scripts' part itself. It asks for a screen with show(), announces
 * the embedded scenes with announceAll(), and then sends script events with tell(). What the game
 * sets on a scene is read from that scene's log, and what it hears back from `told`. A part has to
 * be announced before its events can count.
 */
#include "src/zaroz/reward/kiv_comp_system.h"
#include "src/zaroz/reward/prop_info_loader.h"
#include "src/zaroz/reward/reward_screens.h"

#include "platform/engine/file/file_utils.h"
#include "tests/support/fake_scenes.h"
#include "tests/support/log_lines.h"

#include "tests/support/stage.h"
#include <gmock/gmock.h>

using namespace kivcomps;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// --- Records ----------------------------------------------------------------------------------------------------------

TEST(PropInfoTest, firstRowOfANameStays)
{
    // The process id in the name keeps test processes that run side by side from writing over each
    // other's file.
    const std::string path = testing::TempDir() + "props_" + std::to_string(getpid()) + ".yaml";
    vestra::FileUtils::getInstance()->writeStringToFile(R"(道具收集组信息:
  - {收集飞行批次: 甲, 收集飞行顺序: 2}
道具基本信息:
  - {道具名: 锤子, plist名: a.plist, 图片名: a.png, 收集飞行批次: 甲, 收集飞行顺序: 5}
  - {道具名: 锤子, plist名: b.plist, 图片名: b.png, 收集飞行批次: 甲, 收集飞行顺序: 6}
  - {道具名: 时间, plist名: c.plist, 图片名: c.png, 数字显示x: true, 收集飞行批次: 没有, 收集飞行顺序: 1}
)",
        path);
    const LogLines log;
    PropInfoLoader props;
    EXPECT_FALSE(props.loadData(path + ".missing"));
    EXPECT_TRUE(props.loadData(path));
    EXPECT_FALSE(props.loadData(path));
    // Two complaints come from the three loads together. The first load still returns true
    // although 锤子 stands in it twice, so a repeated row costs that row and not the file.
    EXPECT_EQ(std::count(log.begin(), log.end(), "[Assert failed] 重复插入"), 2);
    EXPECT_EQ(props.getPropInfo("锤子").pictureName, "a.png");
    // A row without 数字显示x gives 1 here, and a row that has it as true gives 0.
    EXPECT_EQ(props.getPropInfo("锤子").plainCount, 1);
    EXPECT_EQ(props.getPropInfo("时间").plainCount, 0);
    // An unknown name gives an empty record, so callers need no check before they read its fields.
    EXPECT_EQ(props.getPropInfo("没有").pictureName, "");
    // The batch 2 is the number in the group row of 甲, and the order 5 is that of the prop's own
    // first row. The 6 belongs to the row that was dropped.
    EXPECT_EQ(props.getPropCollectPriority("锤子"), std::pair(2, 5));
}

TEST(PropInfoTest, batches)
{
    const auto numbers = [](const RewardItems& items) {
        std::vector<std::pair<int, int>> result;
        for (const auto& item : items)
            result.emplace_back(item.batch, item.order);
        return result;
    };
    // The last two numbers are batch and order. Sorted, they read (2,4), (2,9), (5,1), (7,1).
    // Grouping closes the gaps between batches, so 2, 5, 7 become 1, 2, 3, and counts the order
    // anew within a batch. The plain sort puts the four into batch 1 with the orders 1 to 4.
    const RewardItems items { { {}, 7, 1 }, { {}, 2, 9 }, { {}, 5, 1 }, { {}, 2, 4 } };
    EXPECT_THAT(numbers(PropInfoLoader::groupSortAndAdjustPriorities(items)),
        ElementsAre(std::pair(1, 1), std::pair(1, 2), std::pair(2, 1), std::pair(3, 1)));
    EXPECT_THAT(numbers(PropInfoLoader::sortAndAdjustPriorities(items)),
        ElementsAre(std::pair(1, 1), std::pair(1, 2), std::pair(1, 3), std::pair(1, 4)));
}

TEST(CollectRewardTaskTest, tellsWhenNothingFliesAnyMore)
{
    std::vector<int> messages;
    RCCollectRewardTask task([&](CollectMess mess, const PropRewardData&) { messages.push_back(static_cast<int>(mess)); }, {});
    // One pair added sixteen times counts as one thing to wait for: a single CoinCollectRewardEnd
    // settles it, or the closing 4 below would not come.
    for (int i = 0; i < 16; ++i)
        task.addNotifiObjects("1", "1");
    task.addNotifiObjects("2", "2");
    task.Notification("1", "1", CollectMess::CoinReachCollectEnd, {});
    task.Notification("1", "1", CollectMess::CoinCollectRewardEnd, {});
    // The coins are done, but "2" is still open, so there is no 4 yet.
    EXPECT_THAT(messages, ElementsAre(2, 3));
    task.Notification("2", "2", CollectMess::PropCollectRewardEnd, {});
    // The value 5 adds no message of its own, and after the 4 nothing more is told.
    task.Notification("2", "2", CollectMess(5), {});
    EXPECT_THAT(messages, ElementsAre(2, 3, 1, 4));
}

// --- Screens ----------------------------------------------------------------------------------------------------------

constexpr const char* levelScene = "rc_发放奖励_界面_发放收集_结算宝箱.quendo";
constexpr const char* starScene = "rc_发放奖励_界面_发放收集_星星宝箱.quendo";
constexpr const char* starSceneWithoutVideo = "rc_发放奖励_界面_发放收集_星星宝箱_去除广告按钮.quendo";

// Unlike a real video, the one here ends when the test says so: showVideoAD() puts the reward
// callback into `videos`, and the test calls it later, or twice.
class RewardScreenTest : public Stage, public KivCompSystemDelegate {
protected:
    void SetUp() override
    {
        Stage::SetUp();
        system.setUp({ this });
    }
    void TearDown() override
    {
        // The stage goes first, while the delegate is still set, so that whatever its end sets off
        // can still ask the game.
        Stage::TearDown();
        system.setUp({});
    }

    std::string getVideoAdPageNameByType(int type) override { return "页" + std::to_string(type); }
    bool isHaveVideoAD(const std::string&) override { return hasVideo; }
    void showVideoAD(const std::string&, const std::function<void()>& reward, const std::function<void()>&) override
    {
        videos.push_back(reward);
    }
    bool hasPaid() override { return paid; }
    void trackRewardedAdOpportunity() override { ++opportunities; }

    // Asks for 50 coins and three hammers; what the game hears goes into `told`, after the screen's name.
    void show(const std::string& name, int kind = 1)
    {
        // The fractions and the negative end point are there on purpose: 100.9 and -3.7 reach the
        // scripts as 100 and -3, cut towards zero.
        const std::vector items { system.genCoinsReward(50, "coin.png", "a.plist", { 100.9f, -3.7f }),
            system.genPropsReward(3, false, "hammer.png", "a.plist", { 200, 300 }) };
        const auto tell = [this, name](const std::string& what) { told.push_back(name + what); };
        // The lambdas copy `tell`, and with it the name, because they run long after show() has
        // returned. With nullptr for the page the screen lands in the scene, so tests count the
        // scene's children.
        system.showRewardCollectAni(
            nullptr, kind, items, [=](int times) { tell("领" + std::to_string(times)); }, [=] { tell("币"); },
            [=] { tell("全"); });
    }

    // The scripts announce an embedded scene; what the game does to it is kept.
    static vestra::RefPtr<FakeScene> announce(FakeScene& outer, const std::string& name)
    {
        auto part = vestra::makeRef<FakeScene>();
        // The game hears of a part through the delegate of the scene around it. A part inside a
        // part therefore has to be announced on its direct outer scene, after that one was
        // announced itself.
        outer.callDelegate([&](auto& delegate) { delegate.onNotifyUpdateSubZappetVariables({ &outer, part, name }); });
        return part;
    }
    struct Parts {
        vestra::RefPtr<FakeScene> give, coinIcon, coins, hammer, hammerIcon;
    };
    static Parts announceAll(FakeScene& screen)
    {
        Parts parts;
        // The node numbers follow the order of the items in show(): 1 is the coins, 2 the hammers.
        // Both have a part called 奖励单物品, told apart by the node it is announced in.
        parts.give = announce(screen, "奖励物发放组件");
        parts.coinIcon = announce(*announce(*parts.give, "奖励物动画节点_1"), "奖励单物品");
        parts.coins = announce(*parts.give, "组件_金币收集");
        parts.hammer = announce(*parts.give, "奖励物动画节点_2");
        parts.hammerIcon = announce(*parts.hammer, "奖励单物品");
        return parts;
    }

    KivCompSystem& system = *KivCompSystem::getInstance();
    FakeScenes scenes;
    std::vector<std::string> told;
    std::vector<std::function<void()>> videos;
    bool hasVideo = true, paid = false;
    int opportunities = 0;
};

TEST_F(RewardScreenTest, batchesFlyInGroupsAndTheEndIsToldAfterTheLastOfAll)
{
    // Batch 7 lies beyond the six that fit. It is not counted, which leaves 2 types, and it is not
    // waited for either: the 4 comes once batches 1 and 2 are through.
    const RewardItems items { { .reward = { .count = 50, .isCoin = 1 }, .batch = 1, .order = 1, .endX = 7, .endY = 8 },
        { .reward = { .count = 3 }, .batch = 2, .order = 1 }, { .reward = { .count = 9 }, .batch = 7, .order = 1 } };
    std::vector<int> messages;
    const auto flight = RCollectRewards::create(
        items, [&](CollectMess mess, const PropRewardData&) { messages.push_back(static_cast<int>(mess)); });
    const auto screen = vestra::makeRef<FakeScene>();
    flight->setZappetManager(screen);
    screen->setNotifyDevelopmentDelegate(flight);
    EXPECT_EQ(screen->variable("P-奖励类型数量"), "2") << "there are six batches at most";

    const auto ofCoins = announce(*screen, "收集组件_类型1"), ofProps = announce(*screen, "收集组件_类型2");
    // The order matters: the variables have to be set before 初始化 runs.
    EXPECT_THAT(ofCoins->log, ElementsAre("set P-奖励数量 1", "set P-奖励物类型 金币类型", "run 初始化"));
    EXPECT_EQ(ofProps->variable("P-奖励物类型"), "普通奖励");
    const auto coins = announce(*ofCoins, "组件_金币收集");
    // This coin sits two levels below the scene of its batch and still gets the item's endX of 7.
    const auto coin = announce(*coins, "金币动画节点16");
    EXPECT_EQ(coin->variable("P-收集终点X"), "7");

    // One coin's arrival gives the 2, the end of the whole coin animation the 3. The prop's
    // arrival gives the 1 and, as it was the last thing open, the 4 as well.
    coin->tell("金币到达收集终点");
    coins->tell("金币动画播放完毕");
    EXPECT_THAT(messages, ElementsAre(2, 3));
    announce(*ofProps, "奖励物动画节点_1")->tell("奖励物到达收集终点");
    EXPECT_THAT(messages, ElementsAre(2, 3, 1, 4));
}

TEST_F(RewardScreenTest, showsCollectsAndGoes)
{
    show("A");
    FakeScene& screen = scenes[levelScene];
    EXPECT_THAT(screen.log, ElementsAre("set P-是否有宝箱 是", "set P-收集动画类型 异位收集", "run 初始化", "run 发放奖励界面"));
    const Parts parts = announceAll(screen);
    EXPECT_THAT(parts.give->log, ElementsAre("set P-奖励数量 2", "set P-金币类型位置编号 位置1"));
    EXPECT_THAT(parts.coinIcon->log,
        ElementsAre("set P-类型 金币奖励", "set P-图标名 coin.png", "set P-图标plist a.plist", "set P-奖励数量 50"));
    EXPECT_THAT(parts.coins->log, ElementsAre("set P-金币数量 50", "set P-收集终点X 100", "set P-收集终点Y -3"));
    EXPECT_THAT(parts.hammer->log,
        ElementsAre("set P-奖励物类型 普通奖励", "set P-收集终点X 200", "set P-收集终点Y 300", "set P-金币是否缩小收集 是",
            "run 初始化"));
    EXPECT_EQ(parts.hammerIcon->variable("P-奖励数量"), "x3");
    EXPECT_THAT(announce(screen, "宝箱组件")->log, ElementsAre("set P-宝箱类型 一级宝箱"));

    // The first tap decides. A second claim must not grant again, and the video button must not
    // open a video once the reward is claimed.
    screen.tell("领取按钮被点击");
    screen.tell("领取按钮被点击");
    screen.tell("广告按钮被点击");
    EXPECT_THAT(videos, IsEmpty());
    parts.coins->tell("金币动画播放完毕");
    parts.hammer->tell("奖励物到达收集终点");
    // A repeated arrival of the same prop is ignored, so 全 is told once.
    parts.hammer->tell("奖励物到达收集终点");
    EXPECT_THAT(told, ElementsAre("A领1", "A币", "A全"));
    // At the end the screen is hidden at once but leaves the scene later. Leaving can tell the
    // ends that are still open, so the count of 3 shows that here none was told again.
    EXPECT_FALSE(screen.getRootNode()->getParent()->isVisible());
    advance(3.1f);
    EXPECT_EQ(scene->getChildrenCount(), 0u);
    EXPECT_EQ(told.size(), 3u);
}

TEST_F(RewardScreenTest, videoDoublesOnce)
{
    show("A", 2);
    FakeScene& screen = scenes[starScene];
    const Parts parts = announceAll(screen);
    // A tap without a video ready must not use the button up, or the next tap could not open one.
    hasVideo = false;
    screen.tell("广告按钮被点击");
    EXPECT_THAT(screen.log, Contains("run 广告未准备好"));
    hasVideo = true;
    screen.tell("广告按钮被点击");
    screen.tell("广告按钮被点击");
    ASSERT_EQ(videos.size(), 1u);
    // The reward callback may come twice, yet the doubling happens once: 50 coins become 100 and
    // not 200, three hammers become x6.
    videos[0]();
    videos[0]();
    screen.tell("领取按钮被点击");
    EXPECT_THAT(told, ElementsAre("A领2"));
    EXPECT_EQ(parts.coinIcon->variable("P-奖励数量"), "100");
    EXPECT_EQ(parts.coins->variable("P-金币数量"), "100");
    EXPECT_EQ(parts.hammerIcon->variable("P-奖励数量"), "x6");
    EXPECT_EQ(screen.log.back(), "run 广告后奖励发放");
}

TEST_F(RewardScreenTest, nextScreenWhilePropsStillFly)
{
    show("A");
    const Parts parts = announceAll(scenes[levelScene]);
    // Keeps the scripts of A in hand, since C opens the same file and takes their place in
    // `scenes`.
    const vestra::RefPtr<FakeScene> first(&scenes[levelScene]);
    show("B");
    EXPECT_EQ(scenes.all().size(), 1u) << "one at a time";
    // Until the coins have arrived a new request is dropped, as B was. From then on a new one is
    // let in although the hammers still fly: C makes A tell its 全 early and takes the screen.
    parts.coins->tell("金币动画播放完毕");
    show("C");
    EXPECT_THAT(told, ElementsAre("A币", "A全"));
    EXPECT_EQ(scene->getChildrenCount(), 1u);
    // Late events of A must neither tell anything again nor touch C, so no A领1 appears below.
    parts.hammer->tell("奖励物到达收集终点"); // too late
    first->tell("领取按钮被点击");
    show("D");
    // Long enough for the delayed removal of A, which must not take C away with it.
    advance(4);
    EXPECT_EQ(scene->getChildrenCount(), 1u);

    const Parts next = announceAll(scenes[levelScene]);
    next.coins->tell("金币动画播放完毕");
    next.hammer->tell("奖励物到达收集终点");
    EXPECT_THAT(told, ElementsAre("A币", "A全", "C币", "C全"));
}

TEST_F(RewardScreenTest, rewardsAreNotLostWithTheScreen)
{
    vestra::Node* page = vestra::Node::create();
    scene->addChild(page);
    const std::vector items { system.genCoinsReward(50, "", "", {}) };
    // The size is 1 just at the first end, so the follow-up is asked for once. The system must
    // already be free when it calls this, or the request from inside would be refused.
    const auto end = [this] {
        told.push_back("全");
        if (told.size() == 1)
            show("下一个"); // from inside the end of the one before
    };
    system.showRewardCollectAni(page, 1, items, {}, {}, end);
    // The page takes the screen with it before anything was claimed. The end is told during the
    // removal, and the next screen opens in the scene, outside the lost page.
    page->removeFromParent();
    EXPECT_THAT(told, ElementsAre("全"));
    EXPECT_TRUE(system.isShowingReward());
    scene->removeAllChildren();
    EXPECT_THAT(told, ElementsAre("全", "下一个币", "下一个全"));

    told.clear();
    // Without its file the screen cannot open. Coins and end are told at once, and the system must
    // not stay marked as showing, or it would refuse later requests.
    scenes.remove(levelScene);
    show("坏");
    EXPECT_THAT(told, ElementsAre("坏币", "坏全"));
    EXPECT_FALSE(system.isShowingReward());
}

TEST_F(RewardScreenTest, pageLeftWhenTheCoinsArrive)
{
    vestra::Node* page = vestra::Node::create();
    scene->addChild(page);
    // The screen is destroyed by its own coin callback, and its end opens the next one in the same
    // call. What remains of the first must not clear the mark of the second, so the third request
    // is refused.
    system.showRewardCollectAni(
        page, 1, { system.genCoinsReward(50, "", "", {}) }, {}, [=] { page->removeFromParent(); }, [this] { show("下一个"); });
    const Parts parts = announceAll(scenes[levelScene]);
    parts.coins->tell("金币动画播放完毕");
    EXPECT_TRUE(system.isShowingReward());
    show("再一个");
    EXPECT_THAT(told, IsEmpty()) << "one at a time";
}

TEST_F(RewardScreenTest, payingPlayersAreNotAskedToWatch)
{
    paid = true;
    show("A", 2);
    EXPECT_TRUE(scenes.wasOpened(starSceneWithoutVideo));
    EXPECT_EQ(opportunities, 0);
    scene->removeAllChildren();
    // With this switch on, a paying player gets the scene with the video button after all. It is
    // static and is set back before the checks, so that other tests find it off.
    KivCompSystem::isStarTreasureDoubleClaimEnabled = [] { return true; };
    show("B", 2);
    KivCompSystem::isStarTreasureDoubleClaimEnabled = [] { return false; };
    EXPECT_TRUE(scenes.wasOpened(starScene));
    EXPECT_EQ(system.getVideoAdPageName(), "页2");
    scene->removeAllChildren();
    show("C", 3);
    EXPECT_TRUE(scenes.wasOpened("rc_发放奖励_界面_发放收集_每日任务宝箱.quendo"));
    // Two opportunities, from B and C. The first screen had no video button and did not count.
    EXPECT_EQ(opportunities, 2);
}

TEST_F(RewardScreenTest, otherWaysOfCollecting)
{
    const auto run = [this](CollectType type, const RewardItems& items) {
        const auto loader = CollectLoader::CreateCollectLoader(items, { ETreasureBoxType::NoBox, type, {} });
        if (!loader)
            return std::vector<std::string>();
        // Before LoadLayer() there are no scripts to run. The call must do no harm and must not be
        // made up for later: the exact log below has one run.
        loader->RunAnimation(); // nothing yet
        scene->addChild(loader->LoadLayer("x.quendo"));
        loader->RunAnimation();
        return scenes["x.quendo"].log;
    };
    const PropRewardData coins { "金币", 50, false, "", "", 1 };
    EXPECT_THAT(run(CollectType(0), { { coins } }), IsEmpty());
    EXPECT_THAT(run(CollectType::CoinsCollect, {}), IsEmpty());
    EXPECT_THAT(run(CollectType::CoinsCollect, { { coins } }), Contains("run 金币收集"));
    // Batches 1, 3 and 9 are asked for, and 9 is past the limit of six, which leaves 2 types. The
    // two items of batch 1 share one.
    EXPECT_THAT(run(CollectType::OnlyCollect, { { coins, 1, 1 }, { coins, 1, 2 }, { coins, 3, 1 }, { coins, 9, 1 } }),
        ElementsAre("set P-奖励类型数量 2", "run 初始化", "run 收集动画"));
    EXPECT_THAT(run(CollectType::GrantCollectSamePos, { { coins } }), Contains("set P-收集动画类型 同位收集"));
}

TEST(CollectLoader, onlyTheCoinFlightNeedsAnItem)
{
    EXPECT_FALSE(CollectLoader::CreateCollectLoader({}, { .collectType = CollectType::CoinsCollect }));
    EXPECT_TRUE(CollectLoader::CreateCollectLoader({}, { .collectType = CollectType::GrantCollectSamePos }));
}

}
