// The start of the player whom the fortnight leaves, from the command until the home page, or the first window over it, has taken
// a tap. It stays below 0.8 s, with and without the servers. The game runs as for a person: in real time, with every frame drawn.
#include "app/host/child_process.h"
#include "app/screen_reader.h"
#include "bench/app/fortnight.h"
#include "bench/app/graphics_card.h"
#include "bench/frame_time.h"
#include "platform/engine/action/scheduler.h"

#include <benchmark/benchmark.h>

namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;
using TouchPhase = vestra::EventDispatcher::TouchPhase;

constexpr unsigned mostFrames = 1000;

struct Start {
    Clock::time_point began, tapped;
    double onEngineThread = 0; // ms of processor time
    double inGL = 0; // of those
};

// A child process has its libraries already. The real program loads them, and ends at once on an option that it does not know.
Seconds timeToLoadTheProgram()
{
    const auto began = Clock::now();
    benchmark::DoNotOptimize(std::system("exec " BUILD_FOLDER "/programs/play --nothing 2>/dev/null"));
    return Clock::now() - began;
}

std::optional<vestra::Vec2> findFirstButton()
{
    if (!vestra::Director::getInstance()->getRunningScene())
        return {};
    for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit()) {
        if (!screen_reader::isNamed(button, "屏蔽层")) // the shield that swallows taps
            return button.middle;
    }
    return {};
}

// It looks at what the frame before has drawn.
void tapFirstButton(Start& start)
{
    vestra::Director& director = *vestra::Director::getInstance();
    const auto button = findFirstButton();
    if (!button && director.getFrameCount() < mostFrames)
        return vestra::runOnEngineThread([&start] { tapFirstButton(start); });
    if (button) {
        constexpr int64_t finger = 0;
        for (const TouchPhase phase : { TouchPhase::Began, TouchPhase::Ended })
            director.getEventDispatcher()->dispatchTouches(phase, 1, &finger, &*button);
        start.tapped = Clock::now();
        start.onEngineThread = threadMilliseconds();
        start.inGL = graphics_card::milliseconds();
    }
    director.end("");
}

bool launch(const Options& options, Start& start)
{
    start = { .began = Clock::now() };
    const int status = runInChildProcess([&] {
        vestra::runOnEngineThread([&start] { tapFirstButton(start); });
        return hostGame(options, {});
    });
    return status == EXIT_SUCCESS && start.tapped > start.began;
}

void startOfTheGame(benchmark::State& state, bool offline)
{
    Start& start = sharedWithChildren<Start>();
    for (auto _ : state) {
        std::optional<Options> options = afterTheFortnight();
        if (!options)
            return state.SkipWithError("the fortnight has failed");
        options->offline = offline;
        options->script.clear();
        // The stars of the last levels fly at the first launch, so the second one is measured.
        if (!launch(*options, start) || !launch(*options, start))
            return state.SkipWithError("the home page takes no tap");
        state.SetIterationTime(Seconds(timeToLoadTheProgram() + (start.tapped - start.began)).count());
    }
    state.counters["engine thread (ms)"] = start.onEngineThread;
    state.counters["of it in GL (ms)"] = start.inGL;
}
BENCHMARK_CAPTURE(startOfTheGame, online, false)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(startOfTheGame, offline, true)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

}
