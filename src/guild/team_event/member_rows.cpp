/*
 * Flattens the store's three member lists into one list of rows, with headings between them, and
 * finds the player's own row. The order of the sections sets the ranks, as one counter runs
 * through them.
 */
#include "src/guild/team_event/member_rows.h"

namespace guild {

MemberRows::MemberRows(const TeamEventStore& store, const std::string& ownUserId)
{
    int rank = 0;
    const auto addSection = [&](Heading heading, const std::vector<TeamMemberInfo>& members) {
        // An empty section gets no heading.
        if (heading != Heading::None && !members.empty())
            rows.push_back({ .heading = heading });
        for (const TeamMemberInfo& member : members) {
            // The size before the push is the index that this member's row gets. With two members
            // with points and one without, the heading is row 2, and the third member is row 3
            // with rank 3.
            if (ownRowIndex < 0 && member.user_id == ownUserId)
                ownRowIndex = static_cast<int>(rows.size());
            Reward prize = prizeOfRank(store.playerRankRewards, ++rank);
            if (heading != Heading::None)
                prize.count = 0;
            rows.push_back({ Heading::None, member.user_id, member.nickname, member.avatar_id, member.avatar_frame_id,
                member.points, rank, prize });
        }
    };
    addSection(Heading::None, store.playerInfoArr);
    addSection(Heading::NoContribution, store.playerInfoArrNoContribution);
    addSection(Heading::CannotJoin, store.playerInfoArrCannotJoin);
}

std::vector<Reward> rewardsOfRank(const std::vector<RewardPackage>& byRank, int rank)
{
    // Rank 1 is at index 0; rank 0 and ranks past the end give an empty list.
    return rank >= 1 && rank <= std::ssize(byRank) ? byRank[static_cast<size_t>(rank - 1)].rewards : std::vector<Reward>();
}

Reward prizeOfRank(const std::vector<RewardPackage>& byRank, int rank)
{
    const std::vector<Reward> rewards = rewardsOfRank(byRank, rank);
    return rewards.empty() ? Reward() : rewards.front();
}

}
