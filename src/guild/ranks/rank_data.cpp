#include "src/guild/ranks/rank_data.h"

#include "src/guild/core/guild_text.h"
#include "src/guild/data/rank_data_manager.h"

#include <map>

namespace guild {

namespace {

RankEntry entryOf(const PlayerRankData& player)
{
    return {
        .rank = player.rank,
        .id = player.user_id,
        .isSelf = player.is_self,
        .guildName = player.rank_guild_name,
        .guildLogo = player.rank_guild_logo_id,
        .nickName = player.nickname,
        .avatar = player.avatar_id,
        .frame = player.avatar_frame_id,
        .level = player.level,
    };
}

RankEntry entryOf(const GuildRankData& team)
{
    return {
        .rank = team.rank,
        .id = team.guild_id,
        .isSelf = team.is_self,
        .guildName = team.name,
        .guildLogo = team.logo_id,
        .memberLimit = team.member_limit,
        .memberCount = team.member_count,
        .score = team.score,
    };
}

// The server may skip a rank, so the own index is counted and not taken from the rank.
template <typename Row> RankData copyOf(const RankList<Row>& list)
{
    RankData data;
    data.entries.reserve(list.size());
    for (const auto& row : list) {
        if (row->is_self)
            data.ownIndex = static_cast<int>(data.entries.size());
        data.entries.push_back(entryOf(*row));
    }
    return data;
}

}

RankData RankData::read(const RankDataManager& store, RankKind kind, RankScope scope)
{
    const bool isWorld = scope == RankScope::World;
    if (kind == RankKind::Players)
        return copyOf(isWorld ? store.globalUserRankList : store.regionalUserRankList);
    return copyOf(isWorld ? store.globalGuildRankList : store.regionalGuildRankList);
}

const ResultEvent& RankData::eventOf(RankKind kind, RankScope scope)
{
    const bool isWorld = scope == RankScope::World;
    if (kind == RankKind::Players)
        return isWorld ? kEventFor_getGlobalUserRank : kEventFor_getRegionalUserRank;
    return isWorld ? kEventFor_getGlobalGuildRank : kEventFor_getRegionalGuildRank;
}

std::string regionName(const std::string& countryCode)
{
    // Three countries are also known by the code of their language.
    static const std::map<std::string, const char*> countryMap = { { "CN", "Key125" }, { "KR", "Key126" }, { "KO", "Key126" },
        { "JP", "Key127" }, { "JA", "Key127" }, { "FR", "Key128" }, { "IT", "Key129" }, { "RU", "Key130" }, { "PT", "Key131" },
        { "GB", "Key132" }, { "EN", "Key132" }, { "ES", "Key133" }, { "DE", "Key134" } };
    if (countryCode.empty())
        return "Local";
    const auto country = countryMap.find(countryCode);
    return country == countryMap.end() ? countryCode : guildText(country->second);
}

}
