/*
 * Plays the running level by tapping its bottles, not by changing the game's model. solveLevel and
 * loseLevel both wait until the board takes taps, get a list of pours, from the level file or from
 * findDeadEnd, and hand them one by one to pourByTaps. That one repeats its taps until the source
 * bottle has lost units. The board is held weakly and asked for again through gameOf at each use,
 * because it can leave the scene while a step waits; the step then ends with a StepFailure.
 */
#include "app/script/board_steps.h"

#include "app/screen_reader.h"
#include "app/script/dead_end_search.h"
#include "app/script/scripted_player.h"
#include "platform/engine/scene/scene.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tullo/config/levels_config_loader.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"

namespace {

using tullo::BoardItemController;
using tullo::GameView;
using BoardOnScreen = vestra::Weak<GameView>;

bool takesTapAt(GameView& board, vestra::Vec2 point)
{
    return tullo::GameInputManager::getInstance().isOpen() && !screen_reader::coverOf(board.getItemsNode(), point);
}

BoardOnScreen awaitBoard(ScriptedPlayer& player)
{
    // The condition only answers yes or no, so the board is looked up once more after the wait.
    player.waitUntil(isBoardOpen, "no board takes taps");
    return findBoard();
}

tullo::GameController& gameOf(const BoardOnScreen& board)
{
    // A view that still exists but no longer runs in a scene counts as gone too.
    if (!board || !board->isRunning())
        throw StepFailure("the board has gone");
    return board->getGame();
}

// Taps the source and then the target as soon as they answer, also while other bottles still move. A guide may swallow
// a tap, so each is repeated until the board shows its effect.
void pourByTaps(ScriptedPlayer& player, const BoardOnScreen& board, Pour pour)
{
    const std::string failure = "bottle " + std::to_string(pour.from) + " cannot be poured into " + std::to_string(pour.to);
    // Looks the bottle up by its id each time, so no pointer is kept from one frame to the next.
    const auto bottle = [&](int id) -> BoardItemController& {
        if (BoardItemController* found = gameOf(board).getSortController()->getController(id))
            return *found;
        throw StepFailure(failure);
    };
    const size_t unitsBefore = bottle(pour.from).getModel()->getItems().size();
    const auto tapUntilPoured = [&] {
        const tullo::ItemPickManager& picks = *gameOf(board).getItemPickManager();
        // The selection tells which tap is due. For a pour from 3 to 5, bottle 3 is tapped until
        // it is the selected one, then 5. If a tap is swallowed the selection stays as it was, and
        // the same bottle is next again.
        const BoardItemController& next = bottle(picks.getSelection() == &bottle(pour.from) ? pour.to : pour.from);
        // The view must be checked first, since middleOfBottle uses it without asking.
        if (next.getView() && picks.getClickPriority(&next) > 0 && takesTapAt(*board.get(), middleOfBottle(next)))
            player.tap(middleOfBottle(next));
        // A lost game ends the wait as well, even when the source still has its units.
        return gameOf(board).isLost() || bottle(pour.from).getModel()->getItems().size() < unitsBefore;
    };
    player.waitUntil(tapUntilPoured, failure);
}

std::vector<Pour> keptSolution(const tullo::GameController& game)
{
    const auto& levels = tullo::LevelsConfigLoader::Instance();
    const int variant = game.getSerializer() ? game.getSerializer()->getSeed() : 1;
    const std::string file = levels.getLevelFilePath(levels.getReferenceLevel(game.getLevelId()), variant);
    std::vector<Pour> pours;
    // An entry [3, 5] becomes a pour from bottle 3 into bottle 5. The variable in the loop's head
    // keeps the parsed file alive while the loop goes over a reference into it.
    for (const json11::Json level = kivcore::readJsonFile(file); const json11::Json& pour : level["solution"].array_items())
        pours.push_back({ pour[0].int_value(), pour[1].int_value() });
    if (pours.empty())
        throw StepFailure(file + " keeps no solution");
    return pours;
}

}

void solveLevel(ScriptedPlayer& player, size_t from, size_t to)
{
    const BoardOnScreen board = awaitBoard(player);
    const std::vector<Pour> pours = keptSolution(gameOf(board));
    // With 12 pours kept, a limit of 5 makes the pours 0 to 4, and the default limit is cut to 12.
    // Only a limit that reaches the end also waits for the win below.
    for (size_t i = from; i < std::min(to, pours.size()) && !gameOf(board).isWon(); ++i)
        pourByTaps(player, board, pours[i]);
    if (to >= pours.size())
        player.waitUntil([&] { return gameOf(board).isWon(); }, "the solution has not won the level");
}

void loseLevel(ScriptedPlayer& player)
{
    const BoardOnScreen board = awaitBoard(player);
    const auto pours = findDeadEnd(gameOf(board).getGameModel().getBoardItems());
    if (!pours)
        throw StepFailure("no dead end was found in this level");
    // The game may be lost before the list is used up; the remaining pours are then left out.
    for (Pour pour : *pours) {
        if (!gameOf(board).isLost())
            pourByTaps(player, board, pour);
    }
    // pourByTaps returns as soon as the source has fewer units, so the last pour can still be
    // under way here.
    player.waitUntil([&] { return !gameOf(board).getItemPickManager()->hasOpenActions(); }, "the last pour does not end");
}

GameView* findBoard()
{
    GameView* board = nullptr;
    screen_reader::forEachVisibleNode(vestra::Director::getInstance()->getRunningScene(), [&](vestra::Node* node) {
        if (auto* view = dynamic_cast<GameView*>(node))
            board = view;
    });
    return board;
}

vestra::Vec2 middleOfBottle(const BoardItemController& bottle)
{
    const vestra::Node* view = bottle.getView();
    // convertToWorldSpace applies the view's scale, so it is divided out first: a size of 100 at
    // scale 0.5 becomes 200 here and 100 again on the screen.
    const vestra::Size size = bottle.getModel()->getSize() * (1 / view->getScale());
    const vestra::Vec2 anchor = bottle.getModel()->getAnchorPoint();
    // The offset runs from the anchor to the middle. A size of 80 by 200 with the anchor at (0.5,
    // 0) gives (0, 100).
    return view->convertToWorldSpace({ size.width * (0.5f - anchor.x), size.height * (0.5f - anchor.y) });
}

int levelOnScreen()
{
    const GameView* board = findBoard();
    return board ? board->getGame().getLevelId() : 0;
}

bool isBoardOpen()
{
    GameView* board = findBoard();
    const vestra::Size screen = vestra::Director::getInstance()->getWindowSize();
    // Only the middle of the screen is tested, so something that covers just a corner does not
    // close the board.
    return board && takesTapAt(*board, { screen.width / 2, screen.height / 2 });
}
