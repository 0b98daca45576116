// The pages of the clover track, the island track and the temple open within 30 ms, and no frame of theirs costs more than
// 1 ms before it is drawn.
#include "bench/frame_time.h"
#include "src/activity_lib/dig/dig_game_layer.h"
#include "src/activity_lib/pages/effects.h"
#include "src/kivutils/node_helpers.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/played_project.h"

#include <benchmark/benchmark.h>

using namespace z5;

namespace {

// The home page on a Tuesday, after forty wins. The level is raised after the launch, so that no popup opens.
class TreasureHome : public PlayedProject {
public:
    TreasureHome()
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        os::clock::freeze(1772539200);
        allowsOffers = true;
        launch(4);
        pass(1);
        feature<IGamePlayFeature>().setLevelID(45);
        for (int win = 0; win < 40; win++)
            ActivityManager::getInstance()->onLevelFinished({ .levelId = 44, .won = true });
        pass(secondsUntilStartUpIsOver);
        runInRealTime([this] { frame(1 / 60.F); });
        advance(0.1F);
    }

    using PlayedProject::press, PlayedProject::pass, PlayedProject::tap;

    vestra::Node* find(const std::function<bool(vestra::Node*)>& fits) const
    {
        vestra::Node* found = nullptr;
        kivutils::iterateNode(scene, [&](vestra::Node* node) { found = fits(node) ? node : found; });
        return found;
    }

    vestra::Vec2 placeOf(const std::string& name) const
    {
        return actlib::worldPlaceOf(find([&name](vestra::Node* node) { return node->getName() == name; }));
    }

    // Gives the processor time in ms of the step and the frame after it.
    double timeFrame(const std::function<void()>& step = [] {})
    {
        const double start = threadMilliseconds();
        runLikeInput(step);
        frame(1 / 60.F);
        return threadMilliseconds() - start;
    }

private:
    void TestBody() override { }
};

void report(benchmark::State& state, std::vector<double> frames)
{
    std::ranges::sort(frames);
    state.counters["median frame, ms"] = frames[frames.size() / 2];
    state.counters["95 % of frames, ms"] = frames[frames.size() * 95 / 100];
    state.counters["frames over 1 ms"] = static_cast<double>(frames.end() - std::ranges::upper_bound(frames, 1.0));
    state.counters["slowest frame, ms"] = frames.back();
}

void openTreasurePage(benchmark::State& state, const std::string& entry)
{
    TreasureHome game;
    const vestra::Vec2 place = game.placeOf(entry);
    std::vector<double> frames;
    for (auto _ : state) {
        state.counters["opening, ms"] = game.timeFrame([&] { game.tap(place); });
        while (frames.size() < 120)
            frames.push_back(game.timeFrame());
    }
    report(state, frames);
}
BENCHMARK_CAPTURE(openTreasurePage, clover, "四叶草_顶部栏")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(openTreasurePage, island, "海岛宝藏活动_活动入口")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(openTreasurePage, temple, "隐藏神庙活动_活动入口")->Unit(benchmark::kMillisecond)->Iterations(1);

// Four taps a second, through all four stages.
void digForTreasure(benchmark::State& state)
{
    TreasureHome game;
    game.tap(game.placeOf("隐藏神庙活动_活动入口"));
    for (const char* button : { "第一块", "第二块", "镐子继续", "宝箱继续" })
        game.press(button);
    std::vector<double> frames;
    for (auto _ : state) {
        const auto* pit
            = static_cast<actlib::DigGameLayer*>(game.find([](auto* node) { return dynamic_cast<actlib::DigGameLayer*>(node); }));
        const std::optional<actlib::DigGrid> brick = pit->board().firstBrick();
        frames.push_back(game.timeFrame([&] { brick ? game.tap(pit->gridToWorld(*brick)) : void(); }));
        for (int frame = 1; frame < 15; frame++)
            frames.push_back(game.timeFrame());
    }
    report(state, frames);
}
BENCHMARK(digForTreasure)->Unit(benchmark::kMillisecond)->Iterations(180);

}
