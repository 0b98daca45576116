// The whole game, killed in the very frame in which something changes hands in a level.
#include "app/screen_reader.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

// Shared steps of the tests: bring a level to the change under test, kill the process there,
// launch again and compare coins, bottles and boosters with what was noted before.
class KilledLevel : public PlayedProject {
protected:
    static constexpr int groupWithRevives = 12, level = 24, purse = 5000;

    KilledLevel()
    {
        joinGroup(groupWithRevives);
        launch(level);
        goOnTo(level);
        // Adds the difference, so the balance is exactly 5000 whatever the launch left: 200 coins
        // get 4800 more. Later steps wait for coins() != purse and would stop too early from
        // another balance.
        feature<ICoinFeature>().addCoin(purse - coins(), z5GameEventPlacement::unreported, false);
        player.wait(1);
    }

    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int extraBottles() { return feature<IGamePlayFeature>().getPropCount(z5GameAssetType::timeFreeze); }
    static long bottlesInSight()
    {
        // A bottle that is in the model but hidden does not count.
        const auto& bottles = findBoard()->getGame().getGameModel().getBoardItems();
        return std::ranges::count_if(bottles, [](const auto& bottle) { return bottle->isVisible(); });
    }

    static vestra::Vec2 extraBottleButton()
    {
        vestra::Vec2 rightmost;
        // Several buttons can carry this name, so the one with the largest x wins. If none
        // matches, the caller gets the initial Vec2.
        for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit()) {
            if (std::ranges::count(button.names, "点击") && button.middle.x > rightmost.x)
                rightmost = button.middle;
        }
        return rightmost;
    }

    // The touch goes to the game directly, so that no frame runs after it.
    void pressAtOnce(const std::string& name)
    {
        // The wait comes before the search, so an opening page has time to show its button and the
        // position is that of the moment of the touch.
        player.wait(1.5F);
        const auto button = screen_reader::findButton(name);
        // ASSERT_TRUE leaves this method alone; the calling test goes on after the failure.
        ASSERT_TRUE(button) << name << " in " << testing::PrintToString(screen_reader::scenes());
        tap(*button);
    }

    void killWhen(const std::function<bool()>& hasHappened)
    {
        // Nothing runs between the condition coming true and the kill, so the launch finds just
        // what was stored by then.
        player.waitUntil(hasHappened, "it does not happen");
        kill();
        launch();
    }

    void expectOneMoreBottleFor900(long before)
    {
        killWhen([] { return coins() != purse; });
        goOnTo(level);
        // 4100 means paid once. 5000 would be a lost payment and 3200 a second one.
        EXPECT_EQ(coins(), purse - 900);
        EXPECT_EQ(bottlesInSight(), before + 1);
    }
};

TEST_F(KilledLevel, aBoughtBoosterIsPaidAndOnTheBoard)
{
    const long before = bottlesInSight();
    // Adding the negative of the stock brings it to 0, so the booster has to be bought for 900 and
    // cannot be taken from the stock.
    feature<IGamePlayFeature>().addPropCount(z5GameAssetType::timeFreeze, -extraBottles(), z5GameEventPlacement::unreported);
    feature<IGamePlayFeature>().updateInGameUI();
    player.tap(extraBottleButton());
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
    // The bought bottle goes to the board; a 1 here would mean the player got it in the stock too.
    EXPECT_EQ(extraBottles(), 0);
}

TEST_F(KilledLevel, aReviveIsPaidAndOnTheBoard)
{
    loseLevel(player);
    player.wait(2);
    // Counted after the loss, since the revive is measured against the lost board.
    const long before = bottlesInSight();
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
}

TEST_F(KilledLevel, theLastChanceIsPaidAndOnTheBoard)
{
    loseLevel(player);
    player.wait(2);
    const long before = bottlesInSight();
    // Closing the first offer leads to another one with the same price. The wait inside the next
    // pressAtOnce() gives that page its time to open.
    pressAtOnce("关闭按钮");
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
}

TEST_F(KilledLevel, aBoosterFromTheStockIsOnTheBoardOnceItIsTaken)
{
    const long before = bottlesInSight();
    const int held = extraBottles();
    tap(extraBottleButton());
    player.wait(0.05F); // The stock alone would be stored by now, and the board not yet.
    // No coins are spent here, so the falling stock marks the moment for the kill.
    killWhen([&] { return extraBottles() != held; });
    goOnTo(level);
    EXPECT_EQ(extraBottles(), held - 1);
    EXPECT_EQ(bottlesInSight(), before + 1);
}

TEST_F(KilledLevel, aWinIsSettledOnceWhereverItsPageIsCutShort)
{
    const int chestLevel = 25, nextChestLevel = 30, coinsOfChest = 50;
    std::vector<z5GamePlayData> settled;
    // The listener is connected between kill() and launch(), because a settlement made up during
    // the start would be over before a later connection.
    const auto launchAndListen = [&] {
        kill();
        const auto listener = EventBus::getInstance()->connect<GamePlayEvent::SucceedModuleSettled>(
            [&](auto& event) { settled.push_back(event.playData); });
        launch();
    };
    // The sum of three kinds, so the test need not know which of them a chest holds.
    const auto boosters = [] {
        IGamePlayFeature& game = feature<IGamePlayFeature>();
        return game.getPropCount(z5GameAssetType::hammer) + game.getPropCount(z5GameAssetType::magicWand) + extraBottles();
    };
    const int boostersBefore = boosters();

    for (const int won : { level, chestLevel }) { // In the frame of the win.
        goOnTo(won);
        const int before = coins();
        solve();
        player.waitUntil([won] { return feature<IGamePlayFeature>().getMaxLevelID() > won; }, "the level is not won");
        // The first launch settles the interrupted win. The second must add nothing, which the
        // size of 1 after both of them proves.
        launchAndListen();
        launchAndListen();
        ASSERT_EQ(settled.size(), 1U);
        // The exchange also empties the list, so the next round starts its count at 0.
        const z5GamePlayData win = std::exchange(settled, {}).front();
        EXPECT_EQ(win.levelID, won);
        EXPECT_GT(win.collected(StashElemType::star), 0);
        EXPECT_GT(win.settleCoins, 0);
        // Level 24 brings the settled coins alone, level 25 also the 50 of the chest.
        EXPECT_EQ(coins(), before + win.settleCoins + (won == chestLevel ? coinsOfChest : 0));
    }
    EXPECT_EQ(boosters(), boostersBefore + 1);

    feature<IGamePlayFeature>().setLevelID(nextChestLevel); // With the chest taken, and the coins not yet.
    goOnTo(nextChestLevel);
    const int before = coins();
    solve();
    // The comma operator drops the result of the press. Either button is tried on each pass, and
    // only a changed balance ends the wait.
    player.waitUntil([&] { return pressIfThere({ "reward_take", "领取按钮" }), coins() != before; }, "the chest is not taken");
    launchAndListen();
    ASSERT_EQ(settled.size(), 1U);
    // The 50 were booked before the kill and the win after it, so each of them must be in the sum
    // exactly once.
    EXPECT_EQ(coins(), before + coinsOfChest + settled.front().settleCoins);
}

// The next level begins a frame after the settlement.
TEST_F(KilledLevel, aWinIsPaidOnceIfTheNextLevelHasNotBegun)
{
    solve();
    player.waitUntil([this] { return pressIfThere({ "完成" }); }, "the level is not won");
    player.waitUntil([] { return coins() != purse; }, "the win is not paid");
    const int paid = coins();
    kill();
    launch();
    player.wait(1);
    // The win was paid before the kill, so the launch must not settle it a second time.
    EXPECT_EQ(coins(), paid);
    goOnTo(level + 1);
}

}
}
