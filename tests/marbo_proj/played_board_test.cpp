// Levels of the package, played in the whole game: nothing but touches, on the real scenes.
#include "app/screen_reader.h"
#include "platform/base/random.h"
#include "platform/engine/scene/application.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "src/tullo/views/game_view.h"
#include "tests/marbo_proj/support/played_project.h"

#include <random>

using namespace tullo;

namespace {

// The parameter is the number of the group to join, which decides the mode the levels are played
// in.
class PlayedBoard : public z5::PlayedProject, public testing::WithParamInterface<int> {
protected:
    void open(int level)
    {
        joinGroup(GetParam());
        launch(level);
        goOnTo(level);
    }

    void killAndRelaunch()
    {
        kill();
        // Has to happen between the kill and the launch, as the start reads the stored group.
        stored().deleteValueForKey("abtest_now_group_id"); // A stored group 1 would be moved to the bag mode.
        launch();
    }

    static GameController& game() { return findBoard()->getGame(); }
};

// Names the test cases of both suites: group 1 becomes plain, the other one bags.
const auto modeName = [](const auto& info) { return info.param == 1 ? "plain" : "bags"; };
INSTANTIATE_TEST_SUITE_P(Groups, PlayedBoard, testing::Values(1, 90), modeName);

TEST_P(PlayedBoard, killedInTheMiddleOfAPourGoesOnAndIsWon)
{
    open(5);
    // Plays the first two moves. The 0.4 seconds after them put the kill into the second pour, and
    // the solution then goes on from move 2, which works only if both moves were kept.
    solveLevel(player, 0, 2);
    player.wait(0.4F);
    killAndRelaunch();
    goOnTo(5);
    solveLevel(player, 2);
    goOnTo(6);
}

// Any tap and any button at any moment, and the process killed or sent to the background.
class CarelessPlayer : public PlayedBoard {
protected:
    // The distribution includes its upper end, hence the minus one: roll(100) gives 0 to 99. The
    // argument must be at least 1, so callers with a list need one that is not empty.
    int roll(size_t below) { return std::uniform_int_distribution(0, static_cast<int>(below) - 1)(random); }

    void act()
    {
        // Of 100 acts on an open board, about one is a kill, one a trip to the background, one the
        // back key, 7 touch any point, 10 any button and 80 a bottle. Without a board, the last
        // two shares both go to the buttons.
        const int choice = roll(100);
        if (choice == 0) {
            killAndRelaunch();
        } else if (choice == 1) {
            vestra::Application::getInstance()->enterBackground();
            vestra::Application::getInstance()->enterForeground();
        } else if (choice == 2) {
            player.pressKey(vestra::KeyCode::Back);
        } else if (choice < 10) {
            player.tap({ static_cast<float>(roll(1386)), static_cast<float>(roll(2080)) });
        } else if (choice < 20 || !isBoardOpen()) {
            pressAnyButton();
        } else {
            tapAnyBottle();
        }
        // Half of the acts are followed by a pause of 0 to 0.39 seconds. The others follow at
        // once, so taps also land while something moves.
        if (roll(2))
            player.wait(static_cast<float>(roll(40)) / 100);
    }

    void pressAnyButton()
    {
        if (const auto buttons = screen_reader::buttonsThatCanBeHit(); !buttons.empty())
            player.tap(buttons[roll(buttons.size())].middle);
    }

    void tapAnyBottle()
    {
        const auto& bottles = game().getSortController()->getBoardItemControllers();
        const BoardItemController* bottle = bottles[roll(bottles.size())];
        // A bottle without a running view has no place on the screen to touch.
        if (bottle->getView() && bottle->getView()->isRunning())
            player.tap(middleOfBottle(*bottle));
    }

    // From wherever the player is, buttons must lead back to a board.
    void comeToRest()
    {
        // Rest means eight looks in a row at an open board, half a second apart. A page that opens
        // in between sets calm back to 0, and 300 attempts without rest count as being stuck.
        for (int attempt = 0, calm = 0; calm < 8; ++attempt) {
            ASSERT_LT(attempt, 300) << "stuck in " << testing::PrintToString(screen_reader::scenes());
            calm = isBoardOpen() ? calm + 1 : 0;
            if (calm == 1)
                player.tap({ 1, 1 }); // Ends the choice of a bottle for a booster.
            // Half of the time any button is pressed, even if one of the named ones is there, so a
            // page that these do not lead out of can still be left.
            if (calm == 0 && (roll(2) || !pressIfThere({ "关闭按钮", "关卡进入按钮点击" })))
                pressAnyButton();
            player.wait(0.5F);
        }
    }

    // What has to hold whenever nothing moves.
    void check()
    {
        // An assertion in comeToRest() ends only that method. Without this wrapper the check would
        // go on wherever the player is stuck.
        ASSERT_NO_FATAL_FAILURE(comeToRest());
        game().getItemPickManager()->cancelPick();
        player.wait(1);
        std::map<ColorId, int> units;
        // Units are counted for hidden bottles too, before the view is looked at, since a colour
        // may be spread over both kinds.
        for (const auto& controller : game().getSortController()->getBoardItemControllers()) {
            for (const ItemModel* unit : controller->getModel()->getItems())
                ++units[unit->getColor()];
            auto* view = static_cast<BoardItemView*>(controller->getView());
            if (!view || !view->isVisible())
                continue;
            const int count = static_cast<int>(controller->getModel()->getItems().size());
            // Takes as many waters out of the view as the model holds, then puts them back. With 3
            // units in the model and 2 on the screen, the sizes differ and the bottle is named.
            const WaterViews shown = view->pop(count);
            ASSERT_EQ(shown.size(), static_cast<size_t>(count)) << "bottle " << controller->getId();
            view->push(shown);
            EXPECT_FALSE(view->isPouringIn() || view->isShuffling() || view->isSelected()) << "bottle " << controller->getId();
        }
        // Colours come in fours, so a total of 7 means that a unit was lost or doubled on the way.
        for (const auto& [color, count] : units)
            EXPECT_EQ(count % 4, 0) << "colour " << color;
        EXPECT_FALSE(game().getItemPickManager()->hasActions());
    }

    std::mt19937 random { 1 };
};

INSTANTIATE_TEST_SUITE_P(Groups, CarelessPlayer, testing::Values(1, 90), modeName);

TEST_P(CarelessPlayer, breaksNothing)
{
    // One game is 3 rounds of 40 acts, so 80 games make 9600 and the usual 3 make 360.
    const int games = std::getenv("GAMES") ? std::atoi(std::getenv("GAMES")) : 3; // 80 are ten thousand taps.
    for (int i = 0; i < games && !HasFailure(); ++i) {
        SCOPED_TRACE("game " + std::to_string(i));
        // Both the player's choices and the game's own random numbers start from the number of the
        // game, so a failure can be repeated by it.
        random.seed(static_cast<uint32_t>(i));
        os::seedRandom(static_cast<uint32_t>(i));
        becomeNewPlayer();
        // The highest level is 15 in group 1 and 120 in the other.
        open(1 + roll(GetParam() == 1 ? 15 : 120));
        for (int step = 0; step < 3 && !HasFailure(); ++step) {
            for (int tap = 0; tap < 40; ++tap)
                act();
            check();
        }
    }
}

}
