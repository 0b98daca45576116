// What a win is worth, and where the player goes after it.
#pragma once

#include "src/marbo_game/common/game_delegate.h"

#include <array>
#include <string>

namespace z5 {

int baseCoins(z5GameHardType type);

// --- The multiplier slider has five zones, and the one in the middle pays best ----------------------------------------
inline constexpr int outerMultiplier = 2, innerMultiplier = 3, centreMultiplier = 5;

// The four boundaries are given from left to right. A pointer exactly on one counts to the zone on its left.
int multiplierAt(float pointerX, const std::array<float, 4>& boundaryXs);

// --- Every fifth level opens a chest ----------------------------------------------------------------------------------
inline constexpr int chestInterval = 5;

constexpr int chestProgress(int wonLevel) { return (wonLevel - 1) % chestInterval; } // Before this win.
constexpr bool isChestLevel(int wonLevel) { return chestProgress(wonLevel) == chestInterval - 1; }
constexpr int nextChestLevel(int wonLevel) { return (wonLevel / chestInterval + 1) * chestInterval; }

struct ChestReward {
    int coins;
    z5GameAssetType booster; // None in every third chest, which has more coins instead.
};
ChestReward drawChestReward(int nextLevel);

// --- The next level, or home ------------------------------------------------------------------------------------------
bool isRatingDue(int wonLevel); // The player is then led home, where the game asks for a rating.

struct WinOutcome {
    int level;
    int rewardIndicator; // From the activities: 0 nothing to collect, 1 something, more: something from that multiple on.
    int multiplier;
    bool isDoubled;
};
bool startsNextLevelAtOnce(const std::string& howToEnterNextLevel, const WinOutcome& win);

}
