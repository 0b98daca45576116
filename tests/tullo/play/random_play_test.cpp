// Careless players: any tap, any booster, at any moment of the animations.
#include "platform/base/random.h"
#include "platform/engine/input/event_dispatcher.h"
#include "src/tullo/rules/item_solver.h"
#include "tests/tullo/play/board_test.h"

#include <numeric>
#include <random>

namespace tullo {
namespace {

using enum BoardItemModelType;

// Each game is driven by its seed: act() does one careless thing, settle() runs what is pending to
// its end, and check() tests the board at rest. playOne() joins them and also kills and resumes
// the game. An ASSERT leaves just the function it stands in, so callers ask HasFatalFailure().
class RandomPlay : public BoardTest {
protected:
    // Gives 0 to below - 1. below has to be at least 1, or the distribution's bounds would be
    // reversed, so lists must not be empty.
    int roll(int below) { return std::uniform_int_distribution(0, below - 1)(random); }

    // One or two bottles of each colour, and two empty ones; some units are hidden, some bottles are closed.
    Bottles randomBoard()
    {
        const int colors = 4 + roll(bags ? 7 : 3);
        std::string units;
        // Up to two colours come twice: with colors = 5 and repeated = 2 the letters are a, b, c,
        // a, b. Each colour still has a multiple of fullBottle units, which check() relies on.
        const int repeated = roll(3);
        for (int color = 0; color < colors; ++color)
            units += std::string(fullBottle, static_cast<char>('a' + color % (colors - repeated)));
        if (roll(2))
            std::shuffle(units.begin(), units.end(), random);
        else // nearly sorted, so that one bottle after the other is finished
            for (size_t top = fullBottle - 1; top < units.size(); top += fullBottle)
                std::swap(units[top], units[roll(static_cast<int>(units.size()))]);
        // Upper case marks a hidden unit of the same colour, so check() lowers it before counting.
        for (char& unit : units)
            if (roll(8) == 0)
                unit = static_cast<char>(std::toupper(unit));

        Bottles bottles;
        for (int i = 0; i < colors; ++i) {
            bottles.emplace_back(units.substr(static_cast<size_t>(i) * fullBottle, fullBottle));
            if (i > 2 && roll(3) == 0) {
                bottles[i].type = CURTAIN;
                bottles[i].number = 1 + roll(2);
                bottles[i].color = bags ? 0 : 'a';
            } else if (!bags && i > 2 && roll(4) == 0) {
                bottles[i].type = PLASTER;
            }
        }
        bottles.emplace_back("", !bags && roll(3) == 0 ? CLAY : BOTTLE);
        bottles.emplace_back("");
        bottles.emplace_back("", AD_BOTTLE);
        if (!bags)
            bottles.emplace_back("", BACKUP_BOTTLE);
        return bottles;
    }

    // Lets up to pace - 1 answers arrive, then does one thing. A waiting video ends one time in
    // ten; otherwise choice decides, with 6 to 19 for a pour and 20 to 33 for a tap on a bottle.
    // Without a bag or spare area, 3 to 5 fall through to the branches below. From 34 on, or when
    // no bottle can be tapped, one waiting answer arrives.
    void act()
    {
        for (int i = roll(pace); i > 0; --i)
            answers->give(roll(static_cast<int>(answers->size()) + 1));
        BoardItemControllers bottles;
        for (const auto& bottle : game->getSortController()->getBoardItemControllers())
            if (bottle->getView() && bottle->getView()->isVisible())
                bottles.push_back(bottle);
        const int choice = roll(40);
        if (!host.videos.empty() && roll(10) == 0)
            endVideo();
        else if (choice == 0)
            use(ButtonClickEvent::UNDO);
        else if (choice == 1)
            use(ButtonClickEvent::ADD_BOTTLE);
        else if (choice == 2)
            swap();
        else if (choice == 3 && game->getPackageBagAreaController())
            tapBagButton();
        else if (choice < 6 && game->getSpareAreaController())
            game->getItemPickManager()->onItemClick(game->getSpareAreaController()->getController(firstSpareSlotId + roll(3)));
        else if (choice < 34 && !bottles.empty() && GameInputManager::getInstance().canInput())
            choice < 20 ? pourSomething(bottles) : game->getItemPickManager()->onItemClick(oneOf(bottles));
        else if (answers->size())
            answers->give(roll(static_cast<int>(answers->size())));
    }

    BoardItemController* oneOf(const BoardItemControllers& bottles) { return bottles[roll(static_cast<int>(bottles.size()))]; }

    // Draws pairs until one fits, since blind taps would seldom move water. After 30 misses no tap
    // is made.
    void pourSomething(const BoardItemControllers& bottles)
    {
        // With a bottle still picked, the first tap below could end an old pour instead of
        // starting a new one.
        game->getItemPickManager()->cancelPick();
        for (int attempt = 0; attempt < 30; ++attempt) {
            BoardItemController *from = oneOf(bottles), *to = oneOf(bottles);
            if (from == to || to->isEmpty() || !from->isPickable() || !to->canPush(from->getModel()->getTopItemColor()))
                continue;
            game->getItemPickManager()->onItemClick(from);
            return game->getItemPickManager()->onItemClick(to);
        }
    }

    void endVideo()
    {
        advance(0.1F); // a loss has been told
        const bool watched = roll(3) > 0;
        // Two videos in three are watched. The losses so far then count as answered, so that
        // check() does not take the revived board for a lost one.
        if (watched)
            revivals = host.losses;
        host.endVideo(watched);
    }

    void tapBagButton()
    {
        const auto* bag
            = static_cast<FakePackageBagView*>(game->getPackageBagAreaController()->getControllers().back()->getView());
        // The callback is called directly, not through a touch, so the input state is asked here.
        if (bag && bag->clicked && GameInputManager::getInstance().canInput())
            bag->clicked();
    }

    void swap()
    {
        if (!use(ButtonClickEvent::SWAP) && !GameInputManager::getInstance().isInState(GameInputType::SWAP))
            return;
        for (int i = roll(4) * 5; i > 0 && answers->size(); --i) // the player takes time to choose
            answers->give(roll(static_cast<int>(answers->size())));
        const vestra::Vec2 point { static_cast<float>(roll(1000)), static_cast<float>(roll(1200)) };
        const int64_t finger = 1;
        using Phase = vestra::EventDispatcher::TouchPhase;
        auto* events = vestra::Director::getInstance()->getEventDispatcher();
        events->dispatchTouches(Phase::Began, 1, &finger, &point);
        events->dispatchTouches(Phase::Ended, 1, &finger, &point);
        // Wherever the tap landed, on a bottle or beside one, the choosing has to be over.
        ASSERT_FALSE(GameInputManager::getInstance().isInState(GameInputType::SWAP));
    }

    // Time and the end of a video can bring new answers or videos, so this repeats until neither
    // is left. The last advance serves what the final round set off.
    void settle()
    {
        do {
            answers->giveAll();
            advance(0.7F); // flights of water, notices, the delayed store
            if (!host.videos.empty())
                endVideo();
        } while (answers->size() || !host.videos.empty());
        advance(0.7F);
    }

    // spareTops gets one entry for each unlocked slot, null for an empty one, so that free slots
    // count as room.
    int judge(int budget) const
    {
        Items spareTops;
        for (const SpareSlotModel* slot : game->getGameModel().getSpareSlots())
            if (slot->isUnlocked())
                spareTops.push_back(slot->isEmpty() ? nullptr : slot->getItems().back());
        return ItemSolver::evaluateState(game->getGameModel().getBoardItems(), spareTops, fullBottle, budget);
    }

    // What has to hold whenever nothing moves.
    void check()
    {
        std::map<char, int> count;
        int units = 0;
        GameModel& model = game->getGameModel();
        for (const auto& bottle : game->getSortController()->getBoardItemControllers()) {
            ASSERT_LE(bottle->getModel()->getItems().size(), fullBottle);
            for (char unit : unitsOf(bottle->getModel()))
                ++count[static_cast<char>(std::tolower(unit))], ++units;
            const auto* bottleView = static_cast<FakeBoardItemView*>(bottle->getView());
            if (bottleView && bottleView->isVisible()) {
                ASSERT_EQ(bottleView->waters.size(), bottle->getModel()->getItems().size()) << "bottle " << bottle->getId();
            }
        }
        for (const SpareSlotModel* slot : model.getSpareSlots())
            for (char unit : unitsOf(slot))
                ++count[unit], ++units;
        for (auto [color, number] : count)
            ASSERT_EQ(number % fullBottle, 0) << color; // a packed set is gone as a whole
        if (game->getPackageBagAreaController()) {
            // A copy, to which the bags on show are added: eight units of one colour need two
            // bags, whether on show or still to come.
            ColorCounts bagsToCome = model.getPackageBagAreaModel()->getUnusedColorsForPackageBags();
            for (const PackageBagModel* bag : model.getPackageBags())
                if (bag->getColor() != noColor)
                    ++bagsToCome[bag->getColor()];
            for (auto [color, number] : count)
                ASSERT_EQ(bagsToCome[color - 'a'], number / fullBottle) << describe(); // or a set could never leave
            for (const auto& bottle : game->getSortController()->getBoardItemControllers())
                for (const PackageBagModel* bag : model.getPackageBags())
                    ASSERT_FALSE(bottle->isFinished() && bottle->getModel()->getType() == BOTTLE && !bag->isLocked()
                        && bag->getColor() == bottle->getModel()->getTopItemColor())
                        << "a bottle and its bag wait for each other\n"
                        << describe();
        }
        ASSERT_FALSE(game->getItemPickManager()->hasActions());
        ASSERT_FALSE(game->getItemPickManager()->hasOpenActions());
        // A loss stays open until revivals has caught up with host.losses.
        const bool lost = host.losses > revivals;
        const bool over = host.wins || lost;
        // An open loss has to be a dead end for the solver too. Otherwise a won board must not be
        // judged OPEN, nor one in play DEAD_END. After giving up, play may go on from a dead end,
        // so this second test is left out.
        if (lost) {
            ASSERT_EQ(judge(1000), ItemSolver::DEAD_END) << describe();
        } else if (GameConfigLoader::getInstance().isUseReliveBoard() && !gaveUp) {
            ASSERT_NE(judge(0), host.wins ? ItemSolver::OPEN : ItemSolver::DEAD_END) << describe();
        }
        ASSERT_EQ(GameInputManager::getInstance().canInput(), !over) << describe();
        ASSERT_LE(host.wins, 1);
        ASSERT_LE(host.losses, revivals + 1);
        ASSERT_TRUE(units > 0 || host.wins);
    }

    // Nothing is lost: the board comes back with every unit where the last tap put it.
    void quitWhileThingsMove()
    {
        for (int i = 0; i < 20; ++i)
            act();
        goToBackground();
        const std::string before = contents();
        if (game->isWon() || vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey).isNull())
            return settle();
        answers->atOnce = false;
        killAndResume();
        // Compared ahead of settle(), which would let the resumed board move on.
        ASSERT_EQ(contents(), before);
        ASSERT_TRUE(Serializer::canDeserialize(usualLevel));
        revivals = 0;
        settle();
        check();
    }

    // Up to 12 steps of 40 acts, each settled and checked, with an open loss answered in between.
    // Then step % 4 decides: 1 kills the game while things move, 2 sends it to the background
    // first, 3 kills it at rest, and 0 goes straight on.
    void playOne()
    {
        host = FakeHost();
        host.videosLast = roll(2);
        revivals = 0;
        gaveUp = false;
        pace = 1 + roll(5);
        // The new board gets its own list, so the former board's answers can still be given after
        // start() without mixing with it.
        const SharedAnswers late = std::exchange(answers, std::make_shared<Answers>());
        answers->atOnce = roll(4) == 0;
        start(randomBoard());
        late->giveAll(); // to the board that is gone
        settle();
        for (int step = 0; step < 12 && !host.wins; ++step) {
            for (int i = 0; i < 40; ++i)
                act();
            settle();
            check();
            if (HasFatalFailure())
                return;
            if (host.losses > revivals && !host.wins) {
                // Set before choose(), so that the check below sees no open loss.
                revivals = host.losses;
                // The mask drops what is not offered: with host.options = 1, a roll of 2 becomes
                // 0.
                const int choice = roll(3) & host.options; // GIVE_UP, if it is not on offer
                gaveUp = choice == TulloGameDelegate::GIVE_UP;
                host.choose(choice);
                settle();
                check();
            }
            if (host.wins)
                break;
            if (step % 4 == 1) { // killed while things move: the last changes may be lost, but nothing else
                for (int i = 0; i < 20; ++i)
                    act();
                // Half of the time a pending store gets the time to run; otherwise the kill may
                // come before it.
                if (roll(2))
                    advance(0.2F);
                const bool saved = !vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey).isNull();
                ASSERT_EQ(Serializer::canDeserialize(usualLevel), saved);
                killAndResume();
                revivals = 0;
                settle();
                check();
                if (HasFatalFailure())
                    return;
            }
            if (step % 4 == 2) {
                quitWhileThingsMove();
                if (HasFatalFailure())
                    return;
            }
            if (step % 4 != 3)
                continue;
            game->getItemPickManager()->cancelPick();
            // Taken at rest, so here the resumed board has to match in full.
            const std::string before = describe();
            const auto props = host.props;
            const bool saved = !vestra::UserDefaults::getInstance()->getDataForKey(kGameDataKey).isNull();
            killAndResume();
            revivals = 0;
            settle();
            if (saved) {
                ASSERT_EQ(describe(), before);
                ASSERT_EQ(host.props, props) << "all props had taken effect";
            }
        }
        // No settle() follows, so answers may still be waiting when the next playOne() takes them
        // over as late.
        for (int i = 0; i < 20 && !host.wins; ++i)
            act();
    }

    // Both generators are seeded with the game's number, so the number in the trace is enough to
    // repeat a failing game's draws.
    void play(int games)
    {
        for (int i = 0; i < games && !HasFatalFailure(); ++i) {
            random.seed(static_cast<uint32_t>(i));
            os::seedRandom(static_cast<uint32_t>(i));
            SCOPED_TRACE("game " + std::to_string(i));
            playOne();
        }
    }

    bool bags = false;
    int pace = 1; // how fast things move while the player acts
    std::mt19937 random;
    // Losses already answered, by a watched video or by a choice in playOne().
    int revivals = 0;
    bool gaveUp = false; // and went on nevertheless
};

TEST_F(RandomPlay, plainMode) { play(60); }

TEST_F(RandomPlay, plainModeWithGrowingColumns)
{
    setMode(PlayMode::PLAIN, true, true);
    play(60);
}

TEST_F(RandomPlay, plainModeWithSpareSlots)
{
    GameConfigLoader::getInstance().spareAreaShown = true;
    play(60);
}

TEST_F(RandomPlay, plainModePickingWater)
{
    GameConfigLoader::getInstance().selectMode = 0;
    play(60);
}

TEST_F(RandomPlay, bagMode)
{
    // bags shapes what randomBoard() builds and setMode() sets up the game, so the two have to
    // agree.
    bags = true;
    setMode(PlayMode::BAGS);
    play(60);
}

TEST_F(RandomPlay, bagModeWithTips)
{
    bags = true;
    setMode(PlayMode::BAGS, false);
    play(60);
}

}
}
