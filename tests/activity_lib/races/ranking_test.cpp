/*
 * Checks the ranking of racers by score, the ranks that lanes keep after finishing, and the
 * cutting of names to a length in bytes. Tables of inputs go straight into free functions, so no
 * activity or saved state is involved.
 */
#include "platform/base/unicode.h"
#include "src/activity_lib/cart_rush/lane_ranks.h"
#include "src/activity_lib/race/ranking.h"

#include <gmock/gmock.h>

using namespace actlib;

namespace {

TEST(RaceRanking, thePlayerStandsAboveEqualBots)
{
    // The rank is one more than the number of bots with a strictly higher score: 10 against 10, 12
    // and 10 gives 2, as the 12 alone counts.
    const struct {
        std::vector<int> bots;
        int player, rank;
    } cases[] { { {}, 0, 1 }, { { 10, 12, 10 }, 10, 2 }, { { 5, 5, 5 }, 5, 1 }, { { 3, 9, 7 }, 2, 4 }, { { 3, 9, 7 }, 99, 1 } };
    for (const auto& [scores, player, rank] : cases) {
        std::vector<ALBotData> bots;
        for (const int score : scores)
            bots.push_back({ .score = score });
        const std::vector<Racer> racers = standings(bots, { .score = player, .isMe = true });
        EXPECT_EQ(rankAmong(bots, player), rank);
        EXPECT_TRUE(racers.at(rank - 1).isMe) << rank;
        EXPECT_TRUE(std::ranges::is_sorted(racers, std::greater(), &Racer::score));
    }
}

TEST(RaceRanking, lanesKeepTheRankWithWhichTheyFinished)
{
    // The 3 passed below limits the ranks that are kept: with four lanes at 10, the last gets rank
    // 4 but its fixed rank stays 0.
    const struct {
        std::vector<LaneRank> lanes;
        std::vector<int> ranks, fixed;
    } cases[] {
        { { { 0 }, { 0 }, { 0 }, { 0 }, { 0 } }, { 1, 2, 3, 4, 4 }, { 0, 0, 0, 0, 0 } },
        { { { 10 }, { 10 }, { 4 }, { 9 } }, { 1, 2, 4, 3 }, { 1, 2, 0, 0 } },
        { { { 10 }, { 10, 2 }, { 10, 1 }, { 10 } }, { 3, 2, 1, 4 }, { 3, 2, 1, 0 } },
        { { { 10, 3 }, { 10, 2 }, { 10, 1 }, { 10 } }, { 3, 2, 1, 4 }, { 3, 2, 1, 0 } },
        { { { 7 } }, { 1 }, { 0 } },
    };
    for (auto [lanes, ranks, fixed] : cases) {
        rankLanes(lanes, 3);
        for (size_t i = 0; i < lanes.size(); i++)
            EXPECT_EQ(std::pair(lanes[i].rank, lanes[i].fixedRank), std::pair(ranks[i], fixed[i])) << i;
    }
    // The first lane is the player's: two finished lanes and the 6 are ahead of its 5, the equal
    // last lane is not.
    EXPECT_EQ(runningRankOfPlayer(std::vector<LaneRank> { { 5 }, { 10, 1 }, { 10, 2 }, { 6 }, { 5 } }), 4);
    EXPECT_EQ(runningRankOfPlayer(std::vector<LaneRank> { { 10, 1 }, { 10, 2 } }), 1);
}

TEST(RaceRanking, namesAreCutBetweenCharacters)
{
    // The limit counts UTF-8 bytes: three of these characters take nine, and a fourth would need
    // twelve.
    EXPECT_EQ(os::cutToWholeCharacters("小明同学", 10), "小明同");
    EXPECT_EQ(os::cutToWholeCharacters("Zoë", 3), "Zo");
    EXPECT_EQ(os::cutToWholeCharacters("Zoë", 4), "Zoë");
}

}
