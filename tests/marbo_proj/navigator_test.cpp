// The whole application on scenes without pictures.
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/marbo_proj/features/shielded_chain.h"
#include "src/marbo_proj/game/level_host.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/fake_scenes.h"

using namespace z5;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr const char *barFile = "Z5P_导航页模块_底部导航栏.quendo", *ratingFile = "Z5P_评星模块_弹窗_游戏评分.quendo";

// Runs the navigation against fake scenes. They write what the program runs on them into a log,
// and tell() plays the part of a scene that reports something to the program.
struct Navigation : ProjectFixture {
    Navigation()
    {
        // The program gets its two nodes from the bar's scene, so the fake creates them and hands
        // each one over as soon as it is asked. This is arranged before launch(), since
        // isHomeVisible() needs the home node to exist.
        scenes.onRun(barFile, "设置程序节点", [](FakeScene& bar) {
            for (const char* name : { "主页节点", "弹窗节点" }) {
                bar.getRootNode()->addChild(vestra::Node::create(), 0, name);
                bar.tell("设置程序节点", name, bar.getRootNode()->getChildByName(name));
            }
        });
    }
    FakeScene& bar() { return scenes[barFile]; }
    bool isHomeVisible() { return bar().getRootNode()->getChildByName("主页节点")->isVisible(); }
    bool isShieldUp()
    {
        // Searches from the end, because the latest shield call decides: opened and then closed
        // means down. The log must already hold such a line, so this belongs after launch() and
        // not after the log was cleared.
        const auto last
            = std::find_if(bar().log.rbegin(), bar().log.rend(), [](auto& line) { return line.starts_with("run 屏蔽层"); });
        return *last == "run 屏蔽层开启函数";
    }
    // Levels are entered and left by events alone; no board is opened in these tests.
    static void enterLevel() { EventBus::getInstance()->trigger(GamePlayEvent::GameEnter {}); }
    static void quitLevel(const z5GamePlayData& outcome)
    {
        EventBus::getInstance()->trigger(GamePlayEvent::GameQuit { outcome });
    }
    static INavigatorFeature& navigator() { return feature<INavigatorFeature>(); }

    FakeScenes scenes;
};

TEST_F(Navigation, aLevelHidesTheHomeSceneUntilItIsLeft)
{
    launch(5);
    EXPECT_EQ(navigator().getSceneType(), z5SceneType::home);
    EXPECT_FALSE(isShieldUp());
    EXPECT_FALSE(scenes["Z5P_加载模块_界面_loading.quendo"].isOpen());

    enterLevel();
    enterLevel(); // The next level follows without a visit to the home page.
    EXPECT_TRUE(navigator().isInGameScene());
    EXPECT_FALSE(isHomeVisible());
    EXPECT_EQ(bar().variable("P-导航栏状态"), "未开启");
    // Two entries came before. The first quit must already bring the home page back, so entries
    // are not counted, and a second quit must change nothing.
    for (int time = 0; time < 2; ++time) {
        quitLevel({});
        EXPECT_TRUE(isHomeVisible());
        EXPECT_EQ(bar().variable("P-导航栏状态"), "已开启");
    }
}

TEST_F(Navigation, theForegroundChainRunsOnlyOnTheHomeTab)
{
    launch(5);
    // Clears the log first and returns a copy, so the result holds just what this one trip to the
    // background caused.
    const auto comeBack = [this] {
        bar().log.clear();
        vestra::Application::getInstance()->enterBackground();
        vestra::Application::getInstance()->enterForeground();
        return bar().log;
    };
    EXPECT_THAT(comeBack(), ElementsAre("run 屏蔽层开启函数", "run 屏蔽层关闭函数"));
    bar().tell("商店按钮点击");
    EXPECT_THAT(comeBack(), IsEmpty());
    navigator().jumpToTab(z5NavTabType::home);
    // The last comeBack() emptied the log and added nothing, so the jump to the home tab stands
    // here alone.
    EXPECT_THAT(bar().log, ElementsAre("run 切换至主页"));
    EXPECT_THAT(comeBack(), testing::SizeIs(2));
    enterLevel();
    EXPECT_THAT(comeBack(), IsEmpty());
}

TEST_F(Navigation, theSettlementRunsItsTasksInOrderBehindTheShield)
{
    // Level 16 is the first one at which the rating is asked for, and this test needs that page to
    // stop the chain halfway.
    launch(16);
    // Static, because the member functions of the local structs below cannot use automatic
    // variables of the test. It outlives the test for the same reason, hence the clear().
    static std::vector<std::string> steps;
    steps.clear();
    // A task that does nothing but write down its name, so steps shows the order in which the
    // tasks ran.
    static constexpr auto step = [](const char* name) { return instantTask(name, [name] { steps.push_back(name); }); };
    struct Coins : Registered<ICoinFeature> {
        std::optional<Task> createTaskWhenGameQuit(const z5GamePlayData&) override { return step("coins"); }
    } coins;
    struct Guild : Registered<IGuildFeature> {
        std::optional<Task> createGuildTask(int) override { return step("guild"); }
    } guild;
    struct Cards : Registered<ICardFeature> {
        std::optional<Task> createCardGuidance() override { return step("guidance"); }
        std::optional<Task> createCardPreview(bool) override { return step("preview"); }
    } cards;
    Registered<IActvityFeature> noActivities;

    // A lost level must not ask for a rating. Whatever tasks it ran are dropped from steps before
    // the win is looked at.
    quitLevel({ .isFail = true });
    EXPECT_FALSE(scenes.wasOpened(ratingFile));
    steps.clear();
    quitLevel({ .isSucceed = true });
    // The chain stands still here: the rating page is open and the tasks after it must wait, with
    // the shield still up.
    EXPECT_THAT(steps, ElementsAre("coins", "guild"));
    EXPECT_TRUE(isShieldUp() && feature<IMainTabFeature>().isRunGameQuitTasks());
    // Closing the page lets the chain go on. After 0.4 seconds guidance and preview have followed,
    // and the shield is down.
    scenes[ratingFile].tell("成功关闭面板");
    advance(0.4F);
    EXPECT_THAT(steps, ElementsAre("coins", "guild", "guidance", "preview"));
    EXPECT_FALSE(isShieldUp() || feature<IMainTabFeature>().isRunGameQuitTasks() || scenes[ratingFile].isOpen());
    EXPECT_FALSE(feature<IMainTabFeature>().isRunAppDidLaunchTasks());
}

TEST_F(Navigation, theRatingComesEveryFifteenLevelsUntilItIsAnswered)
{
    launch(5);
    std::vector<int> askedAt;
    for (int level = 5; level < 80; ++level) {
        bool isDone = false;
        feature<IGamePlayFeature>().setLevelID(level);
        // When no rating is due, the callback comes within the call and isDone is already true.
        // Otherwise it comes after the page has closed.
        feature<IMainTabFeature>().showRatedStarLayer([&] { isDone = true; });
        if (isDone)
            continue;
        askedAt.push_back(level);
        // Level 46 is the first question above 40 and gets an answer. The ones at 16 and 31 are
        // only closed, so the question returns 15 levels later.
        if (level > 40)
            scenes[ratingFile].tell("提交按钮点击");
        scenes[ratingFile].tell("成功关闭面板");
        advance(0.4F);
        EXPECT_TRUE(isDone);
    }
    // Without the answer at 46, levels 61 and 76 would follow.
    EXPECT_THAT(askedAt, ElementsAre(16, 31, 46));
}

TEST_F(Navigation, aLevelIsSettledOnceAndAWinOnlyWhenItsCoinsAreTaken)
{
    launch(5);
    // Writes down the amount and the placement of each booking in place of changing a balance.
    struct Coins : Registered<ICoinFeature> {
        void addCoin(int count, z5GameEventPlacement placement, bool) override
        {
            booked.push_back({ count, static_cast<int>(placement) });
        }
        std::vector<std::pair<int, int>> booked;
    } coins;
    EventBus& bus = *EventBus::getInstance();
    const z5GamePlayData win { .isSucceed = true, .settleCoins = 40, .isCoinsDoubled = true };
    // Four events lead to two bookings. The win counts 40 and not 80, although isCoinsDoubled is
    // set, so settleCoins is booked as it stands.
    bus.trigger(GamePlayEvent::GameOver { win });
    bus.trigger(GamePlayEvent::SucceedModuleSettled { win });
    bus.trigger(GamePlayEvent::GameOver { { .isFail = true, .isBreak = true } });
    bus.trigger(GamePlayEvent::SucceedModuleSettled {});
    EXPECT_THAT(coins.booked, ElementsAre(std::pair(40, 9), std::pair(0, 8)));
}

TEST_F(Navigation, theRankingsPicturesAreLoadedAheadAndAgainAfterALevel)
{
    const auto isLoaded = [](const char* sheet) { return vestra::Director::getInstance()->getTextureCache()->getTexture(sheet); };
    // Gives a picture up to 1000 steps of 0.05 seconds, 50 seconds in all, and stops at the first
    // step that finds it.
    const auto arrives = [&](const char* sheet) {
        for (int tries = 0; tries < 1000 && !isLoaded(sheet); ++tries)
            advance(0.05F);
        return isLoaded(sheet) != nullptr;
    };
    launch(5);
    enterLevel(); // Before they are due.
    advance(1);
    EXPECT_FALSE(isLoaded("guild_icon.png"));
    quitLevel({});
    EXPECT_TRUE(arrives("guild_personal_icon.png") && arrives("guild_icon.png") && arrives("guild_team_ui.png"));
    // Entering a level lets the loaded picture go again; leaving it has to bring the picture back.
    enterLevel();
    advance(1);
    EXPECT_FALSE(isLoaded("guild_icon.png"));
    quitLevel({});
    EXPECT_TRUE(arrives("guild_icon.png"));
}

TEST_F(Navigation, grantsReachTheBoostersAndNothingElseDoes)
{
    launch(5);
    const auto counts = [] {
        return std::pair(feature<IGamePlayFeature>().getPropCount(z5GameAssetType::hammer),
            feature<IGamePlayFeature>().getPropCount(z5GameAssetType::preDoubleStar));
    };
    const auto [hammers, doubleStars] = counts();
    // Eight grants of 3 each, but the hammers rise by 3 in all. So just one of these numbers
    // reaches them, and none reaches the double stars.
    for (int asset : { 0, 2, 6, 7, 13, 21, 25, 26 })
        grant({ z5GameAssetType { asset }, 3, z5GameEventPlacement::unreported });
    EXPECT_EQ(counts(), std::pair(hammers + 3, doubleStars));
}

TEST_F(Navigation, aPlayerWhoBoughtNoAdsGetsVideosButNoInterstitials)
{
    RecordedAds ads;
    launch(5);
    // The exchange empties the list, so the page shown at the launch does not count in the check
    // at the end.
    EXPECT_THAT(std::exchange(ads.pages, {}), ElementsAre("Before"));
    // Registered after the launch, so the page above still came without the purchase that removes
    // ads.
    struct Activities : Registered<IActvityFeature> {
        bool isNoADs() override { return true; }
        void sendEventForDailyTask(z5GameTaskEventID event, int) override { order += std::to_string(static_cast<int>(event)); }
        std::string order;
    } activities;

    LevelHost host;
    host.showInterAD(z5GameADType::after, {}, {});
    // Neither the interstitial nor this type opens a page; the booster's video is the one entry
    // that is left.
    host.tryShowVideoAD(z5GameADType { 9 }, {}, {}, {});
    host.tryShowVideoAD(z5GameADType::booster, [&] { activities.order += " reward"; }, {}, {});
    ads.succeed();
    EXPECT_THAT(ads.pages, ElementsAre("Item"));
    // The daily task hears of the video before the reward is handed out.
    EXPECT_EQ(activities.order, "8 reward");
}

}
