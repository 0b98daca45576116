// A guild as the server describes it, the player's own guild, and a row of a leaderboard.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/guild/records/json_record.h"

namespace guild {

class GuildInfoData : public vestra::Ref, public JsonRecord {
public:
    static constexpr int applied = 2; // the guild_state while the player's application waits

    std::string guild_id; // empty for no guild
    int logo_id = 0;
    std::string name;
    int required_level = 0;
    bool is_open = false; // otherwise joining needs approval
    std::string description;
    int member_limit = 0;
    int member_count = 0;
    int score = 0;
    int guild_state = 0; // not stored
    int activity = 0; // 0 low, 100 high

protected:
    Fields fields() override;
};

class SelfGuildInfoData : public GuildInfoData {
public:
    SelfGuildInfoData() { is_open = true; }

    void quitGuild() { switchGuild({}); }
    void switchGuild(std::string id); // forgets all but guild_state
};

class GuildRankData : public GuildInfoData {
public:
    int rank = 0;
    bool is_self = false;

protected:
    Fields fields() override;
};

class JoinRequestDetails : public vestra::Ref {
public:
    std::string applicantUserId;
    uint64_t requestTime = 0;
    std::string applicationId;
};

}
