// The card collection in the whole game, by taps.
#include "app/screen_reader.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/file/file_utils.h"
#include "platform/store/batch.h"
#include "src/activity_lib/cards/parts/group_cell.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "tests/engine/temporary_folder.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

using actlib::DrawCardHelper;
using actlib::MergeCardUserData;

// The fixture sees the cards from two sides. cards() is the system inside the running game, while
// saved() builds a new MergeCardUserData on each call, so a test can also use it before the
// launch.
class CardScreens : public PlayedProject {
protected:
    static actlib::MergeCardSystem& cards() { return dynamic_cast<z5CardTab&>(feature<ICardFeature>()).getCardSystem(); }
    static MergeCardUserData saved() { return MergeCardUserData(z5CardTab::files.userData); }
    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int copiesSaved()
    {
        const MergeCardUserData player = saved();
        int copies = 0;
        // Counts copies, duplicates included, over six groups of nine cards. The running number
        // gives both parts: 0 is card 1 of group 1, 10 is card 2 of group 2, and 53 is card 9 of
        // group 6.
        for (int card = 0; card < 54; ++card)
            copies += player.getCardCount(card / 9 + 1, card % 9 + 1);
        return copies;
    }

    static std::vector<std::string> textsInTheChoice()
    {
        std::vector<std::string> found;
        for (const screen_reader::Text& shown : screen_reader::texts()) {
            // A text belongs to the choice if one of its ancestors is a GroupCell, so each parent
            // up to the root is tried. The same words elsewhere on the screen are left out.
            for (vestra::Node* node = shown.node; node; node = node->getParent()) {
                if (dynamic_cast<actlib::GroupCell*>(node))
                    found.push_back(shown.text);
            }
        }
        return found;
    }

    void start()
    {
        // This comes before the launch, so that the game already finds the guidance done and the
        // tests can go straight to the tab.
        saved().setShowFirstGuidance(true);
        launch(z5CardTab::unlockLevel);
    }
    // Adds cards directly, without a pack. An id that is repeated gives a duplicate: { 1, 1, 2 }
    // leaves two copies of card 1 and one of card 2.
    static void give(int group, std::initializer_list<int> ids = { 1, 2, 3, 4, 5, 6, 7, 8, 9 })
    {
        for (const int id : ids)
            cards().addSomeCards(group, id);
    }
    void openTab()
    {
        feature<INavigatorFeature>().jumpToTab(z5NavTabType::cards);
        pass(0.6F);
    }
};

TEST_F(CardScreens, theTabIsLockedUntilTheGuidanceLeadsIntoIt)
{
    launch(z5CardTab::unlockLevel - 1);
    openTab();
    EXPECT_TRUE(shows("from level 41"));
    EXPECT_FALSE(screen_reader::shows("mc_卡牌界面_主界面"));
    press("点主页");
    goOnTo(z5CardTab::unlockLevel - 1);
    solve();
    // After the win, other panels may stand before the invitation, so whichever of their buttons
    // is there gets pressed. The search gives up after 120 looks of a quarter second, which is 30
    // seconds of game time.
    for (int look = 0; look < 120 && !screen_reader::shows("cards_invite"); ++look) {
        pressIfThere({ "close_ad", "reward_take", "完成", "领取按钮", "关闭面板" });
        pass(0.25F);
    }
    press("go");
    EXPECT_TRUE(shows("cards_here"));
    press("继续按钮");
    press("cards_next");
    press("cards_next");
    // The flag has to wait for the last button. A player who leaves the game before that has not
    // yet finished the guidance.
    EXPECT_FALSE(saved().getShowFirstGuidance());
    press("got_it");
    EXPECT_TRUE(shows("0/54"));
    EXPECT_TRUE(saved().getShowFirstGuidance());
}

TEST_F(CardScreens, packsOpenOneAfterAnotherAndEveryCallerHearsOnce)
{
    start();
    grant({ z5GameAssetType::fourStarPack, 1, {} });
    grant({ z5GameAssetType::oneStarPack, 2, {} });
    EXPECT_FALSE(screen_reader::shows("开包界面"));
    // Both callers ask while three packs are waiting. Neither may hear anything after the first or
    // second pack, and the third must answer both, which takes the count from 0 to 2.
    int calls = 0;
    feature<ICardFeature>().popupStashCardPack([&] { ++calls; });
    feature<ICardFeature>().popupStashCardPack([&] { ++calls; });
    openPack();
    openPack();
    EXPECT_EQ(calls, 0);
    openPack();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(copiesSaved(), 10);

    // Entering a level in the middle of an opening must still answer the caller, once. Of the two
    // packs granted here one has left the stash by then, and the other stays for later.
    grant({ z5GameAssetType::oneStarPack, 2, {} });
    feature<ICardFeature>().popupStashCardPack([&] { ++calls; });
    feature<IGamePlayFeature>().tryEnterGame();
    pass(3);
    EXPECT_EQ(calls, 3) << "a level ends the opening";
    EXPECT_EQ(DrawCardHelper::getStashCardCounts(), 1);
}

TEST_F(CardScreens, theAlbumTurnsAndShowsACard)
{
    start();
    give(1, { 1, 1, 2, 5, 8, 9 });
    give(2, { 3 });
    openTab();
    press("Deep Sea");
    EXPECT_TRUE(shows("1/6"));
    // Looking at a page clears the new marks of that page alone: card 9 of group 1 loses its mark
    // here, while card 3 of group 2 keeps its own until the swipe brings up page 2.
    EXPECT_FALSE(saved().getIsCardNew(1, 9));
    EXPECT_TRUE(saved().getIsCardNew(2, 3));

    press("按钮9");
    EXPECT_TRUE(shows("展示界面"));
    press("关闭卡牌");
    EXPECT_TRUE(closes("展示界面"));
    // The drag runs 700 units to the left, from x 840 to x 140, across the cards. It must turn the
    // page without opening the card on which it began.
    const vestra::Vec2 middle(540, 900);
    drag(middle + vestra::Vec2(300, 0), middle - vestra::Vec2(400, 0));
    letGo(middle - vestra::Vec2(400, 0));
    EXPECT_TRUE(shows("2/6"));
    pass(1);
    EXPECT_FALSE(screen_reader::shows("展示界面")) << "a swipe is no tap";
    EXPECT_FALSE(saved().getIsCardNew(2, 3));
    press("左翻页");
    EXPECT_TRUE(shows("1/6"));
    press("关闭按钮");
    EXPECT_TRUE(closes("合集"));
}

TEST_F(CardScreens, theStarStoreTakesDuplicatesForAChest)
{
    start();
    // Card 9 of group 1 is missing, so no finished group can add its reward to the coins. The 24
    // copies are of 9 different cards, which leaves 15 duplicates to trade.
    give(1, { 1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 8 });
    give(2, { 9, 9, 9, 9, 9, 9, 9, 9 });
    openTab();
    const int before = coins();
    press("点击星星小铺");
    press("高级宝箱");
    EXPECT_TRUE(shows("200"));
    press("全屏按钮");
    press("100");
    EXPECT_TRUE(shows("You need more duplicates"));
    press("50");
    EXPECT_TRUE(shows("worth 52 stars"));
    press("cards_trade");
    EXPECT_EQ(coins(), before + 100);
    // All 15 duplicates are gone and three new cards have come, 9 + 3 = 12. The count is taken
    // before the pack is opened, so its cards must be stored by the time the player taps it.
    EXPECT_EQ(copiesSaved(), 9 + 3);
    openPack();
}

TEST_F(CardScreens, aWildCardCompletesTheAlbumWhichCanThenBeUpgraded)
{
    // The first five groups are marked as claimed before the launch, so their rewards are not paid
    // during the test. With 8 cards of group 6 the album stands at 53 of 54, and one wild card
    // fills the gap.
    MergeCardUserData player = saved();
    for (int group = 1; group <= 5; ++group)
        player.setGroupHasClaimed(group);
    start();
    for (int group = 1; group <= 5; ++group)
        give(group);
    give(6, { 1, 2, 3, 4, 5, 6, 7, 8 });
    grant({ z5GameAssetType::wildCard, 1, {} });
    const int before = coins();
    openTab();
    press("got_it");
    EXPECT_TRUE(shows("cards_upgrade_soon"));
    press("got_it");

    press("点击万能卡");
    press("cards_choose");
    press("打勾");
    EXPECT_TRUE(shows("Whale"));
    for (int swipe = 0; swipe < 9; ++swipe) { // The rows that come into view reuse the cells of those that have left.
        drag({ 540, 500 }, { 540, 1600 });
        letGo({ 540, 1600 });
        pass(0.3F);
    }
    // The title of the first group must have scrolled away. A reused cell that kept its old text
    // would still show it here.
    EXPECT_THAT(textsInTheChoice(), testing::Contains("Honey"));
    EXPECT_THAT(textsInTheChoice(), testing::Not(testing::Contains("Deep Sea")));
    press("打勾");
    press("卡牌按钮");
    press("cards_trade");
    EXPECT_TRUE(shows("Spend a wild card"));
    press("确认");
    press("reward_take");
    EXPECT_TRUE(shows("卡组完成_奖励界面"));
    press("reward_take");
    EXPECT_TRUE(shows("卡册完成_奖励界面"));
    press("reward_take");
    press("got_it");
    // The rewards for the group and for the album are shown one after the other and pay 2200 coins
    // together.
    EXPECT_EQ(coins(), before + 200 + 2000);
    press("关闭按钮");
    EXPECT_TRUE(shows("Wild cards: 2"));
    press("关闭按钮");

    press("点击升级");
    EXPECT_TRUE(shows("Your cards and stars go")) << "the question tells all that the answer costs";
    press("回答");
    EXPECT_TRUE(shows("0/54"));
    EXPECT_TRUE(shows("3000"));
    // The single wild card was spent on the exchange, so these two came with the rewards. The
    // upgrade empties the album but leaves them to the player.
    EXPECT_EQ(saved().getPreiumCardCounts(), 2);
}

TEST_F(CardScreens, boughtPacksOpenWhenThePlayerComesBackToTheTab)
{
    start();
    openTab();
    feature<INavigatorFeature>().jumpToTab(z5NavTabType::shop);
    press("shop_more");
    pass(1);
    for (int swipe = 0; swipe < 10 && !screen_reader::findButton("$ 24.99"); ++swipe) {
        drag({ 540, 600 }, { 540, 1100 }, 5, 0.2F);
        letGo({ 540, 1100 });
        pass(1);
    }
    press("$ 24.99");
    press("reward_take");
    EXPECT_TRUE(closes("shop_buy_success"));
    // Buying only puts the packs aside. No card may be stored until the player is back in the tab,
    // where the loop below opens whatever comes up.
    EXPECT_EQ(copiesSaved(), 0);

    openTab();
    for (int look = 0; look < 200 && !screen_reader::shows("万能卡_获得界面"); ++look) {
        pressIfThere({ "点击卡包", "收下按钮", "reward_take" });
        pass(0.25F);
    }
    EXPECT_EQ(copiesSaved(), 3 * 4 + 2 * 6);
    EXPECT_EQ(saved().getPreiumCardCounts(), 1);
}

// A season that ends while the tab is open stays on view with its 3 cards. The album is emptied at
// the next visit, and the wild card is carried over into the new season.
TEST_F(CardScreens, theNextSeasonBeginsAtTheNextVisit)
{
    start();
    give(1, { 1, 2, 3 });
    cards().stashPremiumCard(1);
    openTab();
    press("got_it");
    os::clock::shift(60 * actlib::secondsPerDay);
    EXPECT_TRUE(shows("cards_season_over"));
    EXPECT_TRUE(shows("3/54"));

    press("点主页");
    pass(1);
    actlib::ActivityPlatform::get().isDateConfirmed = [] { return true; };
    openTab();
    EXPECT_TRUE(shows("0/54"));
    EXPECT_GT(cards().getActivityRemainingTime(), 59 * actlib::secondsPerDay);
    EXPECT_EQ(saved().getPreiumCardCounts(), 1);
}

TEST_F(CardScreens, aDamagedTableKeepsThePacksAndEveryCallerHearsOnce)
{
    // The table has to be replaced before the launch, so that the game starts with the broken one.
    // The caller must get its answer although nothing can be opened, and the pack must stay in the
    // stash.
    replaceFile(z5CardTab::files.cards, "卡片ID\n1");
    start();
    grant({ z5GameAssetType::oneStarPack, 1, {}, true });
    int calls = 0;
    feature<ICardFeature>().popupStashCardPack([&] { ++calls; });
    openTab();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(DrawCardHelper::getStashCardCounts(), 1);
}

// Whatever is stored in any frame of a claim, a trade, an opening and an exchange is launched again, and must add up.
TEST_F(CardScreens, everyFrameStoresAWholeStep)
{
    const std::string moneyKey = "quob_velt_data_center_20241127", packsKey = "stash_draw_card_queue";
    const std::string path = vestra::FileUtils::getInstance()->getWritablePath() + z5CardTab::files.userData;
    start();
    // Nine cards and ten more copies of card 9 make the 19 cards with which the balances below
    // begin.
    give(1);
    give(1, { 9, 9, 9, 9, 9, 9, 9, 9, 9, 9 });
    z5DataCenter::getInstance()->saveDataNoDelay();
    const int before = coins();

    std::vector<std::array<std::string, 3>> states;
    // Reads the three records together in each frame and keeps them if one has changed since the
    // last note, so each entry is what a kill in that frame would leave behind.
    const auto noteState = [&](float) {
        const std::array state { stored().getStringForKey(moneyKey), stored().getStringForKey(packsKey),
            vestra::FileUtils::getInstance()->getStringFromFile(path) };
        if (states.empty() || states.back() != state)
            states.push_back(state);
    };
    scene->schedule(noteState, 0, "noteState");
    openTab();
    press("reward_take");
    press("点击星星小铺");
    press("50");
    press("cards_trade");
    openPack();
    press("关闭按钮");
    // No frame runs between this wild card and the two packs, so the balance goes from 12 to 19 in
    // one step: 1 + 2 * 3 = 7.
    cards().stashPremiumCard(1);
    grant({ z5GameAssetType::twoStarPack, 2, {}, true });
    openPack();
    openPack();
    for (const char* button : { "got_it", "点击万能卡", "cards_choose", "卡牌按钮", "cards_trade", "确认", "reward_take" })
        press(button);
    pass(2);
    EXPECT_EQ(saved().getPreiumCardCounts(), 0);

    std::vector<std::array<int, 3>> balances; // Coins gained, cards in any form, and groups claimed.
    // The loop goes over a copy, because noteState holds a reference to states and adding to the
    // vector would invalidate the loop.
    for (const auto& [money, packs, album] : std::vector(states)) {
        kill();
        stored().setStringForKey(moneyKey, money);
        stored().setStringForKey(packsKey, packs);
        TemporaryFolder::write(path, album);
        launch();
        // Cards, wild cards and waiting packs at three cards each are added up. Opening a pack or
        // exchanging a wild card only moves cards from one form to another, so the sum must not
        // change.
        int cardCount = copiesSaved() + saved().getPreiumCardCounts();
        for (; DrawCardHelper::nextPack(); DrawCardHelper::removePack())
            cardCount += 3;
        balances.push_back({ coins() - before, cardCount, static_cast<int>(saved().getGroupHasClaimed().size()) });
    }
    balances.erase(std::unique(balances.begin(), balances.end()), balances.end());
    // The claim pays 100 coins and notes the group. The trade pays 100 more and turns ten
    // duplicates into a pack of three, 19 - 10 + 3 = 12. Any other balance would mean that half a
    // step had been stored.
    EXPECT_EQ(balances, (decltype(balances) { { 0, 19, 0 }, { 100, 19, 1 }, { 200, 12, 1 }, { 200, 19, 1 } }));
}

TEST_F(CardScreens, aClaimIsNotedInTheTransactionThatPaysIt)
{
    start();
    give(1);
    openTab();
    std::vector<int> claimedWhenPaid;
    // The list is read at the moment when the payment has been stored. If the claim were written
    // later, the list would still be empty, and a kill in between would let the group be paid
    // again.
    const auto paid = EventBus::getInstance()->connect<UserDataEvent::RewardGotSliently>(
        [&](auto&) { kv::Batch::whenStored([&] { claimedWhenPaid = saved().getGroupHasClaimed(); }); });
    press("reward_take");
    pass(2);
    EXPECT_EQ(claimedWhenPaid, std::vector { 1 });
}

// The first kill comes before the claim, which must be offered again. The second comes after it,
// while a pack waits for its tap, and must neither repeat the 100 coins nor lose a pack.
TEST_F(CardScreens, aKillLosesNoPackAndPaysAGroupOnce)
{
    start();
    give(1);
    const int before = coins();
    grant({ z5GameAssetType::twoStarPack, 2, {} });
    openTab();
    EXPECT_TRUE(shows("cards_set_done"));
    kill();

    launch();
    openTab();
    press("reward_take");
    EXPECT_TRUE(shows("cards_tap_pack"));
    kill();

    launch();
    EXPECT_EQ(coins(), before + 100);
    // The first pack was stored before its tap, so its three cards are here after the kill. The
    // second is still waiting and brings the next three.
    EXPECT_EQ(copiesSaved(), 9 + 3);
    openTab();
    openPack();
    EXPECT_EQ(copiesSaved(), 9 + 6);
    EXPECT_EQ(coins(), before + 100);
}

TEST_F(CardScreens, theGuidanceIsOverdueFromTheLevelAfterTheUnlocking)
{
    // Launched without start(), which would mark the guidance as shown. At the unlocking level
    // neither condition may hold, and one level later both must.
    launch(z5CardTab::unlockLevel);
    auto& tab = dynamic_cast<z5CardTab&>(feature<ICardFeature>());
    EXPECT_FALSE(tab.isCardActivityAlreadyActive() || tab.isGuidanceStage());
    feature<IGamePlayFeature>().setLevelID(z5CardTab::unlockLevel + 1);
    EXPECT_TRUE(tab.isCardActivityAlreadyActive() && tab.isGuidanceStage());
}

}
}
