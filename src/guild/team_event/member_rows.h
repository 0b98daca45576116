// The guild's members as an event's page lists them: those with points, those without, and those who cannot take part.
#pragma once

#include "src/guild/data/team_event_store.h"

namespace guild {

struct MemberRows {
    enum class Heading { None, NoContribution, CannotJoin };

    struct Row {
        Heading heading = Heading::None; // A row with a heading has no member.
        std::string userId {}, nickname {};
        int avatar = 0, frame = 0, points = 0;
        int rank = 0; // Counts on across the headings.
        Reward prize {}; // Below a heading its count is 0.
    };

    MemberRows() = default;
    MemberRows(const TeamEventStore& store, const std::string& ownUserId);

    Reward ownPrize() const { return ownRowIndex < 0 ? Reward() : rows[static_cast<size_t>(ownRowIndex)].prize; }
    int ownRank() const { return ownRowIndex < 0 ? 0 : rows[static_cast<size_t>(ownRowIndex)].rank; }

    std::vector<Row> rows;
    int ownRowIndex = -1;
};

std::vector<Reward> rewardsOfRank(const std::vector<RewardPackage>& byRank, int rank); // Empty for a rank that gets none.
Reward prizeOfRank(const std::vector<RewardPackage>& byRank, int rank); // The first of them, which stands for all in a row.

}
