/*
 * Maps players and leaderboard rows to short JSON keys, and fills gaps in one player from another.
 * user_id and role are not in the base list; SelfData adds them to its own.
 */
#include "src/guild/records/player_data.h"

namespace guild {

// `other` is read only where a field is empty here, but then it must not be null.
void PlayerData::copyNoDefaultProperty(const PlayerData* other)
{
    if (guild_id.empty())
        guild_id = other->guild_id;
    if (country.empty())
        country = other->country;
}

Fields PlayerData::fields()
{
    return { { "0", &nickname }, { "1", &level }, { "2", &avatar_id }, { "3", &join_game_timestamp }, { "4", &guild_id },
        { "5", &avatar_frame_id }, { "6", &first_try_win }, { "7", &change_name_times_left }, { "8", &helps_made },
        { "9", &helps_received }, { "a", &country }, { "o", &theme_id }, { "p", &guild_name }, { "q", &guild_avatar_id } };
}

// Replaces the base list, so "0" is the user id here and the nickname there.
Fields PlayerRankData::fields()
{
    return { { "0", &user_id }, { "1", &nickname }, { "2", &avatar_id }, { "3", &avatar_frame_id }, { "4", &level },
        { "5", &guild_id }, { "6", &rank_guild_name }, { "7", &rank_guild_logo_id }, { "8", &theme_id } };
}

}
