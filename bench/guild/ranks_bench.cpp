/*
 * Measures the ranking page with 200 players, first its opening and then scrolling through it.
 * RankingOf200 is a test fixture that serves the ranking and launches the game in its constructor.
 * Both benchmarks finally check that an expected row is shown, so that a page without its content
 * does not pass as a fast one.
 */
#include "bench/frame_time.h"
#include "tests/support/guild/ranks_fixture.h"

#include <benchmark/benchmark.h>

namespace {

struct RankingOf200 : RanksTest {
    RankingOf200()
    {
        SetUp();
        serveWorld(200, 150);
        launch();
    }
    ~RankingOf200() override { TearDown(); }
    void TestBody() override { }

    void open()
    {
        manager().onEnterRankView();
        frame();
    }

    void close()
    {
        manager().onExitProjScene();
        pass();
    }

    void frame() { director->runFrame(1 / 60.F, vestra::Director::FrameEnd::Visited); }

    using RanksTest::dragStep;
};

// The first opening also loads the pictures and the fonts.
void rankingOpens(benchmark::State& state)
{
    RankingOf200 ranking;
    // Timed by hand before the loop, because the average of the later openings would hide it.
    const double start = threadMilliseconds();
    ranking.open();
    state.counters["firstMs"] = threadMilliseconds() - start;
    for (auto _ : state) {
        state.PauseTiming();
        ranking.close();
        state.ResumeTiming();
        ranking.open();
    }
    if (!ranking.shows("Player 150."))
        state.SkipWithError("the own row is not shown");
}
BENCHMARK(rankingOpens)->Iterations(20)->Unit(benchmark::kMillisecond);

// The finger drags 55 points a frame, from the first row to the last.
void rankingScrolls(benchmark::State& state)
{
    constexpr int framesOfADrag = 20;
    RankingOf200 ranking;
    ranking.open();
    double worst = 0;
    int step = 0;
    for (auto _ : state) {
        const double start = threadMilliseconds();
        // The step runs from 0 to 19, and 19 is passed as the last one, so a new drag begins every
        // 20 frames. The 840 iterations are 42 drags.
        ranking.dragStep(step++ % framesOfADrag, framesOfADrag - 1);
        ranking.frame();
        worst = std::max(worst, threadMilliseconds() - start);
    }
    state.counters["worstFrameMs"] = worst;
    // With too few iterations the drags would end before the last row, so their number depends on
    // the length of the list.
    if (!ranking.shows("Player 200."))
        state.SkipWithError("the list has not reached its end");
}
BENCHMARK(rankingScrolls)->Iterations(840)->Unit(benchmark::kMillisecond);

}
