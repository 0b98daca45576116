// The whole game on the screen. A level stands within 150 ms. A change of tab and the opening of a popup each fit into one
// frame of 16 ms.
#include "app/host/heap.h"
#include "app/screen_reader.h"
#include "app/script/board_steps.h"
#include "bench/frame_time.h"
#include "src/marbo_game/control/game_control.h"
#include "src/marbo_proj/game/game_adapter.h"
#include "tests/marbo_proj/support/project_fixture.h"

#include <benchmark/benchmark.h>
#include <thread>

using namespace z5;

namespace {

const bool hasHostsHeap = (prepareHeap(), true); // Every benchmark of this program allocates as the game does.

constexpr int fullBoard = 70; // a level

class Game : public ProjectFixture {
public:
    Game()
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        launch(fullBoard);
        advance(1);
        // That second took no real time, and a thread is still loading the sheets of the tabs.
        std::this_thread::sleep_for(std::chrono::seconds(1));
        advance(0.1F);
    }

    void frame() { ProjectFixture::frame(1 / 60.F); }

    // What a tap causes happens inside a frame.
    void frameWith(std::function<void()> action)
    {
        director->getRunningScene()->scheduleOnce([action](float) { action(); }, 0, "action");
        frame();
    }

    static z5GameProtocol& protocol()
    {
        return static_cast<z5GameAdapter&>(feature<IGamePlayFeature>()).getLevelSystem().getControl().getProtocol();
    }

    void startLevel()
    {
        findBoard() ? protocol().restartGame(true) : protocol().startGame();
        frame();
    }

    void waitForPrefetch()
    {
        runInRealTime([this] { frame(); });
    }

    // Wins the level and takes the chest and the coins. Gives the processor time of the longest frame until the next board.
    double longestFrameOfAWin()
    {
        double longest = 0;
        for (int frames = 0; frames < 3000 && levelOnScreen() == fullBoard; ++frames) {
            auto button = frames % 30 == 29 ? screen_reader::findButton("reward_take") : std::nullopt;
            const double began = threadMilliseconds();
            if (frames == 0)
                protocol().succeedGame();
            if (button)
                tap(*button);
            frame();
            longest = std::max(longest, threadMilliseconds() - began);
        }
        return longest;
    }

private:
    void TestBody() override { }
};

void enterLevel(benchmark::State& state)
{
    Game game;
    for (auto _ : state)
        game.startLevel();
}
BENCHMARK(enterLevel)->Unit(benchmark::kMillisecond)->Iterations(10);

void winWithAChest(benchmark::State& state)
{
    Game game;
    // A win after which the player is to be asked for a rating would lead home.
    vestra::UserDefaults::getInstance()->setIntegerForKey("UserDefault_RatedStarLastPopLevel", fullBoard);
    game.startLevel();
    game.waitForPrefetch();
    for (auto _ : state)
        state.counters["longest frame (ms)"] = game.longestFrameOfAWin();
    if (levelOnScreen() != fullBoard + 1)
        state.SkipWithError("the next board does not come");
}
BENCHMARK(winWithAChest)->Unit(benchmark::kMillisecond)->Iterations(1);

void returnHome(benchmark::State& state)
{
    Game game;
    for (auto _ : state) {
        state.PauseTiming();
        game.startLevel();
        state.ResumeTiming();
        game.protocol().breakGame();
        game.protocol().quitGame();
        game.frame();
    }
}
BENCHMARK(returnHome)->Unit(benchmark::kMillisecond)->Iterations(5);

// The first visit builds the page, so it is the slowest.
void firstChangeOfTab(benchmark::State& state)
{
    Game game;
    for (auto _ : state)
        game.frameWith([&] { feature<INavigatorFeature>().jumpToTab(static_cast<z5NavTabType>(state.range(0))); });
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
