// Every frame of a player's first fortnight, with the touches that it handles. None takes the engine thread more than 16 ms of
// processor time up to the GL calls. The script's own reading of the screen is not counted, and the first frame of a launch
// belongs to the start.
#include "bench/app/fortnight.h"
#include "bench/app/graphics_card.h"
#include "bench/frame_time.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <cstdio>

namespace {

constexpr double frameLimit = 16; // ms

// The step is a plain array and not a string because frames are kept in memory shared between
// processes, where a pointer into a child's heap would mean nothing to the reader.
struct Frame {
    double milliseconds = 0;
    double inGL = 0; // beyond those
    char step[200] {};
};

struct Tally {
    std::array<Frame, 20> worst; // the slowest first
    int frames = 0;
    int overLimit = 0;
    int overHalfLimit = 0;
    double milliseconds = 0;
};

// Its hooks hold `this`, so the player must run no frames once the watch is gone.
class FrameWatch {
public:
    FrameWatch(Tally& tally, ScriptedPlayer& player) : tally(tally)
    {
        graphics_card::setDrawing(false);
        // Comes before the hooks are set, which keeps the first frame out of the tally.
        player.begin();
        player.wantsNextFrame = [this] { return resume(), true; };
        player.onFrameDrawn = [this] { pause(), endFrame(); };
    }

    void noteStep(const std::string& words)
    {
        // Cuts the folder and its slash off the front, so the words must begin with the script's
        // path. What exceeds 199 characters is dropped.
        std::snprintf(frame.step, sizeof frame.step, "%s", words.c_str() + fortnightScript.parent_path().string().size() + 1);
    }

private:
    static double ownMilliseconds() { return threadMilliseconds() - graphics_card::milliseconds(); }

    void resume()
    {
        // Subtracts the readings at the start, and pause adds those at the end. With 100 ms on the
        // thread and 40 in GL before, 112 and 45 after, the sum is -60 + 67 = 7 ms of its own and
        // 5 in GL.
        frame.milliseconds -= ownMilliseconds();
        frame.inGL -= graphics_card::milliseconds();
    }

    void pause()
    {
        frame.milliseconds += ownMilliseconds();
        frame.inGL += graphics_card::milliseconds();
    }

    void endFrame()
    {
        ++tally.frames;
        tally.overLimit += frame.milliseconds > frameLimit;
        // A frame of 17 ms counts in both tallies, one of 9 ms only in this one.
        tally.overHalfLimit += frame.milliseconds > frameLimit / 2;
        tally.milliseconds += frame.milliseconds;
        // The last place holds the mildest of the worst, so a slower frame takes it and is sorted
        // in.
        if (frame.milliseconds > tally.worst.back().milliseconds) {
            tally.worst.back() = frame;
            std::ranges::sort(tally.worst, std::greater(), &Frame::milliseconds);
        }
        // The step's words stay, for the further frames of the same step.
        frame.milliseconds = frame.inGL = 0;
    }

    Tally& tally;
    Frame frame;
};

void framesOfTheFortnight(benchmark::State& state)
{
    // The launches play in child processes, whose changes to ordinary memory would not reach this
    // one.
    Tally& tally = sharedWithChildren<Tally>();
    const auto play = [&](const Script::Launch& launch, ScriptedPlayer& player) {
        FrameWatch watch(tally, player);
        return launch.play(player, {}, [&](const std::string& step) { watch.noteStep(step); });
    };
    for (auto _ : state) {
        if (!playFortnight(play))
            state.SkipWithError("the fortnight has failed");
    }
    std::printf("The slowest frames:\n");
    for (const Frame& frame : tally.worst)
        std::printf("%6.1f ms, and %5.1f ms in GL   %s\n", frame.milliseconds, frame.inGL, frame.step);
    state.counters["frames"] = tally.frames;
    state.counters["mean (ms)"] = tally.milliseconds / std::max(tally.frames, 1);
    state.counters["over 8 ms"] = tally.overHalfLimit;
    state.counters["over 16 ms"] = tally.overLimit;
    state.counters["slowest (ms)"] = tally.worst.front().milliseconds;
}
BENCHMARK(framesOfTheFortnight)->UseRealTime()->Iterations(1)->Unit(benchmark::kSecond);

}
