/*
 * Measures a frame of the director while 10,000 timers wait without coming due, their interval
 * being 1e9 seconds.
 */
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

void frameWithIdleTimers(benchmark::State& state)
{
    auto& director = *vestra::Director::getInstance();
    std::vector<int> targets(static_cast<size_t>(state.range(0)));
    // Each int merely lends its address as a separate target.
    for (int& target : targets)
        director.getScheduler()->schedule([](float) {}, &target, 1e9f, false, "idle");
    for (auto _ : state)
        director.runFrame(1 / 60.f);
    // The timers were given addresses inside targets, so the reset comes before the vector goes.
    director.reset();
}
BENCHMARK(frameWithIdleTimers)->Arg(10000)->Unit(benchmark::kMicrosecond);

}
