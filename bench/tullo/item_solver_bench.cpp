// The judge runs inside a move: with the largest budget in use, the worst board has to stay below a millisecond.
#include "src/tullo/rules/item_solver.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <random>

namespace {

using namespace tullo;

constexpr int fullBottle = 4;
constexpr int searchBudget = 1000;

// Deals shuffled units into bottles of at most "longest" units each. Units that find no room are
// left out: 4 colors in 4 bottles with a longest of 3 place 12 of the 16.
BoardItems randomBoard(std::mt19937& random, int colors, int bottles, int longest)
{
    std::vector<ColorId> units;
    for (int i = 0; i < colors * fullBottle; ++i)
        units.push_back(i / fullBottle);
    std::shuffle(units.begin(), units.end(), random);
    BoardItems items;
    for (int i = 0; i < bottles; ++i) {
        auto item = vestra::makeRef<BoardItemModel>(fullBottle);
        for (int room = longest; room > 0 && !units.empty(); --room) {
            auto unit = vestra::makeRef<ItemModel>();
            unit->setColor(units.back());
            units.pop_back();
            item->pushItem(unit);
        }
        items.push_back(item);
    }
    return items;
}

// The slowest of some thousand boards of a size.
void worstBoard(benchmark::State& state)
{
    // The fixed seed gives the same boards in every run, so figures can be compared.
    std::mt19937 random(1);
    BoardItems worst;
    double longest = 0;
    for (int round = 0; round < 3000; ++round) {
        const int colors = static_cast<int>(state.range(0));
        // Even rounds fill bottles up to 4 and odd ones up to 3, which leaves a free place in
        // each.
        BoardItems board = randomBoard(random, colors, colors + static_cast<int>(state.range(1)), 4 - round % 2);
        // The fastest of three repeats counts, so a board isn't picked just because the system
        // interrupted one of them.
        double fastest = 1;
        for (int repeat = 0; repeat < 3; ++repeat) {
            const auto start = std::chrono::steady_clock::now();
            ItemSolver::evaluateState(board, {}, fullBottle, searchBudget);
            fastest = std::min(fastest, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        if (fastest > longest) {
            longest = fastest;
            worst = board;
        }
    }
    // The search for the worst board lies before this loop and isn't timed.
    for (auto _ : state)
        benchmark::DoNotOptimize(ItemSolver::evaluateState(worst, {}, fullBottle, searchBudget));
}

BENCHMARK(worstBoard)->ArgsProduct({ { 4, 8, 12, 16, 24 }, { 0, 1, 2, 4 } })->Unit(benchmark::kMicrosecond)->MinTime(0.05);

}
