// The current team battle. It is stored, so that points won offline and the settled mark survive a restart.
#pragma once

#include "src/guild/data/team_event_store.h"
#include "src/guild/records/guild_info_data.h"

namespace guild {

class TeamBattleInfo : public TeamEventInfo {
public:
    void clear(); // keeps the id and the two marks

    // Takes in the server's status. A later battle is adopted only once this one is settled; until then this one counts as ended.
    void follow(const TeamBattleInfo& status);

    int64_t battleId = 0;
    int attr4 = NoRewards; // the guild's reward
    int attr9 = 0; // the guild's rank
    bool endedOnServer = false; // not stored

protected:
    Fields fields() override;
};

class GuildBattleInfo : public GuildInfoData {
public:
    int points = 0;
    bool isSelfGuild = false;
};

class TeamBattleManager : public TeamEventStore {
public:
    explicit TeamBattleManager(ServerAccess server);

    TeamBattleInfo* teamBattleInf() const { return battleInfo; }
    void levelFinishAndGotPoint(int points) override;
    void quitCurrentGuild();

    std::vector<GuildBattleInfo> guildInfoArr; // in rank order
    std::vector<RewardPackage> guildRankRewards; // by rank - 1
    std::vector<Reward> guildRewards;
    std::vector<Reward> personalRewards;
    int battleRequirement1 = 0; // a level
    int battleRequirement2 = 0; // a number of members

private:
    TeamEventInfo& event() override { return *battleInfo; }
    Json::object contents() override;

    const vestra::RefPtr<TeamBattleInfo> battleInfo = vestra::makeRef<TeamBattleInfo>();
};

}
