// The four leaderboards, as the server last sent them. Each list is in rank order and has no empty slot.
#pragma once

#include "src/guild/records/guild_info_data.h"
#include "src/guild/records/player_data.h"
#include "src/guild/records/stored_document.h"

namespace guild {

// The rows of one leaderboard, with the rank that marks the own row among them. ownRank has to be
// set before rows are added, since later changes do not reach the marks.
template <typename Row> struct RankList : vestra::RefVector<Row> {
    // Appends at the end whatever the rank, so callers have to add rows in rank order. The
    // reference stays valid while the list grows, because the row is an object of its own outside
    // the vector.
    Row& addRow(int rank)
    {
        Row& row = *this->emplace_back(vestra::makeRef<Row>());
        row.rank = rank;
        row.is_self = rank == ownRank;
        return row;
    }
    int realSize() const { return static_cast<int>(this->size()); }

    int ownRank = 0; // of the player or the player's guild; 0 outside the list
};

class RankDataManager : public StoredDocument {
public:
    RankDataManager();

    int getGlobalUserRank() const { return globalUserRankList.ownRank; }
    int getRegionalUserRank() const { return regionalUserRankList.ownRank; }
    int getGlobalGuildRank() const { return globalGuildRankList.ownRank; }
    int getRegionalGuildRank() const { return regionalGuildRankList.ownRank; }
    int getGlobalUserRankRealSize() const { return globalUserRankList.realSize(); }
    int getRegionalUserRankRealSize() const { return regionalUserRankList.realSize(); }
    int getGlobalGuildRankRealSize() const { return globalGuildRankList.realSize(); }
    int getRegionalGuildRankRealSize() const { return regionalGuildRankList.realSize(); }

    RankList<PlayerRankData> globalUserRankList;
    RankList<PlayerRankData> regionalUserRankList;
    RankList<GuildRankData> globalGuildRankList;
    RankList<GuildRankData> regionalGuildRankList;

private:
    // Defined in the .cpp, where its two callers are, the constructor and contents.
    template <typename Visit> void forEachList(Visit visit);
    Json::object contents() override;
};

}
