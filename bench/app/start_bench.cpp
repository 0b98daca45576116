// The start of the player whom the fortnight leaves, from the command until the home page has taken a tap. It stays below 0.8 s,
// with and without the servers. Every frame is drawn, and none is shorter than on a display.
#include "app/host/child_process.h"
#include "app/script/screen_steps.h"
#include "bench/app/fortnight.h"
#include "bench/app/graphics_card.h"
#include "bench/frame_time.h"

#include <benchmark/benchmark.h>

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

struct Start {
    double seconds = 0;
    double onEngineThread = 0; // ms of processor time
    double inGL = 0; // of those
    int frames = 0;
};

// A child process has its libraries already. The real program loads them, and ends at once on an option that it does not know.
double secondsToLoadTheProgram()
{
    const auto began = Clock::now();
    benchmark::DoNotOptimize(std::system("exec " BUILD_FOLDER "/programs/play --nothing 2>/dev/null"));
    return Seconds(Clock::now() - began).count();
}

bool startAndTap(const Options& options, Start& start)
{
    const auto began = Clock::now();
    const auto play = [&](const ScriptedGame& game) -> std::optional<std::string> {
        Clock::time_point frameBegan;
        game.player.wantsNextFrame = [&] { return frameBegan = Clock::now(), true; };
        game.player.onFrameDrawn = [&] { std::this_thread::sleep_until(frameBegan + Seconds(1 / 60.0)); };
        try {
            game.player.begin();
            pressButton(game.player, "点主页", 0);
        } catch (const StepFailure& failure) {
            return failure.what();
        }
        start = { .seconds = Seconds(Clock::now() - began).count(),
            .onEngineThread = threadMilliseconds(),
            .inGL = graphics_card::milliseconds(),
            .frames = static_cast<int>(vestra::Director::getInstance()->getFrameCount()) };
        return {};
    };
    return runInChildProcess([&] { return hostGame(options, play); }) == EXIT_SUCCESS;
}

void startOfTheGame(benchmark::State& state, bool offline)
{
    Start& start = sharedWithChildren<Start>();
    for (auto _ : state) {
        std::optional<Options> options = afterTheFortnight();
        if (options)
            options->offline = offline;
        if (!options || !startAndTap(*options, start))
            return state.SkipWithError("the game does not start");
        state.SetIterationTime(secondsToLoadTheProgram() + start.seconds);
    }
    state.counters["frames"] = start.frames;
    state.counters["engine thread (ms)"] = start.onEngineThread;
    state.counters["of it in GL (ms)"] = start.inGL;
}
BENCHMARK_CAPTURE(startOfTheGame, online, false)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(startOfTheGame, offline, true)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}
