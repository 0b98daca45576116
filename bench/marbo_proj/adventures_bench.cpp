// The pages of the cauldron and of the lava race open within 30 ms, and no frame of theirs costs more than 1 ms before it is
// drawn.
#include "bench/frame_time.h"
#include "tests/marbo_proj/support/played_cauldron.h"

#include <benchmark/benchmark.h>
#include <numeric>

using namespace z5;

namespace {

// The home page with the round of one activity just begun.
class Adventure : public PlayedCauldron {
public:
    Adventure(const char* activity, ActivityType type)
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        allowedOffer = activity;
        launch(45);
        actlib::ActivityPlatform::get().isNetworkAvailable = [] { return true; };
        saved->setIsNewUser(false);
        pass(secondsUntilStartUpIsOver);
        runInRealTime([this] { frame(1 / 60.F); });
        adapter = ActivityManager::getInstance()->adapterOf(type);
    }

    using PlayedCauldron::press, PlayedCauldron::pass, PlayedCauldron::tap, PlayedCauldron::placeOfPotion, PlayedCauldron::saved;

    // Keeps the processor time of each frame; the first includes the step.
    void watch(float seconds, const std::function<void()>& step)
    {
        for (int count = 0; static_cast<float>(count) < seconds * 60; count++) {
            const double start = threadMilliseconds();
            if (count == 0)
                runLikeInput(step);
            frame(1 / 60.F);
            frames.push_back(threadMilliseconds() - start);
        }
    }

    // A page opens in three frames: the tap, the scene, and what stands in it.
    void open(benchmark::State& state, const std::string& entry)
    {
        vestra::Vec2 place;
        kivutils::iterateNode(
            scene, [&](vestra::Node* node) { place = node->getName() == entry ? actlib::worldPlaceOf(node) : place; });
        watch(3 / 60.F, [&] { tap(place); });
        state.counters["opening, ms"] = std::accumulate(frames.begin(), frames.end(), 0.0);
        frames.clear();
    }

    void report(benchmark::State& state)
    {
        std::ranges::sort(frames);
        state.counters["median frame, ms"] = frames[frames.size() / 2];
        state.counters["99 % of frames, ms"] = frames[frames.size() * 99 / 100];
        state.counters["frames over 1 ms"] = static_cast<double>(frames.end() - std::ranges::upper_bound(frames, 1.0));
        state.counters["slowest frame, ms"] = frames.back();
    }

    ActBaseDelegateImpl* adapter = nullptr;

private:
    void TestBody() override { }

    std::vector<double> frames;
};

// Seven potions, in six wrong orders and then in the right one.
void brewTheLastPotion(benchmark::State& state)
{
    Adventure game("MagicCauldron", ActivityType::magicCauldron);
    game.press("点击start");
    game.pass(1);
    game.press("开始退出");
    game.pass(1);
    game.saved->reset();
    game.saved->updateStepIndex(12);
    game.adapter->addActivityCoin(49);
    game.open(state, "magic_入口");
    game.watch(2, [] {});
    actlib::Potions guess = game.saved->getCorrectSort();
    for (auto _ : state) {
        std::ranges::rotate(guess, guess.begin() + 1);
        for (const int colour : guess)
            game.watch(0.3F, [&game, place = game.placeOfPotion(colour)] { game.tap(place); });
        game.watch(5, [] {});
    }
    game.report(state);
}
BENCHMARK(brewTheLastPotion)->Unit(benchmark::kMillisecond)->Iterations(7);

void jumpToTheFirstPillar(benchmark::State& state)
{
    Adventure game("LavaTreasure", ActivityType::lavaTreasure);
    for (const char* button : { "点击start", "continue", "lava_goal" })
        game.press(button);
    game.pass(1);
    game.adapter->settle({ .levelId = 45, .won = true });
    game.open(state, "lava_入口");
    for (auto _ : state)
        game.watch(6, [] {});
    game.report(state);
}
BENCHMARK(jumpToTheFirstPillar)->Unit(benchmark::kMillisecond)->Iterations(1);

}
