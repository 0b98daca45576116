// The home page with every entry may take 0.5 ms a frame up to the GL calls, and 40 draw calls. An activity's page opens within
// 30 ms, and a level is settled within 2 ms.
#include "platform/engine/render/renderer.h"
#include "src/kivutils/node_helpers.h"
#include "src/kivutils/zappet_compt.h"
#include "src/marbo_proj/activities/activity_manager.h"
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/screen_test.h"

#include <benchmark/benchmark.h>
#include <thread>

using namespace z5;

namespace {

constexpr float frameLength = 1 / 60.F;
constexpr int levelWithAllActivities = 60, levelBeforePiggyBank = 19;
constexpr double aWednesday = 1772625600, aFriday = aWednesday + 2 * actlib::secondsPerDay; // Between them, all have their days.

class BusyHome : public ProjectFixture {
public:
    // The level is raised after the launch, so that no popup opens.
    explicit BusyHome(double day)
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        os::clock::freeze(day);
        allowsOffers = true;
        launch(4);
        advance(1);
        feature<IGamePlayFeature>().setLevelID(levelWithAllActivities);
        manager().onLevelFinished({ .levelId = levelBeforePiggyBank, .won = true }); // It also checks all activities.
        for (int frames = 0; frames < 150; frames++) { // Sheets are loaded by a thread, in real time.
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            frame();
        }
        advance(0.1F);
    }
    using ProjectFixture::director, ProjectFixture::tap, ProjectFixture::advance;

    static ActivityManager& manager() { return *ActivityManager::getInstance(); }
    void frame() { ProjectFixture::frame(frameLength); }

    std::vector<vestra::Node*> entries() const
    {
        std::vector<vestra::Node*> found;
        kivutils::iterateNode(director->getRunningScene(), [&](vestra::Node* node) {
            if (node->getName().ends_with("入口") && !node->getChildren().empty() && !kivutils::ZappetCompt::of(node))
                found.push_back(node);
        });
        return found;
    }

private:
    void TestBody() override { }
};

void homeWithEveryEntry(benchmark::State& state, double day)
{
    BusyHome home(day);
    state.counters["entries"] = static_cast<double>(home.entries().size());
    state.counters["draw calls"] = home.director->getRenderer()->getDrawnBatches();
    for (auto _ : state) {
        os::clock::shift(frameLength);
        home.director->runFrame(frameLength, vestra::Director::FrameEnd::Drawn);
    }
}
BENCHMARK_CAPTURE(homeWithEveryEntry, wednesday, aWednesday)->Unit(benchmark::kMillisecond)->Iterations(600);
BENCHMARK_CAPTURE(homeWithEveryEntry, friday, aFriday)->Unit(benchmark::kMillisecond)->Iterations(600);

// From the tap on the entry of this row of the activity table to the end of the next frame, for the first time in a run.
void firstPageOfEntry(benchmark::State& state, double day)
{
    BusyHome home(day);
    const std::vector<vestra::Node*> entries = home.entries();
    const std::string name = std::string(activityTable()[state.range(0)].name) + "入口";
    const auto entry = std::ranges::find(entries, name == "EndlessEnergy入口" ? "无尽体力入口" : name, &vestra::Node::getName);
    if (entry == entries.end())
        return state.SkipWithError((name + " is not in a column on this day").c_str());
    state.SetLabel(name);
    for (auto _ : state) {
        home.tap((*entry)->convertToWorldSpace({}));
        home.frame();
    }
}
BENCHMARK_CAPTURE(firstPageOfEntry, friday, aFriday)->Unit(benchmark::kMillisecond)->Iterations(1)->DenseRange(1, 16);
BENCHMARK_CAPTURE(firstPageOfEntry, wednesday, aWednesday)->Unit(benchmark::kMillisecond)->Iterations(1)->Arg(10)->Arg(14);

void firstSpinPage(benchmark::State& state)
{
    BusyHome home(aFriday);
    ScreenDriver player;
    home.manager().adapterOf(ActivityType::ruziFortune)->popup([](actlib::CallBackType) {});
    home.advance(1);
    for (auto _ : state)
        player.press("点击start");
}
BENCHMARK(firstSpinPage)->Unit(benchmark::kMillisecond)->Iterations(1);

// The store is in memory here; bench/store measures the disk.
void settleALevel(benchmark::State& state)
{
    BusyHome home(aFriday);
    for (auto _ : state)
        home.manager().onLevelFinished({ .levelId = levelWithAllActivities, .won = true, .goldSheets = 3, .stars = 3 });
}
BENCHMARK(settleALevel)->Unit(benchmark::kMillisecond)->Iterations(15);

}
