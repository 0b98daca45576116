// A level with all its bars. A frame with three pours may take 0.3 ms of processor time and 15 draw calls, and no frame between
// the last pour and the next board 16 ms.
#include "app/screen_reader.h"
#include "bench/frame_time.h"
#include "platform/engine/file/user_defaults.h"
#include "platform/engine/render/renderer.h"
#include "src/tullo/play/game_controller.h"
#include "tests/marbo_game/support/played_level.h"

#include <benchmark/benchmark.h>

namespace z5 {
namespace {

constexpr int fullBoard = 70; // a level

// Each benchmark makes an object of its own, so longest starts at 0 and no level is left over from
// the other.
class MeasuredLevel : public PlayedLevel {
public:
    void threePours(benchmark::State& state)
    {
        constexpr int framesOfAPour = 40;
        host.startInfo.collectTypes = { z5GameCollectType::goldSheet, z5GameCollectType::cardPack };
        enter(fullBoard);
        waitForPrefetch();
        int frames = 0, drawCalls = 0;
        for (auto _ : state) {
            // Every 40 frames the clock stops for a fresh board with new pours. 400 iterations
            // thus measure ten rounds of 40 frames, or two thirds of a second each.
            if (frames++ % framesOfAPour == 0) {
                state.PauseTiming();
                protocol().restartGame(false);
                pass(1.5F);
                if (startPours() < 3)
                    state.SkipWithError("the level has no three pours");
                // Lets the pours get under way, so that the draw calls are read while bottles are
                // in the air.
                advance(0.3F);
                drawCalls = std::max(drawCalls, director->getRenderer()->getDrawnBatches());
                state.ResumeTiming();
            }
            frame(1 / 60.F);
        }
        state.counters["draw calls"] = drawCalls;
    }

    // All pours but the last are played unmeasured. The last pour and each frame after it are
    // measured one by one, since the longest counts here and not the sum.
    void fromTheLastPourToTheNextBoard(benchmark::State& state)
    {
        // A win after which the player is to be asked for a rating would lead home.
        vestra::UserDefaults::getInstance()->setIntegerForKey("UserDefault_RatedStarLastPopLevel", fullBoard);
        enter(fullBoard - 2); // The third win opens a chest.
        waitForPrefetch();
        for (auto _ : state) {
            const size_t pours = solutionLength();
            playSolution(0, pours - 1, 3);
            // Read before the last pour, so that a higher count later can only come from the next
            // board.
            const long starts = timesHeard("onGameStart");
            measure([&] { playSolution(pours - 1, pours, 0); });
            // The loop ends after 60 frames in which the next board has started. If it does not
            // come, the limit of 3000 frames gives up after 50 s of game time.
            for (int frames = 0, ofNextBoard = 0; ofNextBoard < 60; ++frames) {
                if (frames > 3000)
                    return state.SkipWithError("the next board does not come");
                // The search runs every 30 frames, outside measure, so that the longest frame
                // includes the tap but not the search.
                const auto button = frames % 30 == 0 ? screen_reader::findButton("领取按钮") : std::nullopt;
                measure([&] {
                    if (button)
                        tap(*button);
                    frame(1 / 60.F);
                });
                ofNextBoard += timesHeard("onGameStart") > starts;
            }
        }
        state.counters["longest frame (ms)"] = longest;
    }

private:
    void TestBody() override { }

    void waitForPrefetch()
    {
        // Pictures are loaded by other threads in real time, which simulated frames alone would
        // not wait for.
        runInRealTime([this] { frame(1 / 60.F); });
    }

    void measure(const Done& work)
    {
        const double began = threadMilliseconds();
        work();
        longest = std::max(longest, threadMilliseconds() - began);
    }

    // Whatever fits: what matters is that three bottles fly. Gives how many do.
    int startPours()
    {
        tullo::ItemPickManager* hand = board().getItemPickManager();
        const tullo::BoardItemControllers all = board().getSortController()->getBoardItemControllers();
        int pours = 0;
        for (tullo::BoardItemController* from : all) {
            for (tullo::BoardItemController* to : all) {
                // The conditions are asked anew for each pair, because an earlier pour changes
                // what the bottles can take. After three pours the remaining pairs are skipped, so
                // the result is 3 at most.
                if (pours == 3 || from == to || !hand->getClickPriority(from) || !to->getView()
                    || !to->canPush(from->getModel()->getTopItemColor()))
                    continue;
                // Two clicks count as a pour only if they have changed what bottles() gives.
                const std::string before = bottles();
                hand->onItemClick(from);
                hand->onItemClick(to);
                pours += bottles() != before;
            }
        }
        return pours;
    }

    double longest = 0;
};

void threePours(benchmark::State& state) { MeasuredLevel().threePours(state); }
BENCHMARK(threePours)->Unit(benchmark::kMillisecond)->Iterations(400);

void fromTheLastPourToTheNextBoard(benchmark::State& state) { MeasuredLevel().fromTheLastPourToTheNextBoard(state); }
BENCHMARK(fromTheLastPourToTheNextBoard)->Unit(benchmark::kMillisecond)->Iterations(3);

}
}
