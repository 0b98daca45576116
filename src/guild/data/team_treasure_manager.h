// The current team treasure with its chests. It is stored like the team battle.
#pragma once

#include "src/guild/data/team_event_store.h"

namespace guild {

class TeamTreasureInfo : public TeamEventInfo {
public:
    void clear(); // keeps only the settled mark

    // Takes in the server's status. A later treasure is adopted only once this one is settled; until then it counts as ended.
    void follow(const TeamTreasureInfo& status);

    int64_t treasureId = 0;
    bool attr9 = false; // won levels add no more points

protected:
    Fields fields() override;
};

struct TT_ChestDetail : JsonRecord {
    enum State : int { Unclaimed, Claimed, TooFewPoints, NoContribution, ChangedGuild, UnlockedBeforeJoining };

    void updateWithJson(const json11::Json& value) override; // the rewards are not read back

    int chestId = 0;
    int requiredProgress = 0;
    int chestState = Unclaimed;
    std::vector<Reward> rewards;

protected:
    Fields fields() override;
};

class TeamTreasureManager : public TeamEventStore {
public:
    explicit TeamTreasureManager(ServerAccess server);

    TeamTreasureInfo* getTTInfo() const { return ttInfo; }
    void levelFinishAndGotPoint(int points) override;
    void quitCurrentGuild();

    int treasureRequirement = 0; // a level
    int guildProgress = 0; // not stored
    std::vector<TT_ChestDetail> chestDetails;

private:
    TeamEventInfo& event() override { return *ttInfo; }
    Json::object contents() override;

    const vestra::RefPtr<TeamTreasureInfo> ttInfo = vestra::makeRef<TeamTreasureInfo>();
};

}
