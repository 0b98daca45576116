// The whole game on the screen. A frame of a full board with three pours at once may take 2 ms and 60 draw calls, and a level
// stands within 150 ms. A change of tab and the opening of a popup each fit into one frame of 16 ms.
#include "app/script/board_steps.h"
#include "platform/engine/render/renderer.h"
#include "src/marbo_game/control/game_control.h"
#include "src/marbo_proj/game/game_adapter.h"
#include "src/tullo/play/game_controller.h"
#include "src/tullo/views/game_view.h"
#include "tests/marbo_proj/support/project_fixture.h"

#include <benchmark/benchmark.h>

using namespace tullo;
using namespace z5;

namespace {

constexpr int fullBoard = 70; // a level

class Game : public ProjectFixture {
public:
    Game()
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        launch(fullBoard);
        advance(1);
    }
    using ProjectFixture::advance, ProjectFixture::director;

    void frame() { ProjectFixture::frame(1 / 60.F); }

    void startLevel()
    {
        z5GameProtocol& protocol
            = static_cast<z5GameAdapter&>(feature<IGamePlayFeature>()).getLevelSystem().getControl().getProtocol();
        findBoard() ? protocol.restartGame(true) : protocol.startGame();
        frame();
    }

    // Whatever fits: what matters is that three bottles fly. Gives how many do.
    int startPours()
    {
        GameController& game = findBoard()->getGame();
        ItemPickManager* hand = game.getItemPickManager();
        const BoardItemControllers bottles = game.getSortController()->getBoardItemControllers();
        for (BoardItemController* from : bottles)
            for (BoardItemController* to : bottles) {
                if (hand->getLastActionId() == 3 || from == to || !hand->getClickPriority(from) || !to->getView()
                    || !to->canPush(from->getModel()->getTopItemColor()))
                    continue;
                hand->onItemClick(from);
                hand->onItemClick(to);
            }
        return hand->getLastActionId();
    }

private:
    void TestBody() override { }
};

void threePours(benchmark::State& state)
{
    Game game;
    int frame = 0, drawCalls = 0;
    for (auto _ : state) {
        if (frame++ % 60 == 0) {
            state.PauseTiming();
            game.startLevel();
            game.advance(1);
            if (game.startPours() < 3)
                state.SkipWithError("the level has no three pours");
            game.advance(0.4F);
            drawCalls = std::max(drawCalls, game.director->getRenderer()->getDrawnBatches());
            state.ResumeTiming();
        }
        game.frame();
    }
    state.counters["draw calls"] = drawCalls;
}
BENCHMARK(threePours)->Unit(benchmark::kMillisecond)->Iterations(300);

void enterLevel(benchmark::State& state)
{
    Game game;
    for (auto _ : state)
        game.startLevel();
}
BENCHMARK(enterLevel)->Unit(benchmark::kMillisecond)->Iterations(10);

// The first visit builds the page, so it is the slowest.
void firstChangeOfTab(benchmark::State& state)
{
    Game game;
    for (auto _ : state) {
        feature<INavigatorFeature>().jumpToTab(static_cast<z5NavTabType>(state.range(0)));
        game.frame();
    }
}
BENCHMARK(firstChangeOfTab)->Unit(benchmark::kMillisecond)->Iterations(1)->Arg(1)->Arg(2)->Arg(4)->Arg(5);

void firstPopup(benchmark::State& state)
{
    Game game;
    for (auto _ : state) {
        feature<IMainTabFeature>().showRatedStarLayer({});
        game.frame();
    }
}
BENCHMARK(firstPopup)->Unit(benchmark::kMillisecond)->Iterations(1);

}
