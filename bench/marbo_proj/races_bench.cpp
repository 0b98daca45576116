// The page of a race opens within 30 ms, and its busiest frame costs under 1 ms up to the GL calls.
#include "bench/frame_time.h"
#include "tests/marbo_proj/support/racing_project.h"

#include <benchmark/benchmark.h>

namespace {

class RacePage : public z5::RacingProject {
public:
    explicit RacePage(const char* race)
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        launchWith(race);
        runInRealTime([this] { frame(1 / 60.F); });
    }

    // The page opens in one frame, and its ranking comes in another.
    double firstOpening()
    {
        press("race_join");
        std::vector<double> times = timesOfFrames(60);
        std::ranges::sort(times, std::greater());
        return times[0] + times[1];
    }

    // After ten wins the rows slide in, the track fills, and the carts drive over the line.
    double busiestFrame()
    {
        press("关闭按钮");
        pass(1);
        z5::settleWins(10);
        press("点击");
        pass(0.1F);
        return std::ranges::max(timesOfFrames(240));
    }

private:
    std::vector<double> timesOfFrames(int count)
    {
        std::vector<double> times;
        for (int i = 0; i < count; i++) {
            const double began = threadMilliseconds();
            frame(1 / 60.F);
            times.push_back(threadMilliseconds() - began);
        }
        return times;
    }

    void TestBody() override { }
};

void racePage(benchmark::State& state, const char* race)
{
    RacePage page(race);
    for (auto _ : state) {
        state.counters["opening (ms)"] = page.firstOpening();
        state.counters["busiest frame (ms)"] = page.busiestFrame();
    }
}
BENCHMARK_CAPTURE(racePage, stars, "StarsRush")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(racePage, socks, "Socks")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(racePage, carts, "ShoppingCartRush")->Unit(benchmark::kMillisecond)->Iterations(1);

}
