// Opening the shop or the lives popup, and every frame of scrolling, must fit into 16 ms.
#include "tests/marbo_proj/support/project_fixture.h"
#include "tests/support/screen_test.h"

#include <benchmark/benchmark.h>

using namespace z5;

namespace {

// The home page that every benchmark here starts from. It widens the access of a few fixture
// members so that free functions can drive it.
class Home : public ProjectFixture {
public:
    Home()
    {
        // The last argument 0 leaves a driver already set in the environment alone. It has to come
        // before the launch.
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        useLanguage("en");
        launch(12);
        advance(1);
    }
    using ProjectFixture::director, ProjectFixture::touch, ProjectFixture::Phase;

    void frame() { ProjectFixture::frame(1 / 60.F); }

private:
    void TestBody() override { }
};

// A finger pulls the whole catalogue up and down.
void scrollTheShop(benchmark::State& state)
{
    Home game;
    ScreenDriver player;
    player.press("点商店");
    player.press("shop_more");
    player.pass(1);
    double slowest = 0;
    int frame = 0;
    // The finger goes down once and is never lifted, so all the moves below belong to one drag.
    game.touch(Home::Phase::Began, { 540, 400 });
    for (auto _ : state) {
        const int64_t start = os::clock::processorMicroseconds();
        // The height is a triangle wave, 30 units a frame: frame 0 gives 400, frame 100 gives
        // 3400, frame 200 is back at 400. The 400 iterations make two full rounds.
        game.touch(Home::Phase::Moved, { 540, 400 + 30.F * static_cast<float>(100 - std::abs(frame++ % 200 - 100)) });
        game.frame();
        slowest = std::max(slowest, static_cast<double>(os::clock::processorMicroseconds() - start) / 1000);
    }
    state.counters["slowest frame, ms"] = slowest;
}
BENCHMARK(scrollTheShop)->Unit(benchmark::kMillisecond)->Iterations(400);

void showAllOffers(benchmark::State& state)
{
    Home game;
    ScreenDriver player;
    player.press("点商店");
    player.pass(1);
    for (auto _ : state) {
        player.press("shop_more");
        player.pass(0.1F);
    }
}
BENCHMARK(showAllOffers)->Unit(benchmark::kMillisecond)->Iterations(1);

void firstShopPopup(benchmark::State& state)
{
    Home game;
    // A single iteration on a fresh page, so only the first opening counts.
    for (auto _ : state) {
        feature<IAPStoreFeature>().showPurchaseLayer();
        game.frame();
    }
}
BENCHMARK(firstShopPopup)->Unit(benchmark::kMillisecond)->Iterations(1);

void firstLivesPopup(benchmark::State& state)
{
    Home game;
    for (auto _ : state) {
        feature<ILifeFeature>().showMoreLifeLayer(game.director->getRunningScene());
        game.frame();
    }
}
BENCHMARK(firstLivesPopup)->Unit(benchmark::kMillisecond)->Iterations(1);

}
