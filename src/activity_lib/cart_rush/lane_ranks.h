// The ranking of the cart race. The first lane is the player's.
#pragma once

#include <span>

namespace actlib {

inline constexpr int finishLine = 10; // Steps.

struct LaneRank {
    int progress = 0;
    int fixedRank = 0; // Taken at the finish line, and kept; 0 before.
    int rank = 0;
};

// Gives every lane its rank, and fixes it for those that have newly finished. The earlier lane wins a tie, and all lanes that
// get no prize share the rank after the last prize.
void rankLanes(std::span<LaneRank> lanes, int prizes);

int runningRankOfPlayer(std::span<const LaneRank> lanes); // It fixes nothing, and counts on beyond the prizes.
int countFinishedBots(std::span<const LaneRank> lanes);

}
