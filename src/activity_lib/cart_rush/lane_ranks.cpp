#include "src/activity_lib/cart_rush/lane_ranks.h"

#include <algorithm>
#include <vector>

namespace actlib {

void rankLanes(std::span<LaneRank> lanes, int prizes)
{
    std::vector<LaneRank*> racing;
    for (LaneRank& lane : lanes) {
        lane.rank = lane.fixedRank;
        if (lane.fixedRank == 0)
            racing.push_back(&lane);
    }
    std::ranges::stable_sort(racing, std::greater(), &LaneRank::progress);
    int next = 1 + static_cast<int>(lanes.size() - racing.size());
    for (LaneRank* lane : racing) {
        lane->rank = next;
        if (next > prizes)
            continue;
        if (lane->progress >= finishLine)
            lane->fixedRank = next;
        next++;
    }
}

int runningRankOfPlayer(std::span<const LaneRank> lanes)
{
    const LaneRank& player = lanes.front();
    const auto isAhead = [&](const LaneRank& bot) { return bot.fixedRank != 0 || bot.progress > player.progress; };
    return player.fixedRank != 0 ? player.fixedRank : 1 + static_cast<int>(std::ranges::count_if(lanes.subspan(1), isAhead));
}

int countFinishedBots(std::span<const LaneRank> lanes)
{
    return static_cast<int>(
        std::ranges::count_if(lanes.subspan(1), [](const LaneRank& bot) { return bot.progress >= finishLine; }));
}

}
