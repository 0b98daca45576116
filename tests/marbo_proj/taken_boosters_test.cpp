// The boosters that are taken along to a level, from the window in which they are chosen to the level after it.
#include "app/screen_reader.h"
#include "src/marbo_game/control/game_control.h"
#include "src/marbo_proj/game/game_adapter.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"
#include "tests/marbo_proj/support/played_project.h"

namespace z5 {
namespace {

using Asset = z5GameAssetType;

// Each check of a booster acts on the real board and answers whether it had its effect, so it can
// be repeated after a resume, a restart, a loss and a win. `poured` has to stay in step with the
// board for solveLevel() to go on at the right pour.
class TakenBoosters : public PlayedProject {
protected:
    static constexpr int groupWithRevives = 12, level = 23;

    TakenBoosters()
    {
        joinGroup(groupWithRevives);
        launch(level);
        // Adding the negative of what is held leaves none, so an effect in the level cannot be
        // paid for from a stock of these two.
        for (const Asset booster : { Asset::hammer, Asset::timeFreeze })
            feature<IGamePlayFeature>().addPropCount(booster, -held(booster), z5GameEventPlacement::unreported);
        goOnTo(level);
    }

    static int held(Asset booster) { return feature<IGamePlayFeature>().getPropCount(booster); }
    static z5GameProtocol& protocol()
    {
        return dynamic_cast<z5GameAdapter&>(feature<IGamePlayFeature>()).getLevelSystem().getControl().getProtocol();
    }
    static tullo::GameController& board() { return findBoard()->getGame(); }
    static int stars() { return protocol().getElemNums()[StashElemType::star]; }

    // How full each bottle is that can be seen.
    static std::vector<size_t> unitsInSight()
    {
        std::vector<size_t> units;
        for (const auto& bottle : board().getGameModel().getBoardItems()) {
            // Bottles out of sight are left out, so an added bottle shows up as one more entry.
            if (bottle->isVisible())
                units.push_back(bottle->getItems().size());
        }
        return units;
    }

    // Counted from the left. A button that is locked cannot be hit, so the last one is the one that a larger number means.
    void tapBooster(const std::string& scene, size_t place)
    {
        std::vector<vestra::Vec2> places;
        for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit()) {
            if (screen_reader::isNamed(button, "点击 in " + scene))
                places.push_back(button.middle);
        }
        std::ranges::sort(places, {}, &vestra::Vec2::x);
        // With two places, 2 means index 1. With none at all, size() - 1 wraps to a huge number,
        // the minimum is `place`, and at() throws instead of tapping somewhere.
        player.tap(places.at(std::min(place, places.size() - 1)));
        player.wait(2);
    }

    void openWindow()
    {
        press("点击暂停按钮");
        press("pause_home");
        player.wait(1.5F);
    }

    void begin(int wanted)
    {
        goOnTo(wanted);
        // A fresh board starts at the beginning of the solution.
        poured = 0;
    }

    void startAgain()
    {
        openWindow();
        press("游戏开始按钮点击");
        player.wait(2);
        begin(level);
    }

    // Plays a single step of the solution, from `poured` to the one after it.
    void pour()
    {
        solveLevel(player, poured, poured + 1);
        ++poured;
        player.wait(2);
    }

    bool undoIsFree()
    {
        const std::vector<size_t> before = unitsInSight();
        pour();
        // The undo takes the pour back, so the same step is due again. If it was not free the
        // board stays changed, and the fill levels differ from those before.
        --poured;
        tapBooster("游戏内道具按钮", 0);
        return unitsInSight() == before;
    }

    bool extraBottleIsFree()
    {
        const size_t before = unitsInSight().size();
        tapBooster("游戏内道具按钮", 2);
        return unitsInSight().size() == before + 1;
    }

    bool starsAreDoubled()
    {
        // Twice nothing is nothing, so it pours until there is a star to compare. With 3 on the
        // board the level has to show 6.
        while (stars() == 0)
            pour();
        return stars() == 2 * board().getSerializer()->getStarCount();
    }

    // The player must hold at least one booster at the start. With 3 held, the start takes one,
    // and the count has to stay at 2 through the kill, the restart, the loss and the win: a
    // booster is paid for once and then lasts until the level is won.
    void expectItWorksUntilTheWin(Asset booster, size_t slot, const std::function<bool()>& works)
    {
        const int before = held(booster);
        openWindow();
        tapBooster("道具栏", slot);
        press("游戏开始按钮点击");
        player.wait(2);
        begin(level);
        EXPECT_EQ(held(booster), before - 1);

        // A pour before the kill leaves a board that has been begun, so the launch has something
        // to resume.
        pour();
        kill();
        launch();
        goOnTo(level);
        EXPECT_TRUE(works()) << "on the board that was resumed";
        startAgain();
        EXPECT_TRUE(works()) << "after a restart";
        // Ends the level directly, without playing it to a dead end.
        protocol().failGame(protocol().makeOverParams(z5GameOverType::finalFailure));
        begin(level);
        EXPECT_TRUE(works()) << "after a loss";
        EXPECT_EQ(held(booster), before - 1);

        // works() has changed the board, so the level starts afresh before the whole solution is
        // played.
        startAgain();
        solve();
        begin(level + 1);
        EXPECT_FALSE(works()) << "in the next level";
        EXPECT_EQ(held(booster), before - 1);
    }

    size_t poured = 0; // of the level's solution
};

TEST_F(TakenBoosters, undosAreFreeUntilTheWin)
{
    expectItWorksUntilTheWin(Asset::preHammer, 0, [this] { return undoIsFree(); });
}

TEST_F(TakenBoosters, anExtraBottleIsFreeUntilTheWin)
{
    expectItWorksUntilTheWin(Asset::preAddTime, 1, [this] { return extraBottleIsFree(); });
}

TEST_F(TakenBoosters, starsCountTwiceUntilTheWin)
{
    expectItWorksUntilTheWin(Asset::preDoubleStar, 2, [this] { return starsAreDoubled(); });
}

TEST_F(TakenBoosters, aRunningPeriodTakesThemAlongAtEachStart)
{
    feature<IGamePlayFeature>().addPropSecond(Asset::timedAddTime, 600, z5GameEventPlacement::unreported);
    const int before = held(Asset::preAddTime);
    EXPECT_FALSE(extraBottleIsFree()) << "the level had begun without it";
    // Closes what the tap on the button has opened instead of adding a bottle.
    press("关闭按钮");
    startAgain();
    // 700 seconds are more than the 600 of the period, so what still works was settled at the
    // start of the level.
    os::clock::shift(700);
    EXPECT_TRUE(extraBottleIsFree()) << "until the win, though the period has ended";
    // The period pays for the booster, so the stock stays as it was.
    EXPECT_EQ(held(Asset::preAddTime), before);
}

TEST_F(TakenBoosters, aDeadEndAddsTheFreeBottleInsteadOfSellingIt)
{
    feature<IGamePlayFeature>().addPropSecond(Asset::timedAddTime, 600, z5GameEventPlacement::unreported);
    // The period counts from the next start, so the level begins again before the bottles are
    // counted.
    startAgain();
    const size_t before = unitsInSight().size();
    const int coins = z5DataCenter::getInstance()->getCoin();
    loseLevel(player);
    player.wait(3);
    // The board still takes taps after the dead end: the bottle came by itself, with no window in
    // between and no coins spent.
    EXPECT_TRUE(isBoardOpen());
    EXPECT_EQ(unitsInSight().size(), before + 1);
    EXPECT_EQ(z5DataCenter::getInstance()->getCoin(), coins);
}

}
}
