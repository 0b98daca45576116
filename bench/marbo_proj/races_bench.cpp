// The page of a race opens within 30 ms, and its busiest frame costs under 1 ms up to the GL calls.
#include "bench/frame_time.h"
#include "tests/activity_lib/races/race_fixture.h"

#include <benchmark/benchmark.h>

namespace {

template <typename System> class RacePage : public RaceTest<System> {
public:
    explicit RacePage(const char* configuration) : RaceTest<System>(configuration)
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        this->SetUp();
        this->startAfresh();
        runInRealTime([this] { this->frame(1 / 60.F); });
        for (int level = 0; level < 10; level++, this->skip(120))
            this->finishLevel(true);
    }
    ~RacePage() override { this->TearDown(); }

    // The opening lasts until the rows are in. Then they slide, the track fills, and the carts drive over the line.
    void measure(benchmark::State& state)
    {
        constexpr int framesOfOpening = 5, framesOfMotion = 240;
        const double opened = threadMilliseconds();
        this->race->showDetailPage({});
        for (int i = 0; i < framesOfOpening; i++)
            this->frame(1 / 60.F);
        state.counters["opening (ms)"] = threadMilliseconds() - opened;

        double longest = 0;
        for (int i = 0; i < framesOfMotion; i++) {
            const double began = threadMilliseconds();
            this->frame(1 / 60.F);
            longest = std::max(longest, threadMilliseconds() - began);
        }
        state.counters["busiest frame (ms)"] = longest;
    }

private:
    void TestBody() override { }
};

template <typename System> void measureRacePage(benchmark::State& state, const char* configuration)
{
    RacePage<System> page(configuration);
    for (auto _ : state)
        page.measure(state);
}

void racePageOfStars(benchmark::State& state) { measureRacePage<actlib::StarsRushSystem>(state, "stars_rush-v1card.json"); }
BENCHMARK(racePageOfStars)->Unit(benchmark::kMillisecond)->Iterations(1);

void racePageOfSocks(benchmark::State& state) { measureRacePage<actlib::SocksSystem>(state, "socks-v2_card.json"); }
BENCHMARK(racePageOfSocks)->Unit(benchmark::kMillisecond)->Iterations(1);

void racePageOfCarts(benchmark::State& state)
{
    measureRacePage<actlib::ShoppingCartRushSystem>(state, "ShoppingCartRush_card.json");
}
BENCHMARK(racePageOfCarts)->Unit(benchmark::kMillisecond)->Iterations(1);

}
