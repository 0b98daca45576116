// Lives, settings, shop and rewards in the whole game, with its real scenes, played by taps.
#include "app/screen_reader.h"
#include "platform/base/clock.h"
#include "platform/engine/device/audio_engine.h"
#include "src/audio/kiv_wise.h"
#include "src/guild/life_help/refill_popup.h"
#include "src/guild/system/guild_profile_ui.h"
#include "src/guild/system/guild_system.h"
#include "src/kivutils/node_helpers.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_proj/lives/life_system.h"
#include "src/marbo_proj/purchase/purchase_tool.h"
#include "src/marbo_proj/shop/store_adapter.h"
#include "src/marbo_proj/shop/views/shop_page.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/screen_test.h"

#include <fmt/core.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace z5 {
namespace {

// The zero placement. The statistics test below adds 50 coins with it and expects no line for
// them.
constexpr z5GameEventPlacement unreported {};
constexpr const char* livesPopup = "更多生命";

struct Economy : ProjectFixture, ScreenDriver {
    void startAtHome()
    {
        launch(12);
        pass(0.5F);
    }
    void startAgain()
    {
        kill();
        launch();
    }
    static ILifeFeature& lives() { return feature<ILifeFeature>(); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int undos() { return feature<IGamePlayFeature>().getPropCount(z5GameAssetType::hammer); }
    static void loseLives(int count) { lives().addLifeCount(-count, unreported); }
    // Counts all nodes of the scene. Equal counts before and after an effect show that it left no
    // node behind.
    size_t nodeCount()
    {
        size_t count = 0;
        kivutils::iterateNode(scene, [&](vestra::Node*) { ++count; });
        return count;
    }

    // What is stored stays the same in every frame, so one kill at the end stands for a kill in any of them.
    void expectStoredThroughout(float seconds, const std::function<void()>& check)
    {
        // The record is taken before the first frame, so the change under test must already be
        // stored when this is called. With 0 seconds no frame runs, and the kill follows at once.
        const std::string before = stored().getStringForKey("quob_velt_data_center_20241127");
        for (int frames = 0; frames < seconds * 60; ++frames) {
            frame(1 / 60.F);
            ASSERT_EQ(stored().getStringForKey("quob_velt_data_center_20241127"), before) << "frame " << frames;
        }
        // A record that does not exist reads as empty in each frame and would pass the comparison
        // above.
        ASSERT_NE(before, "");
        // The check sees a game launched from the stored data. What a caller does afterwards also
        // happens in this new game.
        startAgain();
        check();
    }
};

// --- Lives ------------------------------------------------------------------------------------------------------------

TEST_F(Economy, lostLevelsCostLivesDownToTheLastAndThenAGiftComes)
{
    startAtHome();
    // Takes the place of the guild, so that the gift in this test does not come from there.
    Registered<IGuildFeature> noGuild;
    RecordedStatistics statistics;
    lives().onGameOver(false, false);
    lives().onGameOver(false, true);
    // Five losses would use up all five lives, but the last one has to stay.
    for (int loss = 0; loss < 5; ++loss)
        lives().onGameOver(true, false);
    EXPECT_EQ(lives().getLifeCount(), 1);
    EXPECT_THAT(statistics.lines, IsSupersetOf({ "at 12 item 11:-1", "at 13 item 11:-1" }));

    pass(0.1F);
    // The scheduler is moved on in two large steps. After about 119 seconds there must be no gift
    // yet, and after about 241 there must be one.
    director->getScheduler()->update(119);
    EXPECT_EQ(lives().getLifeInfo().donatedLives, 0);
    director->getScheduler()->update(122);
    const int gift = lives().getLifeInfo().donatedLives;
    // The gift may be one life or two, so its size is read once and used in the sum after the
    // claim.
    EXPECT_THAT(gift, testing::AnyOf(1, 2));
    press("主页生命栏被点击");
    press("游戏外免费生命按钮被点击");
    EXPECT_TRUE(closes(livesPopup));
    EXPECT_EQ(lives().getLifeCount(), 1 + gift);
    EXPECT_EQ(lives().getLifeInfo().donatedLives, 0);
}

TEST_F(Economy, theGuildsGiftsComeFirstAndOnlyMissingLivesAreTaken)
{
    startAtHome();
    struct Guild : Registered<IGuildFeature> {
        int getDonateLifeCounts() override { return waiting; }
        void receiveHelpCounts(int count) override { waiting -= count; }
        int waiting = 5;
    } guild;
    // Two of five lives are left and the guild holds five gifts. Three fill the gap, and the other
    // two must stay with the guild.
    loseLives(3);
    press("主页生命栏被点击");
    press("游戏外免费生命按钮被点击");
    EXPECT_TRUE(closes(livesPopup));
    EXPECT_EQ(lives().getLifeCount(), 5);
    EXPECT_EQ(guild.waiting, 2);
}

// The guild stores at once that its lives are taken, and a kill may follow in the same moment.
TEST_F(Economy, giftedLivesAreStoredBeforeTheGuildCountsThemAsTaken)
{
    startAtHome();
    static constexpr const char* record = "quob_velt_data_center_20241127";
    struct Guild : Registered<IGuildFeature> {
        int getDonateLifeCounts() override { return 5; }
        // Keeps the record exactly as it is stored when the guild hears that the lives are taken.
        // Putting it back after the kill stands for a kill at this very moment.
        void receiveHelpCounts(int) override { atTheKill = stored().getStringForKey(record); }
        std::string atTheKill;
    } guild;
    loseLives(3);
    press("主页生命栏被点击");
    press("游戏外免费生命按钮被点击");
    kill();
    stored().setStringForKey(record, guild.atTheKill);
    launch();
    EXPECT_EQ(lives().getLifeCount(), 5);
}

TEST_F(Economy, aRefillCostsItsPriceOrLeadsToTheShop)
{
    startAtHome();
    press("主页生命栏被点击");
    EXPECT_TRUE(shows("lives_are_full"));
    // The first refill takes 900 of the 1000 coins. The second finds only 100, so it has to lead
    // to the shop and leave coins and lives as they are.
    for (const char* outcome : { "lives_full", "shop_interface" }) {
        loseLives(3);
        press("主页生命栏被点击");
        press("金币购买生命按钮被点击");
        EXPECT_TRUE(shows(outcome));
        EXPECT_EQ(coins(), 100);
    }
    EXPECT_EQ(lives().getLifeCount(), 2);

    press("$ 4.99"); // Its unlimited lives leave nothing to refill.
    press("reward_take");
    EXPECT_TRUE(closes("shop_interface"));
    press("金币购买生命按钮被点击");
    EXPECT_TRUE(closes(livesPopup));
    EXPECT_TRUE(shows("lives_are_full"));
    // The bundle adds 2500 coins to the 100 that were left. The refill button is pressed once more
    // after it and must take none of them.
    EXPECT_EQ(coins(), 2600);
}

TEST_F(Economy, livesThatHaveComeBackMeanwhileLetThePlayerInForNothing)
{
    startAtHome();
    // The record starts with no lives at all, so the button leads to the popup instead of into the
    // level.
    z5DataCenter::getInstance()->lifeData->initWithData(R"({"currentCounts": 0, "nextLifeTime": 1e12})");
    press("关卡进入按钮点击");
    ASSERT_TRUE(shows("no_lives_title"));
    EXPECT_TRUE(shows("no_lives_next"));
    // Five lives at thirty minutes each, so all of them come back while the popup is open. The
    // purchase button must then let the player in without charging.
    os::clock::shiftWall(5 * 30 * 60);
    pass(1);
    EXPECT_TRUE(shows("lives_are_full") && !shows("no_lives_next"));
    press("生命购买按钮点击");
    EXPECT_TRUE(closes("no_lives_title"));
    pass(3);
    EXPECT_TRUE(feature<INavigatorFeature>().isInGameScene());
    EXPECT_EQ(coins(), 1000);
}

TEST_F(Economy, theTeamsRefillTakesCoinsOnlyForMissingLives)
{
    startAtHome();
    loseLives(3);
    // With 2000 coins a second refill could be paid for, so a wrong charge would show. One refill
    // leaves 1100, and the second press must leave that as it is.
    feature<ICoinFeature>().addCoin(1000, unreported, false);
    guild::RefillPopup popup(*guild::GuildDirector::getDirector()->profileUI, [] {});
    popup.open(guild::RefillPopup::Place::Home);
    press("lives_refill");
    EXPECT_EQ(lives().getLifeCount(), 5);
    press("lives_refill");
    EXPECT_TRUE(shows("Your lives are full."));
    EXPECT_EQ(coins(), 1100);
}

// One life takes thirty minutes to return. The clock is moved to a few seconds before that, so the
// popup is seen to reach the end of the count, and the bar is looked at after it closes.
TEST_F(Economy, barAndPopupCountDownUntilTheLifeIsBack)
{
    startAtHome();
    loseLives(1);
    EXPECT_TRUE(shows("29:58"));
    press("主页生命栏被点击");
    os::clock::shiftWall(30 * 60 - 6);
    EXPECT_TRUE(shows("00:01"));
    EXPECT_TRUE(shows("lives_are_full"));
    press("关闭按钮");
    EXPECT_TRUE(closes(livesPopup));
    EXPECT_TRUE(shows("lives_full"));
    EXPECT_EQ(coins(), 1000);
}

TEST_F(Economy, aGroupWithoutLivesHasNoBarAndLosesNone)
{
    int group = 1;
    // The search has no upper limit and relies on a group with this layout. The catalogue test
    // expects one among the first 90.
    while (KivABTest(group).getTemplateType() != 2)
        ++group;
    joinGroup(group);
    startAtHome();
    lives().onGameOver(true, false);
    EXPECT_EQ(lives().getLifeCount(), 5);
    EXPECT_TRUE(closes("生命栏"));
    // The same bundle still sells here, and its 2500 coins raise the 1000 to 3500.
    press("商店按钮");
    press("$ 4.99");
    press("reward_take");
    EXPECT_TRUE(closes("shop_buy_success_3"));
    EXPECT_EQ(coins(), 3500);
}

// --- Settings ---------------------------------------------------------------------------------------------------------

TEST_F(Economy, everySwitchFlipsAndIsFoundAgain)
{
    int group = 1;
    // The switch for vibration is part of this test, so it looks for a group that has click
    // vibration.
    while (!KivABTest(group).isClickVibration())
        ++group;
    joinGroup(group);
    startAtHome();
    // Three buttons change four values, since the audio engine has a state of its own. The
    // instance is fetched on each call, so no reference is kept across a restart.
    const auto switches = [] {
        const KivWise& sound = *KivWise::getInstance();
        return std::array { sound.isBGMEnable(), sound.isSFXEnable(), sound.isVibrateEnable(), vestra::AudioEngine::isEnabled() };
    };
    auto expected = switches();
    // The first round flips all values and the second flips them back, so both states have to
    // survive a restart.
    for (int round = 0; round < 2; ++round) {
        press("设置页面进入");
        for (const char* button : { "切换音乐", "切换声音", "切换震动" })
            press(button);
        press("关闭按钮");
        EXPECT_TRUE(closes("游戏设置"));
        for (bool& isOn : expected)
            isOn = !isOn;
        EXPECT_EQ(switches(), expected);
        startAgain();
        EXPECT_EQ(switches(), expected);
    }
}

// The guild here records what reaches it: one tap must turn the chat off and the other must ask to
// leave the team.
TEST_F(Economy, theTeamsSettingsReachTheGuild)
{
    startAtHome();
    struct Guild : Registered<IGuildFeature> {
        bool isInGuild() override { return true; }
        bool isChatOn() override { return chat; }
        void changeChatMode() override { chat = !chat; }
        void showLeaveTeamView() override { isLeaving = true; }
        bool chat = true, isLeaving = false;
    } guild;
    press("设置页面进入");
    press("点击Chat");
    press("点击LeaveTeam");
    EXPECT_TRUE(closes("游戏设置"));
    EXPECT_TRUE(guild.isLeaving && !guild.chat);
}

TEST_F(Economy, withoutATabBarThePlayerStaysHomeAndCanOnlyLeaveTheTeam)
{
    joinGroup(23);
    startAtHome();
    struct Guild : Registered<IGuildFeature> {
        bool isInGuild() override { return isMember; }
        bool isChatOn() override { return true; }
        bool isCanChangeUserName() override { return true; }
        bool isMember = true;
    } guild;
    // A member is offered the way out of the team and others are not. Neither sees the chat switch
    // nor the search for a team.
    for (const bool isMember : { true, false }) {
        guild.isMember = isMember;
        press("设置页面进入");
        EXPECT_TRUE(shows("settings_rename"));
        EXPECT_EQ(screen_reader::shows("settings_leave_team"), isMember);
        EXPECT_FALSE(screen_reader::shows("settings_chat") || screen_reader::shows("settings_find_team"));
        press("关闭按钮");
        EXPECT_TRUE(closes("游戏设置"));
    }
    // None of these jumps may do anything in this group. The button for the level can be pressed
    // afterwards only if the player is still at home.
    for (const z5NavTabType tab : { z5NavTabType::shop, z5NavTabType::rank, z5NavTabType::guild, z5NavTabType::cards })
        feature<INavigatorFeature>().jumpToTab(tab);
    press("关卡进入按钮点击");
}

// --- The shop ---------------------------------------------------------------------------------------------------------

TEST_F(Economy, theStarterBundleFliesHomeAndLeavesTheShop)
{
    startAtHome();
    const int undosBefore = undos();
    press("点商店");
    EXPECT_TRUE(shows("shop_starter"));
    press("点主页");
    // Counted at home before the shop opens, so that the shop, its popup and all that flies must
    // be gone when the count is repeated.
    const size_t nodesBefore = nodeCount();
    feature<IAPStoreFeature>().showPurchaseLayer();
    pass(1);
    tap({ 870, director->getWindowSize().height - 760 }); // The price of the first row.
    EXPECT_TRUE(shows("shop_buy_success_4"));
    press("reward_take");
    EXPECT_TRUE(shows("+2000"));
    EXPECT_TRUE(closes("shop_buy_success"));
    pass(1.5F);
    EXPECT_EQ(nodeCount(), nodesBefore);
    EXPECT_EQ(coins(), 3000);
    EXPECT_EQ(undos(), undosBefore + 1);
    // The bundle holds an hour of unlimited lives. The tolerance covers the seconds that pass
    // while the reward is shown.
    EXPECT_NEAR(lives().getLifeSeconds(), 3600, 15);

    press("点商店");
    EXPECT_TRUE(shows("shop_mixer"));
    press("shop_more");
    EXPECT_TRUE(shows("shop_brewer"));
    // A one-time bundle that has been bought must also be missing from the full list behind
    // "shop_more".
    EXPECT_TRUE(closes("shop_starter"));
}

TEST_F(Economy, aPurchaseIsStoredWholeBeforeItIsShown)
{
    // With 0 seconds the game is killed right after the purchase, before the reward is taken. With
    // 4 seconds the reward is taken first and the record is compared over 240 frames.
    for (const float seconds : { 0.F, 4.F }) {
        // Each round needs a new player, or the coins and the total paid would add up over both.
        becomeNewPlayer();
        startAtHome();
        const int undosBefore = undos();
        press("点商店");
        press("$ 4.99");
        if (seconds > 0)
            press("reward_take");
        expectStoredThroughout(seconds, [&] {
            EXPECT_EQ(coins(), 3500);
            EXPECT_EQ(undos(), undosBefore + 1);
            EXPECT_GT(lives().getLifeSeconds(), 3500);
            EXPECT_FLOAT_EQ(z5DataCenter::getInstance()->getTotalPay(), 4.99F);
        });
    }
}

TEST_F(Economy, aHiddenShopTakesNoTapsAndAClosedOneIsNotHiddenAgain)
{
    startAtHome();
    vestra::Node* parent = vestra::Node::create();
    scene->addChild(parent, 1);
    feature<IAPStoreFeature>().showPurchaseLayerOn(parent);
    pass(1);
    // The reference keeps the page alive after quit(), so the test can still ask it whether it is
    // showing and try to hide it again.
    const vestra::RefPtr page = dynamic_cast<IAPCtlShopUI*>(parent->getChildren().front().get());
    page->hide();
    // The tap goes to the place where a visible page has its price, so a hidden page that still
    // took taps would sell something.
    tap({ 870, director->getWindowSize().height - 760 }); // The price of the first row.
    pass(1);
    EXPECT_EQ(coins(), 1000);
    page->quit();
    pass(2);
    EXPECT_FALSE(page->isShowing());
    page->hide();
}

TEST_F(Economy, theLivesKeepTheirRecordWhenTheirControlEnds)
{
    startAtHome();
    loseLives(3);
    press("主页生命栏被点击");
    ASSERT_TRUE(shows(livesPopup));
    // The control is destroyed while its popup is open. The popup has to close with it, and the
    // two lives left must still be there when the feature is asked again.
    LifeSystem::destroyInstance();
    EXPECT_TRUE(closes(livesPopup));
    pass(1);
    EXPECT_EQ(lives().getLifeCount(), 2);
}

TEST_F(Economy, aSlowStoreMayRefuseOrAnswerAfterTheShopHasClosed)
{
    startAtHome();
    // This store keeps the callback instead of calling it, so the test decides when the answer
    // comes and what it is.
    struct Store : Registered<IBillingService> {
        void purchase(const std::string&, std::function<void(bool)> done) override { answer = std::move(done); }
        std::function<void(bool)> answer;
    } store;
    vestra::Node* parent = vestra::Node::create();
    scene->addChild(parent, 1);
    feature<IAPStoreFeature>().showPurchaseLayerOn(parent);
    press("$ 4.99");
    store.answer(false);
    EXPECT_EQ(coins(), 1000);
    press("$ 4.99");
    // The page goes away with its parent before the store answers. The purchase must still be
    // granted and the player thanked, so the answer may not depend on the page.
    parent->removeFromParent();
    pass(0.1F);
    store.answer(true);
    EXPECT_TRUE(shows("shop_thanks"));
    EXPECT_EQ(coins(), 3500);
}

// Inside a level, taking the reward has to close both the success popup and the shop, and the
// coins must have arrived all the same.
TEST_F(Economy, inALevelTheShopOpensAboveTheBoardAndNothingFlies)
{
    startAtHome();
    press("关卡进入按钮点击");
    pass(3);
    ASSERT_TRUE(feature<INavigatorFeature>().isInGameScene());
    feature<IAPStoreFeature>().showPurchaseLayer();
    press("$ 4.99");
    press("reward_take");
    EXPECT_TRUE(closes("shop_buy_success"));
    EXPECT_TRUE(closes("shop_interface"));
    EXPECT_EQ(coins(), 3500);
}

TEST_F(Economy, theBannerTurnsItsPagesAndChoosesAgainAfterAPurchase)
{
    startAtHome();
    vestra::Node* place = vestra::Node::create();
    place->setPosition(540, 1000);
    scene->addChild(place, 1);
    feature<IAPStoreFeature>().showPurchaseBanner(place, {}, 0);
    const auto swipe = [this] {
        // A drag that begins on the button may not count as a press. The coins are still 1000
        // after two swipes.
        drag({ 870, 890 }, { 600, 890 }); // It begins on the price.
        letGo({ 600, 890 });
        pass(0.5F);
    };
    swipe();
    swipe();
    EXPECT_EQ(coins(), 1000);
    press("点击购买");
    EXPECT_EQ(coins(), 6000);
    press("reward_take");
    EXPECT_TRUE(closes("shop_buy_success"));
    // After the purchase the banner has chosen its offers anew, and one swipe is enough to reach
    // the brewer bundle.
    swipe();
    EXPECT_TRUE(shows("shop_brewer"));
}

TEST_F(Economy, aOneTimeBundleLeavesTheBannerWhereverItIsBought)
{
    startAtHome();
    feature<IAPStoreFeature>().showPurchaseBanner(scene, {}, 0);
    EXPECT_TRUE(shows("shop_starter"));
    // The purchase goes straight to the store and not through the banner, which must drop the
    // bundle nonetheless.
    dynamic_cast<z5StoreAdapter&>(feature<IAPStoreFeature>()).startPurchase("hobbenklaud.7", nullptr, [](bool) {});
    EXPECT_TRUE(closes("shop_starter"));
}

TEST_F(Economy, coinsAreReportedByWhereTheyComeAndGo)
{
    startAtHome();
    RecordedStatistics statistics;
    auto& store = dynamic_cast<z5StoreAdapter&>(feature<IAPStoreFeature>());
    store.onGameCoinApplyByAD(100);
    store.onGameCoinApplyByFree(10);
    feature<ICoinFeature>().addCoin(50, unreported, true);
    feature<ICoinFeature>().addCoin(-20, z5GameEventPlacement::container, false);
    feature<ICoinFeature>().addCoin(-30, z5GameEventPlacement::inLevel, false);
    // The list must match in full and in order. An ad is counted as spent beside its coins, each
    // expense is followed by a counter, and the 50 unreported coins leave no trace.
    EXPECT_THAT(statistics.lines,
        ElementsAre("at -504 item 1:100 10:-1", "at -502 item 1:10", "at 16 item 1:-20", "counter 16 = 1", "at 3 item 1:-30",
            "counter 20 = 1"));
    // 1000 + 100 + 10 + 50 - 20 - 30 = 1110.
    EXPECT_TRUE(shows("1110"));
}

// --- Rewards ----------------------------------------------------------------------------------------------------------

TEST_F(Economy, theCoinsOfAWinAreStoredWhileTheBarStillWaitsForThem)
{
    startAtHome();
    const z5GamePlayData win { .isSucceed = true, .settleCoins = 40 };
    for (const float seconds : { 0.F, 1.5F, 3.F }) {
        // Each round ends with a restart that keeps the coins, so the rounds begin with 1000, 1040
        // and 1080.
        const int before = coins();
        EventBus::getInstance()->trigger(GamePlayEvent::SucceedModuleSettled { win });
        EventBus::getInstance()->trigger(GamePlayEvent::GameQuit { win });
        // The bar still shows the old sum, while the 40 coins must already be in the stored
        // record.
        EXPECT_TRUE(shows(std::to_string(before)));
        expectStoredThroughout(seconds, [&] { EXPECT_EQ(coins(), before + 40); });
    }
    EventBus::getInstance()->trigger(GamePlayEvent::SucceedModuleSettled { win });
    EventBus::getInstance()->trigger(GamePlayEvent::GameQuit { win });
    // Three wins in the loop and this one make 1000 + 4 * 40 = 1160, and this time the bar is
    // allowed to catch up.
    EXPECT_TRUE(shows("1160"));
}

TEST_F(Economy, aChestIsGrantedOnceAtItsClaim)
{
    startAtHome();
    RecordedAds ads;
    RecordedStatistics statistics;
    std::string log;
    const CollectCallbacks callbacks {
        .claimed = [&](bool doubled) { log += fmt::format("claimed {} with {}, ", doubled, coins()); },
        .finished = [&] { log += "finished"; },
        .staged = [&] { log += "staged, "; },
    };
    const int undosBefore = undos();
    feature<IMainTabFeature>().showRewardCollectAni_Default(z5GameEventPlacement { 304 }, nullptr, { { "锤子", 2 } }, callbacks);
    press("reward_double");
    ASSERT_THAT(ads.pages, ElementsAre("StarReward"));
    // Nothing is paid while the ad is still running.
    EXPECT_EQ(coins(), 1000);
    ads.succeed();
    pass(6);
    EXPECT_EQ(log, "claimed true with 1100, staged, finished");
    // Doubling turns the two tools into four, and the claim with the ad also brings 100 coins.
    EXPECT_EQ(undos(), undosBefore + 4);
    EXPECT_THAT(statistics.lines, Contains("at 305 item 1:100"));

    for (const float seconds : { 0.F, 4.F }) {
        const int before = coins(), undosHeld = undos();
        // Two entries of the same kind must add up, 10 + 20 = 30 coins, and be stored together
        // with the tool as soon as the reward is taken.
        feature<IMainTabFeature>().showRewardCollectAni_Complex(z5GameEventPlacement::successChest, nullptr,
            { { z5GameAssetType::coin, 10 }, { z5GameAssetType::coin, 20 }, { z5GameAssetType::hammer, 1 } }, {});
        press("reward_take");
        expectStoredThroughout(seconds, [&] {
            EXPECT_EQ(coins(), before + 30);
            EXPECT_EQ(undos(), undosHeld + 1);
        });
    }
}

// Three flights start in the same frame. They arrive in the reverse order of their start, each
// reports once, and the scene ends with as many nodes as before.
TEST_F(Economy, flightsAtTheSameTimeAllArriveAndLeaveNothingBehind)
{
    startAtHome();
    const size_t nodesBefore = nodeCount();
    std::vector<std::string> arrivals;
    IMainTabFeature& home = feature<IMainTabFeature>();
    home.flyCoin({ .start = { 500, 900 }, .count = 500, .done = [&] { arrivals.push_back("many"); } });
    home.flyCoin({ .start = { 300, 900 }, .count = 99, .done = [&] { arrivals.push_back("few"); } });
    home.flyProps(
        { .name = "生命", .start = { 500, 900 }, .seconds = 1800, .arrived = [&](auto& name) { arrivals.push_back(name); } });
    // The flight of 1800 seconds of lives is labelled in minutes, 1800 / 60 = 30.
    EXPECT_TRUE(shows("30"));
    pass(4.5F);
    EXPECT_THAT(arrivals, ElementsAre("生命", "few", "many"));
    EXPECT_EQ(nodeCount(), nodesBefore);
}

}
}
