// A board on the screen. A frame of a full one with three pours at once may take 2 ms and 60 draw calls; a level stands within
// 150 ms.
#include "app/board_player.h"
#include "platform/base/device.h"
#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"

#include <benchmark/benchmark.h>

using namespace tullo;
using vestra::Director;

namespace {

constexpr int FULL_BOARD = 70; // a level

class Board {
public:
    // Both benchmarks share this one board, so the costly setup runs once, at the first call and
    // before any timed loop.
    static Board& get()
    {
        static Board board;
        return board;
    }

    void startLevel()
    {
        // The level is built and then carried through one frame, so enterLevel times both.
        player->getGame().startGame(FULL_BOARD, parent, true, 4);
        frame();
    }
    void frame() { director->runFrame(1 / 60.F, Director::FrameEnd::Visited); }

    // Whatever fits: what matters is that three bottles fly. Gives how many do.
    int startPours()
    {
        GameController& game = player->getGame();
        ItemPickManager* hand = game.getItemPickManager();
        const BoardItemControllers bottles = game.getSortController()->getBoardItemControllers();
        for (BoardItemController* from : bottles)
            for (BoardItemController* to : bottles) {
                // The last action id serves as the number of pours begun. Once it is 3 the
                // remaining pairs are passed over, and a pair also needs a source that can be
                // picked and a target that accepts its top colour.
                if (hand->getLastActionId() == 3 || from == to || !hand->getClickPriority(from) || !to->getView()
                    || !to->canPush(from->getModel()->getTopItemColor()))
                    continue;
                // A pour takes two clicks, the source first and then the target.
                hand->onItemClick(from);
                hand->onItemClick(to);
            }
        return hand->getLastActionId();
    }

    Director* const director = Director::getInstance();

private:
    Board()
    {
        // The drivers have to be chosen before the view is created; the final 0 leaves any that
        // the environment already sets.
        setenv("SDL_VIDEODRIVER", "offscreen", 0);
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        os::setAssetFolder(SOURCE_FOLDER "/build/content/");
        director->setGLView(vestra::GLView::create("bench"));
        director->getGLView()->setDesignResolutionSize(1080, 2340, vestra::ResolutionPolicy::WidthFixed);
        tressil::zappetBtLoader::addMetaToKivLader();
        BTManger::getInstance()->startGame();
        player = std::make_unique<BoardPlayer>(90, FULL_BOARD);
        director->runScene(player->getScene());
        player->getScene()->addChild(parent);
        director->advance(1);
    }

    std::unique_ptr<BoardPlayer> player;
    // Member initialisers run before the constructor's body, so the node exists when the body adds
    // it to the scene.
    const vestra::RefPtr<vestra::Node> parent { vestra::Node::create() };
};

void threePours(benchmark::State& state)
{
    Board& board = Board::get();
    int frame = 0, drawCalls = 0;
    for (auto _ : state) {
        // The pours end after a while, so the level begins anew every 60 frames, outside the
        // timing: 300 iterations make five rounds, at frames 0, 60, 120, 180 and 240.
        if (frame++ % 60 == 0) {
            state.PauseTiming();
            board.startLevel();
            board.director->advance(1);
            if (board.startPours() < 3)
                state.SkipWithError("the level has no three pours");
            // Moves 0.4 s into the pours, so the timed second runs from 0.4 s to 1.4 s after the
            // clicks.
            board.director->advance(0.4F);
            // Read once a round, at this point of the pours; the counter shows the highest of
            // these readings.
            drawCalls = std::max(drawCalls, board.director->getRenderer()->getDrawnBatches());
            state.ResumeTiming();
        }
        board.frame();
    }
    state.counters["draw calls"] = drawCalls;
}
BENCHMARK(threePours)->Unit(benchmark::kMillisecond)->Iterations(300);

void enterLevel(benchmark::State& state)
{
    Board& board = Board::get();
    for (auto _ : state)
        board.startLevel();
}
BENCHMARK(enterLevel)->Unit(benchmark::kMillisecond)->Iterations(10);

}
