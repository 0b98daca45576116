// The album opens within 30 ms, and no frame of turning its pages, or of opening a pack, takes more than 16 ms.
#include "app/screen_reader.h"
#include "bench/frame_time.h"
#include "src/marbo_proj/cards/card_tab.h"
#include "tests/marbo_proj/support/played_project.h"

#include <benchmark/benchmark.h>

using namespace z5;

namespace {

// The card tab of a player who has eight new cards in every group.
class CardCollector : public PlayedProject {
public:
    CardCollector()
    {
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        actlib::MergeCardUserData player(z5CardTab::files.userData);
        player.setShowFirstGuidance(true);
        player.setShowCardUpgradeGuidance(true);
        launch(z5CardTab::unlockLevel);
        for (int card = 0; card < 48; ++card)
            dynamic_cast<z5CardTab&>(feature<ICardFeature>()).getCardSystem().addSomeCards(card / 8 + 1, card % 8 + 2);
        runInRealTime([this] { frame(1 / 60.F); });
        feature<INavigatorFeature>().jumpToTab(z5NavTabType::cards);
        advance(1);
    }

    // The processor time, in ms, of the longest frame within so many seconds. The step counts as part of the first.
    double longestFrameAfter(const std::function<void()>& step, float seconds)
    {
        double longest = 0, start = threadMilliseconds();
        step();
        for (int frames = 0; frames < seconds * 60; ++frames) {
            frame(1 / 60.F);
            const double before = std::exchange(start, threadMilliseconds());
            longest = std::max(longest, start - before);
        }
        return longest;
    }

    double longestFrameAfterTapping(const std::string& button, float seconds)
    {
        const vestra::Vec2 place = screen_reader::findButton(button).value();
        return longestFrameAfter([&] { tap(place); }, seconds);
    }

private:
    void TestBody() override { }
};

void cardAlbum(benchmark::State& state)
{
    CardCollector player;
    for (auto _ : state) {
        state.counters["opening (ms)"] = player.longestFrameAfterTapping("Deep Sea", 1);
        double longest = 0;
        for (int page = 2; page <= 6; ++page)
            longest = std::max(longest, player.longestFrameAfterTapping("右翻页", 1.5F));
        state.counters["turning (ms)"] = longest;
    }
    if (!screen_reader::shows("6/6"))
        state.SkipWithError("the pages do not turn");
}
BENCHMARK(cardAlbum)->Unit(benchmark::kMillisecond)->Iterations(1);

void cardPack(benchmark::State& state)
{
    CardCollector player;
    for (auto _ : state) {
        state.counters["coming (ms)"] = player.longestFrameAfter(
            [] {
                grant({ z5GameAssetType::fourStarPack, 1, {}, true });
            },
            1);
        state.counters["tearing (ms)"] = player.longestFrameAfterTapping("点击卡包", 6);
    }
}
BENCHMARK(cardPack)->Unit(benchmark::kMillisecond)->Iterations(1);

}
