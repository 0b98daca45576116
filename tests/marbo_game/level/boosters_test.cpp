/*
 * Checks the boosters, from the stock that holds their counts and timed periods to the buttons,
 * purchase windows and choices made before a level. In a level a press goes to the board first,
 * and the stock is charged only if the board accepts it; the host then gets an item event, which
 * the tests compare as text. An event's last parts are an id and its change, so "3=-1" is one
 * piece of id 3 spent. The level must have been entered before a button can be pressed.
 */
#include "src/tullo/play/game_controller.h"
#include "tests/marbo_game/level/scripted_level.h"

namespace z5 {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Asset = z5GameAssetType;

constexpr char boosterPopupFile[] = "JRQ_道具模块_弹窗_道具购买.quendo";
constexpr char bannerFile[] = "JRQ_道具模块_全屏反馈文本.quendo";

// The clock is frozen so that periods end at an exact second, and it must be reset because it is
// shared with other tests. The callback given to stock counts the saves; the counter is declared
// first so that it exists before the callback could run.
class Stock : public testing::Test {
protected:
    Stock() { os::clock::freeze(2200000000); } // beyond what 32 bits hold
    ~Stock() override { os::clock::reset(); }

    int saves = 0;
    z5_data_props stock { [this] { ++saves; } };
};

// A value of the wrong type is ignored, so the text "5" leaves the hammers at their starting 2. A
// negative count is read as 0: adding 1 to the clock gives 1. A time as large as 1e300 still
// counts as a running period, and taking 5 from 1 stops at 0.
TEST_F(Stock, keepsItsValuesWhereTheRecordHasNone)
{
    stock.initByString(R"({"hammer": "5", "clock": -1, "isShowRefreshFree": false, "timePreHammer": 1e300})");
    EXPECT_EQ(stock.getCount(ItemType::Hammer), 2);
    EXPECT_TRUE(stock.isShowFree(ItemType::Hammer));
    EXPECT_FALSE(stock.isShowFree(ItemType::Refresh));
    EXPECT_FALSE(stock.isShowFree(ItemType::Clock)) << "none is left";
    EXPECT_TRUE(stock.isInfinity(ItemType::PreHammer));
    stock.addCount(ItemType::Clock, 1);
    EXPECT_EQ(stock.getCount(ItemType::Clock), 1);
    stock.addCount(ItemType::Clock, -5);
    EXPECT_EQ(stock.getCount(ItemType::Clock), 0);
}

// The two periods add up, 100 + 600 = 700 seconds, and each makes one save. While they run,
// spending a piece and ending the free offer change nothing and save nothing, so the count stays 2
// and saves stays 2. After exactly 700 seconds the period is over.
TEST_F(Stock, nothingIsSpentWhileAPeriodRuns)
{
    stock.initByString("");
    stock.addTime(ItemType::Hammer, 100);
    EXPECT_EQ(saves, 0) << "only the boosters before a level have periods";
    stock.addTime(ItemType::PreHammer, 100);
    stock.addTime(ItemType::PreHammer, 600);
    stock.addCount(ItemType::PreHammer, -1);
    stock.setShowFreeFinish(ItemType::PreHammer);
    EXPECT_EQ(saves, 2);

    z5_data_props reread([] {});
    reread.initByString(stock.dumpString());
    EXPECT_EQ(reread.getTime(ItemType::PreHammer), 700);
    EXPECT_EQ(reread.getCount(ItemType::PreHammer), 2);
    EXPECT_TRUE(reread.isShowFree(ItemType::PreHammer));
    os::clock::shift(700);
    EXPECT_FALSE(reread.isInfinity(ItemType::PreHammer));
}

// The timed id is the plain one plus 100, 7 and 107 for the hammer. Two results are easy to
// misread: timedDoubleReward is not a time limit asset in spite of its name, and costType answers
// none with PreDoubleStar, so its result does not tell whether an asset is valid.
TEST(Assets, timedFormsShareAnIdWithTheirAsset)
{
    EXPECT_EQ(getEventIDByAssetType(Asset::preHammer), z5GameEventItem { 7 });
    EXPECT_EQ(getTimelessEventIDByAssetType(Asset::preHammer), z5GameEventItem { 107 });
    EXPECT_EQ(getTimelessEventIDByAssetType(Asset::timedHammer), z5GameEventItem { 107 });
    EXPECT_EQ(getTimelessEventIDByAssetType(Asset::coin), z5GameEventItem::none);
    EXPECT_TRUE(isTimeLimitAsset(Asset::timedLife));
    EXPECT_FALSE(isTimeLimitAsset(Asset::timedDoubleReward) || isTimeLimitAsset(Asset::none));
    EXPECT_EQ(costType(Asset::timedAddTime), ItemType::PreAddTime);
    EXPECT_EQ(costType(Asset::none), ItemType::PreDoubleStar);
}

class Boosters : public ScriptedLevel {
protected:
    void press(ItemType type) { boosterButton(type).tell("道具使用按钮点击"); }
    // A player starts with two of each, so taking 2 empties the stock. It goes unreported to keep
    // the host's events free for what the test itself causes.
    void runOutOf(Asset asset) { system->addPropCount(asset, -2, z5GameEventPlacement::unreported, false); }
    // Counts only items that are visible, so an item that the model holds but does not show is
    // left out.
    long bottlesInSight() const
    {
        return std::ranges::count_if(board().getGameModel().getBoardItems(), [](const auto& item) { return item->isVisible(); });
    }
};

// The seven events give the starting 2 for each id. The second launch has to find 2 + 3 = 5
// hammers in the saved stock and must not report a starting stock again.
TEST_F(Boosters, theStartingStockIsReportedOnceAndSurvivesALaunch)
{
    launch();
    system->enterGameDirectly();
    EXPECT_THAT(host.itemEvents, ElementsAre("15 2 2", "15 3 2", "15 4 2", "15 5 2", "15 7 2", "15 8 2", "15 9 2"));
    system->addPropCount(Asset::hammer, 3, z5GameEventPlacement::unreported, false);
    advance(0.1F);
    LevelFixture::launch(script.makePhases());
    system->enterGameDirectly();
    EXPECT_EQ(host.itemEvents.size(), 7U);
    EXPECT_EQ(system->getPropCount(Asset::hammer), 5);
}

// Before the first pour there is nothing to take back, so both presses are ignored and cost
// nothing. After it the hammer restores the board and one of two is spent, even though the button
// had called it free; from then on it shows the number that is left.
TEST_F(Boosters, anUndoIsChargedOnlyWhenTheBoardTakesIt)
{
    enter();
    const std::string before = bottles();
    EXPECT_TRUE(fake("JRQ_道具模块_按钮组_禁止点击.quendo").getRootNode()->isVisible());
    press(ItemType::Hammer);
    press(ItemType::Refresh);
    EXPECT_THAT(host.itemEvents, IsEmpty());
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具状态"), "免费");

    playSolution(0, 1);
    EXPECT_FALSE(fake("JRQ_道具模块_按钮组_禁止点击.quendo").getRootNode()->isVisible());
    press(ItemType::Refresh);
    EXPECT_NE(bottles(), before) << "this board has no use for the fourth booster";
    press(ItemType::Hammer);
    EXPECT_EQ(bottles(), before);
    EXPECT_THAT(host.itemEvents, ElementsAre("3 10 0 3=-1"));
    EXPECT_THAT(host.dailyTaskEvents, ElementsAre(5, 6));
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具状态"), "有余量");
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具余量"), "1");
}

// While the swap runs, the clock's button does not react. The restart cuts the swap off, so it is
// neither charged nor counted: the wands stay at 2, and the only event is that of the clock
// pressed afterwards.
TEST_F(Boosters, aSwapBlocksTheButtonsUntilItEndsOrTheLevelStartsAgain)
{
    enter();
    press(ItemType::MagicBar);
    press(ItemType::Clock);
    EXPECT_THAT(host.itemEvents, IsEmpty());
    protocol().restartGame(false);
    advance(2);
    EXPECT_THAT(host.dailyTaskEvents, IsEmpty()) << "a swap that did not happen is no progress in the daily tasks";
    press(ItemType::Clock);
    EXPECT_THAT(host.itemEvents, ElementsAre("3 10 0 2=-1"));
    EXPECT_EQ(system->getPropCount(Asset::magicWand), 2);
}

// At level 4 the clock is still closed, and its button sends a different message, which opens a
// banner naming level 5.
TEST_F(Boosters, aLockedButtonTellsItsLevel)
{
    enter(4, plainGroup);
    EXPECT_EQ(boosterButton(ItemType::Clock).variable("P-道具是否解锁"), "否");
    boosterButton(ItemType::Clock).tell("道具未解锁按钮点击");
    EXPECT_EQ(fake(bannerFile).variable("P-道具解锁关卡数"), "5");
    fake(bannerFile).tell("游戏内道具全屏反馈动画播放完毕");
    EXPECT_FALSE(fake(bannerFile).isOpen());
    EXPECT_THAT(system->getUnlockProps(), ElementsAre(Asset::preHammer));
    EXPECT_EQ(protocol().randomOneUnlockProp(), Asset::none);
}

// The pour comes first because an undo needs something to take back. With 299 coins, one short of
// the price, the coin shop opens over the popup. With 600 the second tap could be paid too, but it
// is ignored, so 300 remain; the piece is added and used in the same step.
TEST_F(Boosters, oneThatRanOutIsBoughtAndUsedAtOnce)
{
    enter();
    playSolution(0, 1);
    runOutOf(Asset::hammer);
    system->updateUI();
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具图片名"), "通用资源_道具_内部道具1_无余量.png");
    press(ItemType::Hammer);
    FakeScene& popup = fake(boosterPopupFile);
    EXPECT_EQ(popup.announce("购买按钮").variable("P-道具购买所需金币数"), "300");

    host.coins = 299;
    popup.tell("锤子_购买按钮点击");
    EXPECT_THAT(host.log, ElementsAre("showPurchaseLayer"));
    EXPECT_TRUE(popup.isOpen());

    host.coins = 600;
    popup.tell("锤子_购买按钮点击");
    popup.tell("锤子_购买按钮点击");
    EXPECT_EQ(host.coins, 300);
    EXPECT_EQ(popup.log.back(), "run 退出");
    EXPECT_THAT(host.itemEvents, ElementsAre("3 10 0 3=1", "3 10 0 3=-1"));
    EXPECT_EQ(script.hooks.back(), "status resume");
}

// Two taps ask for two videos. The first one's reward arrives twice but counts once, and its piece
// is used at once. The second arrives when the popup is done, so its piece stays in stock; the
// hooks are cleared before it to show that no resume follows.
TEST_F(Boosters, aVideoPaysOnceAndALateOneOnlyFillsTheStock)
{
    enter();
    runOutOf(Asset::timeFreeze);
    press(ItemType::Clock);
    fake(boosterPopupFile).tell("时间冰冻_广告按钮点击");
    fake(boosterPopupFile).tell("时间冰冻_广告按钮点击");
    ASSERT_EQ(host.videos.size(), 2U);
    host.videos[0].reward();
    host.videos[0].reward();
    EXPECT_THAT(host.itemEvents, ElementsAre("3 10 -1 2=1", "3 10 0 2=-1"));

    advance(2);
    script.hooks.clear();
    host.videos[1].reward();
    EXPECT_EQ(system->getPropCount(Asset::timeFreeze), 1);
    EXPECT_THAT(script.hooks, IsEmpty()) << "it resumes nothing";
}

// One coin short buys nothing. 1800 is twice the price, so a second purchase would be affordable,
// and the 900 left show that the second tap did not make one.
TEST_F(Boosters, anExtraBottleCostsTheClocksPrice)
{
    enter();
    int bought = 0;
    system->showAddBottleWnd([&] { ++bought; });
    FakeScene& popup = fake("JRQ_道具模块_弹窗_购买确认.quendo");
    host.coins = 899;
    popup.tell("点击继续按钮");
    EXPECT_EQ(bought, 0);
    host.coins = 1800;
    popup.tell("点击继续按钮");
    popup.tell("点击继续按钮");
    EXPECT_EQ(bought, 1);
    EXPECT_EQ(host.coins, 900);
}

// The running hammer period adds preHammer to the choice by itself, and the coin is dropped
// because it is no booster. At the start the hammer is charged to the period, id 107, and its
// stock stays 2, while the double star comes out of the stock and leaves 1.
TEST_F(Boosters, thoseChosenBeforeALevelAreTakenAtItsStart)
{
    enter(8);
    system->addPropSecond(Asset::timedHammer, 600, z5GameEventPlacement::beforeLevel, true);
    protocol().setPrelevelItemSelectVector({ Asset::preDoubleStar, Asset::coin });
    EXPECT_THAT(protocol().getPrelevelItemSelectVector(), ElementsAre(Asset::preHammer, Asset::preDoubleStar));
    system->enterGameDirectly();
    EXPECT_THAT(host.itemEvents, ElementsAre("2 10 -1 107=1", "2 10 -1 107=-1", "2 10 0 9=-1"));
    EXPECT_EQ(system->getPropCount(Asset::preHammer), 2);
    EXPECT_EQ(system->getPropCount(Asset::preDoubleStar), 1);
}

// The hammer chosen before the level makes undos free and the added time makes the bottle free.
// Three undos therefore work with an empty stock, and the clock's stock is still 2 after its
// press. Both buttons show 0 as their number, whatever the stock holds.
TEST_F(Boosters, whatATakenOneMakesFreeNeedsNoStockAndShowsNoNumber)
{
    enter(12);
    runOutOf(Asset::hammer);
    protocol().setPrelevelItemSelectVector({ Asset::preHammer, Asset::preAddTime });
    protocol().restartGame(false);
    advance(2);
    const std::string before = bottles();
    for (int undos = 0; undos < 3; ++undos) {
        playSolution(0, 1);
        press(ItemType::Hammer);
        advance(2);
        EXPECT_EQ(bottles(), before);
    }
    const long count = bottlesInSight();
    press(ItemType::Clock);
    EXPECT_EQ(bottlesInSight(), count + 1);
    EXPECT_EQ(system->getPropCount(Asset::timeFreeze), 2);
    for (const ItemType type : { ItemType::Hammer, ItemType::Clock }) {
        EXPECT_EQ(boosterButton(type).variable("P-道具状态"), "免费");
        EXPECT_EQ(boosterButton(type).variable("P-道具余量"), "0");
    }
}

// At this level the undo button is closed. Taking preHammer opens it for the level that starts
// with it, and the undo then works.
TEST_F(Boosters, aTakenOneOpensTheButtonThatItMakesFree)
{
    enter(4, plainGroup);
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具是否解锁"), "否");
    protocol().setPrelevelItemSelectVector({ Asset::preHammer });
    protocol().restartGame(false);
    advance(2);
    EXPECT_EQ(system->getPropCount(Asset::preHammer), 1);
    EXPECT_EQ(boosterButton(ItemType::Hammer).variable("P-道具是否解锁"), "是");
    const std::string before = bottles();
    playSolution(0, 1);
    press(ItemType::Hammer);
    EXPECT_EQ(bottles(), before);
}

// The usage is written to the serializer by hand and flushed, which leaves the saved game as it
// would be if the app ended in the middle of a free undo. The next launch finds it and must not
// take a hammer from the stock for it.
TEST_F(Boosters, aFreeUndoThatAKillInterruptsIsNotOwed)
{
    enter(12);
    protocol().setPrelevelItemSelectVector({ Asset::preHammer });
    protocol().restartGame(false);
    advance(2);
    tullo::Serializer* serializer = board().getSerializer();
    playSolution(0, 1);
    serializer->addPropUsage(0, 1, true);
    serializer->flush();
    LevelFixture::launch(script.makePhases());
    system->enterGameDirectly();
    EXPECT_EQ(system->getPropCount(Asset::hammer), 2);
}

// The id is looked up anew at each use, since the restart rebuilds the board and the bottle
// disappears once it is opened. The first click asks for a video; after preAddTime is taken, the
// click opens the bottle and the number of videos stays 1.
TEST_F(Boosters, withTheFreeBottleTheBoardSellsNone)
{
    constexpr int levelWithAdBottle = 16;
    enter(levelWithAdBottle);
    const auto adBottle = [&] { return board().getGameModel().getBoardItemIdOfType(tullo::BoardItemModelType::AD_BOTTLE); };
    ASSERT_TRUE(adBottle());
    clickBottle(adBottle());
    EXPECT_EQ(host.videos.size(), 1U);
    protocol().setPrelevelItemSelectVector({ Asset::preAddTime });
    protocol().restartGame(false);
    advance(2);
    clickBottle(adBottle());
    advance(2);
    EXPECT_FALSE(adBottle());
    EXPECT_EQ(host.videos.size(), 1U);
}

class DoubleStars : public Boosters, public testing::WithParamInterface<int> { };

INSTANTIATE_TEST_SUITE_P(Groups, DoubleStars, testing::Values(1, 8, 90));

// The level is played pour by pour until the first stars appear, which gives both the plain number
// and the pours needed for it. The same pours are then repeated with the double star, so the two
// results can be compared.
TEST_P(DoubleStars, countEachStarOfTheBoardTwice)
{
    enter(12, GetParam());
    const auto stars = [&] { return protocol().getElemNums()[StashElemType::star]; };
    size_t pours = 0;
    for (; stars() == 0; ++pours)
        playSolution(pours, pours + 1);
    const int once = stars();
    if (GetParam() == plainGroup) {
        system->addPropSecond(Asset::timedDoubleStar, 600, z5GameEventPlacement::unreported, false);
        press(ItemType::Hammer);
        EXPECT_EQ(stars(), 0) << "a period that begins in the level counts from the next start on";
        // The period is removed again, so that the doubling checked below can only come from the
        // chosen booster.
        control().getSubSystems().boosters.clearInfinityProp();
    }

    protocol().setPrelevelItemSelectVector({ Asset::preDoubleStar });
    protocol().restartGame(false);
    advance(2);
    playSolution(0, pours);
    EXPECT_EQ(stars(), 2 * once);
    if (GetParam() == plainGroup) { // With bags a finished bottle stays finished.
        // The undo has to take back the doubled stars, not just the plain ones, or a rest would
        // stay behind; repeating the last pour adds them again.
        press(ItemType::Hammer);
        EXPECT_EQ(stars(), 0);
        playSolution(pours - 1, pours);
        EXPECT_EQ(stars(), 2 * once);
    }
    LevelFixture::launch(script.makePhases());
    system->enterGameDirectly();
    EXPECT_EQ(stars(), 2 * once) << "on the board that was resumed";
}

// The video gives one of each open booster. At level 5 that is the hammer alone, so ids 8 and 9
// are listed with 0; the one it gives is spent at the start, and the stock stays 2.
TEST_F(Boosters, aVideoBeforeALevelGivesThoseThatAreOpen)
{
    enter(5);
    protocol().setPrelevelItemByAd();
    EXPECT_THAT(protocol().getPrelevelItemSelectVector(), ElementsAre(Asset::preHammer));
    system->enterGameDirectly();
    EXPECT_THAT(host.itemEvents, ElementsAre("2 10 -1 7=1 8=0 9=0", "2 10 -1 7=-1 8=0 9=0"));
    EXPECT_EQ(system->getPropCount(Asset::preHammer), 2);
}

// Tips come 16 seconds apart, as at 95, 79 and 63. The clock has its own moments, 60 and 15, and
// each restarts the wait and the turn: after 60 the next is the magic bar at 44. After 15 the next
// would fall below zero, so none follows.
TEST_F(Boosters, underACountdownTheButtonsTakeTurnsAtOfferingThemselves)
{
    enter();
    Lines tips;
    for (int left = 110; left > 0; --left) {
        // Closed scenes stay in the list, so only a growing size tells that this second opened a
        // tip.
        const size_t opened = scenes->all().size();
        notify().onTimeChange(left);
        if (scenes->all().size() > opened)
            tips.push_back(std::to_string(left) + scenes->all().back()->variable("P-道具类型"));
    }
    EXPECT_THAT(tips, ElementsAre("95魔法棒", "79刷新", "63锤子", "60时间冰冻", "44魔法棒", "28刷新", "15时间冰冻"));
    EXPECT_FALSE(scenes->all().back()->isOpen());
}

// Both boosters are chosen, but the board is told only of the one that is open at level 5. The win
// streaks are tried on both sides of each limit: 2 and 3, then 9 and 10.
TEST_F(Boosters, aBoardCanAskForThePlayersBonuses)
{
    enter(5, plainGroup);
    EXPECT_TRUE(_z5GameGroup1.active && !_z5GameGroup3.active);
    const z5GameBoardTemplate& board = control().getSubSystems().board;
    protocol().setPrelevelItemSelectVector({ Asset::preHammer, Asset::preAddTime });
    EXPECT_TRUE(board.getBoostOutsideUsed(Asset::preHammer));
    EXPECT_FALSE(board.getBoostOutsideUsed(Asset::preAddTime)) << "It opens at level 6.";
    EXPECT_STREQ(protocol().getPropInfo(Asset::preAddTime).getPropOpenState(), "道具未解锁");
    EXPECT_STREQ(protocol().getPropInfo(Asset::preHammer).getPropOpenState(), "道具解锁_有道具");
    for (const int wins : { 2, 3, 9, 10 }) {
        script.winStreak = wins;
        EXPECT_EQ(board.getIsWinStreak3On(), wins > 2);
        EXPECT_EQ(board.getIsWinStreakTenOn(), wins > 9);
    }
}

// Each request is answered once: the failure that follows the second video's reward adds no third
// answer, and only the paid one is reported to the host.
TEST_F(Boosters, aContainerOpensOnlyForAVideoThatPays)
{
    enter();
    std::vector<bool> answers;
    const auto keep = [&](bool opened) { answers.push_back(opened); };
    protocol().showPurchaseGlassContainerPopup(1, keep);
    protocol().showPurchaseTileContainerPopup(2, "", keep);
    ASSERT_EQ(host.videos.size(), 2U);
    host.videos[0].noVideo();
    host.videos[1].reward();
    host.videos[1].fail();
    EXPECT_THAT(answers, ElementsAre(false, true));
    EXPECT_THAT(host.itemEvents, ElementsAre("16 10 -1"));
    control().getSubSystems().boosters.addCoinsByContainerProp(-30);
    EXPECT_THAT(host.payments, ElementsAre("-30 at 16"));
}

}
}
