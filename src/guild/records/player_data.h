// A player as the guild server describes them, and the rows of rankings.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/guild/records/json_record.h"

namespace guild {

enum GuildPlayerRole : int { RoleNone = 0, RoleMember = 1, RoleViceLeader = 50, RoleLeader = 100 };

class PlayerData : public vestra::Ref, public JsonRecord {
public:
    void copyNoDefaultProperty(const PlayerData* other); // the guild id and the country, where they are empty here

    std::string user_id;
    std::string nickname;
    std::string country;
    std::string guild_name;
    std::string guild_id;
    int level = 0;
    int avatar_id = 0;
    int avatar_frame_id = 0;
    int first_try_win = 0;
    int change_name_times_left = 0;
    int helps_made = 0;
    int helps_received = 0;
    int theme_id = 0;
    int guild_avatar_id = 0;
    uint64_t join_game_timestamp = 0;
    int role = RoleNone; // a GuildPlayerRole

protected:
    Fields fields() override;
};

class PlayerBaseData : public PlayerData {
public:
    int rank = 0;
    std::string rank_guild_name;
    int rank_guild_logo_id = 0;
    bool is_self = false;
};

// A row of a leaderboard.
class PlayerRankData : public PlayerBaseData {
public:
    void updateWithJson(const json11::Json& value) override { readFields(fields(), value, Missing::Keeps); }

protected:
    Fields fields() override;
};

}
