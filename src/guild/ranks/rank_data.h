// The four leaderboards: players and teams, each of the world and of the player's region.
#pragma once

#include "src/guild/network/result_events.h"

namespace guild {

class RankDataManager;

enum class RankKind { Players, Teams };
enum class RankScope { World, Region };

// A player or a team. The fields of the other kind stay empty.
struct RankEntry {
    bool operator==(const RankEntry&) const = default;

    int rank = 0;
    std::string id;
    bool isSelf = false;
    std::string guildName; // Empty for a player who has no team.
    int guildLogo = 0;

    std::string nickName {};
    int avatar = 0, frame = 0, level = 0;

    int memberLimit = 0, memberCount = 0, score = 0;
};

struct RankData {
    // A copy of what the server last sent, in this run or an earlier one.
    static RankData read(const RankDataManager& store, RankKind kind, RankScope scope);
    static const ResultEvent& eventOf(RankKind kind, RankScope scope); // It follows each request, successful or not.

    std::vector<RankEntry> entries;
    int ownIndex = -1; // Negative if the player, or the player's team, is not listed.
};

// The country's name in the player's language, or its code if the game has no name for it.
std::string regionName(const std::string& countryCode);

}
