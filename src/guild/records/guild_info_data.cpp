/*
 * Ties the short keys of a guild's JSON to its members. guild_state has no key, so reading and
 * writing pass it by.
 */
#include "src/guild/records/guild_info_data.h"

namespace guild {

Fields GuildInfoData::fields()
{
    return { { "0", &guild_id }, { "1", &logo_id }, { "2", &name }, { "3", &required_level }, { "4", &is_open },
        { "5", &description }, { "6", &member_limit }, { "7", &member_count }, { "8", &score }, { "9", &activity } };
}

void SelfGuildInfoData::switchGuild(std::string id)
{
    // The id comes by value, so it survives the reset even if it was this record's own guild_id.
    // The fresh record has is_open set again.
    const int state = guild_state;
    *this = {};
    guild_state = state;
    guild_id = std::move(id);
}

Fields GuildRankData::fields()
{
    // Numbered apart from a guild's own keys: "1" is the name here and the logo there.
    return { { "0", &guild_id }, { "1", &name }, { "2", &member_limit }, { "3", &member_count }, { "4", &score } };
}

}
