// The whole game, killed in the very frame in which something changes hands in a level.
#include "app/screen_reader.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

class KilledLevel : public PlayedProject {
protected:
    static constexpr int groupWithRevives = 12, level = 24, purse = 5000;

    KilledLevel()
    {
        joinGroup(groupWithRevives);
        launch(level);
        goOnTo(level);
        feature<ICoinFeature>().addCoin(purse - coins(), z5GameEventPlacement::unreported, false);
        player.wait(1);
    }

    static int coins() { return z5DataCenter::getInstance()->getCoin(); }
    static int extraBottles() { return feature<IGamePlayFeature>().getPropCount(z5GameAssetType::timeFreeze); }
    static long bottlesInSight()
    {
        const auto& bottles = findBoard()->getGame().getGameModel().getBoardItems();
        return std::ranges::count_if(bottles, [](const auto& bottle) { return bottle->isVisible(); });
    }

    // The touch goes to the game directly, so that no frame runs after it.
    void pressAtOnce(const std::string& name)
    {
        player.wait(1.5F);
        const auto button = screen_reader::findButton(name);
        ASSERT_TRUE(button) << name << " in " << testing::PrintToString(screen_reader::scenes());
        tap(*button);
    }

    void killWhen(const std::function<bool()>& hasHappened)
    {
        player.waitUntil(hasHappened, "it does not happen");
        kill();
        launch();
    }

    void expectOneMoreBottleFor900(long before)
    {
        killWhen([] { return coins() != purse; });
        goOnTo(level);
        EXPECT_EQ(coins(), purse - 900);
        EXPECT_EQ(bottlesInSight(), before + 1);
    }
};

TEST_F(KilledLevel, aBoughtBoosterIsPaidAndOnTheBoard)
{
    const long before = bottlesInSight();
    feature<IGamePlayFeature>().addPropCount(z5GameAssetType::timeFreeze, -extraBottles(), z5GameEventPlacement::unreported);
    feature<IGamePlayFeature>().updateInGameUI();
    auto buttons = screen_reader::buttonsThatCanBeHit();
    std::erase_if(buttons, [](const auto& button) { return !std::ranges::count(button.names, "点击"); });
    ASSERT_FALSE(buttons.empty());
    player.tap(std::ranges::max(buttons, {}, [](const auto& button) { return button.middle.x; }).middle);
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
    EXPECT_EQ(extraBottles(), 0);
}

TEST_F(KilledLevel, aReviveIsPaidAndOnTheBoard)
{
    loseLevel(player);
    player.wait(2);
    const long before = bottlesInSight();
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
}

TEST_F(KilledLevel, theLastChanceIsPaidAndOnTheBoard)
{
    loseLevel(player);
    player.wait(2);
    const long before = bottlesInSight();
    pressAtOnce("关闭按钮");
    pressAtOnce("900");
    expectOneMoreBottleFor900(before);
}

TEST_F(KilledLevel, aWinIsKeptAndPaysNothingBeforeItIsSettled)
{
    solve();
    killWhen([] { return feature<IGamePlayFeature>().getMaxLevelID() != level; });
    EXPECT_EQ(feature<IGamePlayFeature>().getMaxLevelID(), level + 1);
    EXPECT_EQ(coins(), purse);
}

}
}
