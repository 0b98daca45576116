// Levels of the package, played on the screen: nothing but touches and keys, on the real scenes.
#include "app/board_player.h"
#include "platform/base/clock.h"
#include "platform/base/random.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/kiv_core/json/json_values.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/views/bottle/board_item_view.h"
#include "tests/app/java_fixture.h"
#include "tests/support/package.h"

#include <random>

using namespace tullo;
using vestra::Director;

namespace {

// The parameter is the group handed to BoardPlayer, 1 or 90. A test opens a level, sends touches
// and keys through the director's dispatcher and moves the scene only by advance(), so it stands
// still between two calls.
class PlayedBoard : public JavaTest, public testing::WithParamInterface<int> {
protected:
    void SetUp() override
    {
        JavaTest::SetUp();
        os::setAssetFolder(SOURCE_FOLDER "/build/content/");
        os::clock::freeze(1'750'000'000);
        // The director outlives the tests, so the view is made once in a process. A video driver
        // set from outside is kept, since overwrite is 0, while the screen size is forced.
        if (!director->getGLView()) {
            setenv("SDL_VIDEODRIVER", "offscreen", 0);
            setenv("VESTRA_SCREEN", "270x585", 1);
            director->setGLView(vestra::GLView::create("test"));
            tressil::zappetBtLoader::addMetaToKivLader();
        }
        director->getGLView()->setDesignResolutionSize(1080, 2340, vestra::ResolutionPolicy::WidthFixed);
        BTManger::getInstance()->startGame();
        LevelsConfigLoader::Instance() = {}; // to be read again
    }

    void TearDown() override
    {
        player = nullptr;
        director->reset();
        vestra::UserDefaults::getInstance()->deleteValueForKey(kGameDataKey);
        LevelsConfigLoader::Instance() = {};
        os::clock::reset();
        os::setAssetFolder({});
    }

    // Without a level BoardPlayer is given none to start with and the saved game decides, which is
    // how killAndResume comes back.
    void open(std::optional<int> level = {})
    {
        player = std::make_unique<BoardPlayer>(GetParam(), level);
        director->runScene(player->getScene());
        advance(1);
    }

    // The process ends here and now, and the player comes back.
    void killAndResume()
    {
        // The copy is taken before anything is torn down and put back after startGame, so whatever
        // the teardown writes under this key is undone: a killed process would not have got to it.
        const vestra::Data saved = vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey);
        player = nullptr;
        director->reset();
        BTManger::getInstance()->startGame();
        vestra::UserDefaults::getInstance()->setDataForKey(kGameDataKey, saved);
        open();
    }

    void advance(float seconds) { director->advance(seconds); }
    GameController& game() { return player->getGame(); }
    BoardItemController* bottle(int id) { return game().getSortController()->getController(id); }

    void touch(vestra::Vec2 point)
    {
        using Phase = vestra::EventDispatcher::TouchPhase;
        const int64_t finger = 1;
        director->getEventDispatcher()->dispatchTouches(Phase::Began, 1, &finger, &point);
        director->getEventDispatcher()->dispatchTouches(Phase::Ended, 1, &finger, &point);
        advance(1 / 60.F);
    }
    void tap(BoardItemController* target)
    {
        const vestra::Size size = GameConfigLoader::getInstance().boardItemSize;
        const bool isSpecial = target->getModel()->getType() == BoardItemModelType::COMPLICATED; // stands at its middle
        const vestra::Vec2 middle = isSpecial ? vestra::Vec2() : vestra::Vec2(size.width / 2, size.height / 2);
        touch(target->getView()->convertToWorldSpace(middle));
    }
    void press(char letter)
    {
        // Takes a lower-case letter and relies on key codes that follow the alphabet: 'u' is 20
        // places after 'a', so it becomes A + 20.
        const auto key = static_cast<vestra::KeyCode>(static_cast<int>(vestra::KeyCode::A) + letter - 'a');
        director->getEventDispatcher()->dispatchKey(key, true);
        director->getEventDispatcher()->dispatchKey(key, false);
        advance(1 / 60.F);
    }

    // As soon as the bottles can be tapped, whatever else still moves.
    void pour(int from, int to)
    {
        for (int id : { from, to }) {
            // Waits for at most 300 frames, five seconds, and taps even then. The target is looked
            // at only once the source has been tapped, since that tap can change what is
            // clickable.
            for (int i = 0; i < 300 && !game().getItemPickManager()->getClickPriority(bottle(id)); ++i)
                advance(1 / 60.F);
            tap(bottle(id));
        }
    }

    // The pours kept with a level, by bottle ids.
    std::vector<std::vector<int>> solution()
    {
        return kivcore::jsonToIntArray2(
            kivcore::readJsonFile(LevelsConfigLoader::Instance().getLevelFilePath(game().getLevelId(), 1))["solution"]);
    }

    Director* const director = Director::getInstance();
    std::unique_ptr<BoardPlayer> player;
};

INSTANTIATE_TEST_SUITE_P(
    Groups, PlayedBoard, testing::Values(1, 90), [](const auto& info) { return info.param == 1 ? "plain" : "bags"; });

TEST_P(PlayedBoard, aLevelIsWonByTapsAndTheNextOneFollows)
{
    open(5);
    for (const auto& move : solution())
        pour(move[0], move[1]);
    advance(8);
    EXPECT_EQ(game().getLevelId(), 6);
    EXPECT_TRUE(GameInputManager::getInstance().canInput());
}

TEST_P(PlayedBoard, killedInTheMiddleOfAPour)
{
    open(5);
    const auto moves = solution();
    for (size_t i = 0; i < moves.size(); ++i) {
        pour(moves[i][0], moves[i][1]);
        // The second pour is cut off 0.4 seconds after its last tap. The moves that follow rely on
        // it, so the win shows that the resumed board has kept it.
        if (i == 1) {
            advance(0.4F);
            killAndResume();
        }
    }
    advance(8);
    EXPECT_EQ(game().getLevelId(), 6);
}

// Any tap and any key at any moment, and the process killed or sent to the background.
class CarelessPlayer : public PlayedBoard {
protected:
    // From 0 to below - 1, so below has to be at least 1.
    int roll(int below) { return std::uniform_int_distribution(0, below - 1)(random); }

    void act()
    {
        // Of 100 acts about 1 kills, 1 presses r, 1 goes to the background, 9 press u, s or a, 8
        // touch anywhere and 80 aim at a bottle. A bottle whose view is absent or not running is
        // passed over.
        const int choice = roll(100);
        // Not to be used after killAndResume, which replaces the player and its game; only the
        // last branch reads it.
        const auto& bottles = game().getSortController()->getBoardItemControllers();
        if (choice == 0)
            killAndResume();
        else if (choice == 1)
            press('r');
        else if (choice == 2)
            director->getEventDispatcher()->dispatchCustomEvent("appEnterBackground");
        else if (choice < 12)
            press("usa"[roll(3)]);
        else if (choice < 20)
            touch({ static_cast<float>(roll(1080)), static_cast<float>(roll(2340)) });
        else if (BoardItemController* target = bottles[static_cast<size_t>(roll(static_cast<int>(bottles.size())))];
                 target->getView() && target->getView()->isRunning())
            tap(target);
        // Half the time the next act comes at once, otherwise after up to 0.39 seconds, so input
        // meets pours at many stages.
        if (roll(2))
            advance(static_cast<float>(roll(40)) / 100);
    }

    // What has to hold whenever nothing moves.
    void check()
    {
        touch({ 1, 1 }); // ends a choice
        advance(6); // a won level has made room for the next one
        if (!GameInputManager::getInstance().canInput())
            press('u'); // a lost one waits for an idea
        // A failure here leaves check() only; breaksNothing asks HasFailure() to end its loops.
        ASSERT_TRUE(GameInputManager::getInstance().canInput());
        game().getItemPickManager()->cancelPick();
        advance(1);
        std::map<ColorId, int> units;
        for (const auto& controller : game().getSortController()->getBoardItemControllers()) {
            // Counted before the hidden bottles are skipped below, because their units belong to
            // the totals of the colours too.
            for (const ItemModel* unit : controller->getModel()->getItems())
                ++units[unit->getColor()];
            auto* view = static_cast<BoardItemView*>(controller->getView());
            if (!view || !view->isVisible())
                continue;
            const int count = static_cast<int>(controller->getModel()->getItems().size());
            // Taking out as many views as the model has units shows whether the picture agrees
            // with the model. They are pushed back, since the game goes on after the check.
            const WaterViews shown = view->pop(count);
            ASSERT_EQ(shown.size(), static_cast<size_t>(count)) << "bottle " << controller->getId();
            view->push(shown);
            EXPECT_FALSE(view->isPouringIn() || view->isShuffling() || view->isSelected()) << "bottle " << controller->getId();
        }
        // Colours come and go by fours: 8 units pass, while 7 would mean that a pour, a key or a
        // resumed game has lost one.
        for (const auto& [color, count] : units)
            EXPECT_EQ(count % 4, 0) << "colour " << color;
        EXPECT_FALSE(game().getItemPickManager()->hasActions());
    }

    std::mt19937 random { 1 };
};

INSTANTIATE_TEST_SUITE_P(
    Groups, CarelessPlayer, testing::Values(1, 90), [](const auto& info) { return info.param == 1 ? "plain" : "bags"; });

TEST_P(CarelessPlayer, breaksNothing)
{
    const int games = std::getenv("GAMES") ? std::atoi(std::getenv("GAMES")) : 4; // 40 are ten thousand taps
    for (int i = 0; i < games && !HasFailure(); ++i) {
        SCOPED_TRACE("game " + std::to_string(i));
        // Both generators start from the number of the game, the test's own for the acts and the
        // one behind os::seedRandom, so a failure traced to "game 2" can be played again without
        // the games before it.
        random.seed(static_cast<uint32_t>(i));
        os::seedRandom(static_cast<uint32_t>(i));
        director->reset();
        BTManger::getInstance()->startGame();
        open(1 + roll(GetParam() == 1 ? 15 : 120));
        // A game is 3 rounds of 40 acts, so the usual 4 games make 480 acts for each group.
        for (int step = 0; step < 3 && !HasFailure(); ++step) {
            for (int tap = 0; tap < 40; ++tap)
                act();
            check();
        }
        player = nullptr;
    }
}

}
