// How the three reels are drawn: first how many of them are alike, then which symbols they show.
#pragma once

#include <array>
#include <vector>

namespace actlib {

enum class SpinClass { error, allDifferent, pair, threeAlike };

struct SpinOdds {
    std::array<float, 3> chances {}; // Of all different, a pair and three alike.
    std::array<std::vector<float>, 3> weights; // Of the symbols in each of these. Those of three alike add up to 100.
    int floor = 0; // After so many spins without three alike, the next has them.
};

struct SpinResult {
    SpinClass outcome = SpinClass::error;
    std::array<int, 3> symbols {}; // Counted from 1. A reel for which the odds name none has 0.

    bool operator==(const SpinResult&) const = default;
};

SpinResult drawSymbols(const SpinOdds& odds, int spinsWithoutBigReward, std::array<float, 3> uniform); // Each in [0, 1).
SpinResult generateSort(const SpinOdds& odds, int spinsWithoutBigReward); // At random, and shuffled over the reels.

}
