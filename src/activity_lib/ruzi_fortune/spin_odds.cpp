/*
 * Turns three numbers into a spin: the first chooses how many reels are alike, the others choose
 * symbols by the weights of that class. drawSymbols() has no randomness of its own, so the same
 * numbers give the same result. generateSort() feeds it random ones and then shuffles the reels,
 * since a pair comes out of the draw on the first two.
 */
#include "src/activity_lib/ruzi_fortune/spin_odds.h"

#include "platform/base/random.h"
#include "src/kiv_core/log.h"

#include <algorithm>
#include <numeric>

using kivcore::LogLevel;

namespace actlib {

namespace {

// The first symbol at which the running sum of the weights is enough, or 0. Those that are `taken` are passed over.
template <typename IsEnough> int firstSymbol(const std::vector<float>& weights, std::array<int, 2> taken, IsEnough isEnough)
{
    float sum = 0;
    for (int symbol = 1; symbol <= std::ssize(weights); symbol++) {
        // The sum grows only inside this condition, so a taken symbol adds nothing to it. Symbols
        // count from 1, hence a 0 in `taken` bars none.
        if (symbol != taken[0] && symbol != taken[1] && isEnough(sum += weights[symbol - 1]))
            return symbol;
    }
    return 0;
}

int pickSymbol(const std::vector<float>& weights, int taken, float uniform)
{
    float total = 0;
    for (int symbol = 1; symbol <= std::ssize(weights); symbol++)
        total += symbol == taken ? 0 : weights[symbol - 1];
    // With weights 2, 3 and 5, symbol 2 taken and a draw of 0.5, the total is 7 and the mark 3.5.
    // The sums run 2, then 7, which gives symbol 3.
    return firstSymbol(weights, { taken }, [mark = uniform * total](float sum) { return sum > mark; });
}

// The third is not drawn: it is the smallest symbol that is left.
SpinResult drawAllDifferent(const std::vector<float>& weights, float forFirst, float forSecond)
{
    const int first = pickSymbol(weights, 0, forFirst), second = pickSymbol(weights, first, forSecond);
    return { SpinClass::allDifferent, { first, second, firstSymbol(weights, { first, second }, [](float) { return true; }) } };
}

SpinResult drawPair(const std::vector<float>& weights, float forPair, float forOdd)
{
    const float total = std::accumulate(weights.begin(), weights.end(), 0.F), mark = forPair * total * 100;
    const int twice = firstSymbol(weights, {}, [mark](float sum) { return sum * 100 >= mark; });
    if (twice == 0)
        kivcore::log(LogLevel::Warn, "ruzi", "[{}]:error x2 rand_num more than total probability{} {}", mark, total);
    return { SpinClass::pair, { twice, twice, pickSymbol(weights, twice, forOdd) } };
}

SpinResult drawThreeAlike(const std::vector<float>& weights, float uniform)
{
    // No total is taken here, so the weights must add up to 100. If they fall short, a high draw
    // finds no symbol and the reels get 0.
    const int symbol = firstSymbol(weights, {}, [mark = uniform * 100](float sum) { return mark < sum; });
    return { SpinClass::threeAlike, { symbol, symbol, symbol } };
}

}

SpinResult drawSymbols(const SpinOdds& odds, int spinsWithoutBigReward, std::array<float, 3> uniform)
{
    // Scaling by the total means that the chances need not add up to 1. With 0.5, 0.3 and 0.2, a
    // draw of 0.6 gives mark 60: not below 50, but below 80, so a pair.
    const float upToPair = odds.chances[0] + odds.chances[1], total = upToPair + odds.chances[2];
    const auto mark = static_cast<float>(uniform[0] * total * 100.0);
    kivcore::log(LogLevel::Debug, "ruzi", "[{}]:rand={}", mark);
    // The floor comes before the chances. With a floor of 10, a count of 10 forces three alike
    // whatever the first number says.
    if (spinsWithoutBigReward >= odds.floor)
        return drawThreeAlike(odds.weights[2], uniform[1]);
    if (odds.chances[0] * 100.0 > mark)
        return drawAllDifferent(odds.weights[0], uniform[1], uniform[2]);
    if (upToPair * 100.0 > mark)
        return drawPair(odds.weights[1], uniform[1], uniform[2]);
    if (total * 100.0 >= mark)
        return drawThreeAlike(odds.weights[2], uniform[1]);
    kivcore::log(LogLevel::Warn, "ruzi", "[{}]:error rand_num more than total probability{} {}", mark, total);
    return {};
}

SpinResult generateSort(const SpinOdds& odds, int spinsWithoutBigReward)
{
    std::minstd_rand generator(os::randomEngine()());
    std::array<float, 3> uniform {};
    // The generator's lowest value is 1, so 1 is taken off to let a draw be 0.
    std::ranges::generate(uniform, [&generator] { return static_cast<float>(generator() - 1) / 0x1p31F; });
    SpinResult result = drawSymbols(odds, spinsWithoutBigReward, uniform);
    auto& symbols = result.symbols;
    // A place that has been dealt with is not touched again, as its partner is drawn from `place`
    // onwards.
    for (int place = 0; place < 2; place++)
        std::swap(symbols[place], symbols[os::randomInt(place, 2)]);
    kivcore::log(LogLevel::Debug, "ruzi", "[{}]:same_cnt={} {} {} {}", static_cast<int>(result.outcome), symbols[0], symbols[1],
        symbols[2]);
    return result;
}

}
