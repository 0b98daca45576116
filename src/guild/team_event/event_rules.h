// What the rules of team battle and team treasure share. Rules only read, and cache nothing.
#pragma once

#include "src/guild/data/team_event_store.h"
#include "src/guild/records/guild_info_data.h"
#include "src/guild/team_event/event_memory.h"

namespace guild {

class TeamEventRules {
public:
    TeamEventRules(const TeamEventInfo& event, const TeamEventMemory& memory, const GuildInfoData& ownGuild)
        : event(event)
        , memory(memory)
        , ownGuild(ownGuild)
    {
    }
    virtual ~TeamEventRules() = default;

    virtual int64_t activityID() const = 0;
    virtual bool rewardKeepsEntry() const = 0;
    virtual bool countsPoints() const = 0;
    virtual bool isShutOut() const = 0; // The player can neither take part nor win anything, so the entry is hidden.

    bool isJoinedGuild() const { return !ownGuild.guild_id.empty(); }
    bool isRunning() const { return event.state == EventRunning; }
    bool isEnded() const { return event.state == EventEnded; }
    bool isWaitingSettlement() const { return activityID() > 0 && !event.settled && isEnded(); }

    bool showsEntry() const; // For a player who has the required level.
    std::string getCountdownText(int64_t now) const;

    const TeamEventInfo& event;
    const TeamEventMemory& memory;
    const GuildInfoData& ownGuild;
};

}
