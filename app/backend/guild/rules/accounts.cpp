// Accounts, profiles, the clock and the leaderboards.

#include "app/backend/guild/rules/methods.h"
#include "src/guild_sdk/schema/rank.pb.h"

#include <algorithm>
#include <openssl/sha.h>

namespace backend::guilds {

namespace {

constexpr size_t longestNickname = 64; // bytes

// Derives the user id from the client id, so registering again with the same client id leads to
// the same player. Each of the first 16 digest bytes gives one hex digit, its lower half: 0xa7 is
// 167, and 167 % 16 gives "7".
void registerAccount(World& world, const RegisterAccountRequest& request, RegisterAccountResponse& response)
{
    unsigned char digest[SHA256_DIGEST_LENGTH];
    SHA256(reinterpret_cast<const unsigned char*>(request.user_client_id().data()), request.user_client_id().size(), digest);
    std::string id;
    for (int i = 0; i < 16; ++i)
        id += "0123456789abcdef"[digest[i] % 16];
    response.set_user_id(world.player(id).id());
}

// The game offers a new name as often as the player likes, so the renames are not counted.
void rename(Player& player, const std::string& nickname)
{
    PlayerInfoResponse& profile = *player.mutable_profile();
    // Sending the present name back succeeds before the checks below, even if it would not pass
    // them.
    if (nickname == profile.nickname())
        return;
    // size() counts bytes, not characters: 16 emoji of four bytes each just fit, a 17th is
    // refused.
    require(!nickname.empty() && nickname.size() <= longestNickname, InvalidUsername);
    profile.set_nickname(nickname);
}

void updateUsernameInfo(World& world, const PlayerUserNameRequest& request, PlayerInfoResponse& response)
{
    Player& player = world.player(request.user_id());
    // Comes before the country is set, so a refused name leaves the country as it was. An empty
    // country in the request keeps the old one.
    rename(player, request.nickname());
    if (!request.user_country().empty())
        player.mutable_profile()->set_country_name(request.user_country());
    response = world.profileOf(player);
}

// Serves both request types that carry these three ids. All three are overwritten, so a field the
// client leaves unset resets that part of the profile to its default.
template <typename Request> void updateLooks(World& world, const Request& request, PlayerInfoResponse& response)
{
    Player& player = world.player(request.user_id());
    player.mutable_profile()->set_avatar_id(request.avatar_id());
    player.mutable_profile()->set_avatar_frame_id(request.avatar_frame_id());
    player.mutable_profile()->set_theme_id(request.theme_id());
    response = world.profileOf(player);
}

void updatePlayerInfo(World& world, const PlayerInfoRequest& request, PlayerInfoResponse& response)
{
    // An empty nickname means no rename here; passed on, it could be refused as InvalidUsername. A
    // bad name throws before the looks are touched.
    if (!request.nickname().empty())
        rename(world.player(request.user_id()), request.nickname());
    updateLooks(world, request, response);
}

void getPlayerInfo(World& world, const UserIdRequest& request, PlayerInfoResponse& response)
{
    response = world.profileOf(world.player(request.user_id()));
}

void updateGameData(World& world, const GameDataRequest& request)
{
    // Checked before the player is looked up, so a refused request changes nothing. Zero is
    // accepted for both levels.
    require(request.level() >= 0 && request.weighted_level() >= 0, InvalidGameData);
    Player& player = world.player(request.user_id());
    player.mutable_profile()->set_level(request.level());
    player.mutable_profile()->set_first_try_win(request.first_try_win());
    player.set_weighted_level(request.weighted_level());
}

void getActivityStartLevel(World&, const ActivityStartLevelRequest&, ActivityStartLevelResponse& response)
{
    response.set_guild_start_level(guildStartLevel);
    response.set_team_battle_start_level(eventStartLevel);
    response.set_team_treasure_start_level(eventStartLevel);
    response.set_spare_start_level(eventStartLevel);
    response.set_team_battle_member_limit(fewestMembersForEvents);
}

void getServerTime(World&, const Empty&, Timestamp& response) { response.set_seconds(now()); }

// --- Leaderboards. The region is the country, and of two equals the older comes first. ---------------------------------

template <typename Response> constexpr bool isRegional = requires(Response response) { response.region_name(); };

// Fills the ranking for one player, worldwide or by country depending on whether the response type
// has a region_name(). Levels 30, 42, 30 in stored order become ranks 2, 1, 3, because the stable
// sort keeps equals in their order.
template <typename Response> void getUserRank(World& world, const RankRequest& request, Response& response)
{
    const std::string country = world.player(request.user_id()).profile().country_name();
    std::vector<PlayerBasicInfo> cards;
    for (const Player& player : world.state.players()) {
        if (!isRegional<Response> || player.profile().country_name() == country)
            cards.push_back(world.cardOf(player));
    }
    std::ranges::stable_sort(cards, std::greater(), &PlayerBasicInfo::level);
    // Ranks count from 1 while cards count from 0. A limit of zero or less gives an empty list,
    // and an asker beyond the limit, say 51st with a limit of 50, gets no user_rank.
    for (int rank = 1; rank <= request.limit() && rank <= std::ssize(cards); ++rank) {
        (*response.mutable_rankings())[rank] = cards[rank - 1];
        if (cards[rank - 1].user_id() == request.user_id())
            response.set_user_rank(rank);
    }
    // Must be if constexpr: the worldwide response has no set_region_name(), so a plain if would
    // not compile for it.
    if constexpr (isRegional<Response>)
        response.set_region_name(country);
}

template <typename Response> void getGuildRank(World& world, const RankRequest& request, Response& response)
{
    const PlayerInfoResponse& asker = world.player(request.user_id()).profile();
    std::vector<GuildBasicInfo> cards;
    for (const Guild& guild : world.state.guilds()) {
        // Compares the guild's country with the asker's own. A member of a guild from another
        // country therefore finds no rank for it in the regional list.
        if (!isRegional<Response> || guild.country() == asker.country_name())
            cards.push_back(world.cardOf(guild));
    }
    // The score is read from the finished cards, so cardOf() has to run for each guild before
    // sorting.
    std::ranges::stable_sort(cards, std::greater(), &GuildBasicInfo::total_score);
    for (int rank = 1; rank <= request.limit() && rank <= std::ssize(cards); ++rank) {
        (*response.mutable_rankings())[rank] = cards[rank - 1];
        // An asker whose guild is not among the listed cards leaves guild_rank unset.
        if (cards[rank - 1].guild_id() == asker.guild_id())
            response.set_guild_rank(rank);
    }
    if constexpr (isRegional<Response>)
        response.set_region_name(asker.country_name());
}

}

// The key is the bare method name and the first value its service; GuildServer joins them into
// "/kiv_service.UserAccountService/RegisterAccount" and compares that with the call's path. Calls
// are looked up by name alone, so a name must not occur twice, even under different services.
// Templates are listed once for each response or request type they serve.
Methods accountMethods()
{
    constexpr char account[] = "UserAccountService";
    constexpr char rank[] = "GameRankService";
    return {
        { "RegisterAccount", { account, registerAccount } },
        { "UpdatePlayerInfo", { account, updatePlayerInfo } },
        { "UpdateUsernameInfo", { account, updateUsernameInfo } },
        { "UpdateAvatar", { account, &updateLooks<PlayerAvatarRequest> } },
        { "GetPlayerInfo", { account, getPlayerInfo } },
        { "UpdateGameData", { account, updateGameData } },
        { "GetActivityStartLevel", { account, getActivityStartLevel } },
        { "GetServerTime", { "UtilsService", getServerTime } },
        { "GetGlobalUserRank", { rank, &getUserRank<UserGlobalRankResponse> } },
        { "GetRegionalUserRank", { rank, &getUserRank<UserRegionalRankResponse> } },
        { "GetGlobalGuildRank", { rank, &getGuildRank<GuildGlobalRankResponse> } },
        { "GetRegionalGuildRank", { rank, &getGuildRank<GuildRegionalRankResponse> } },
    };
}

}
