// What the stores of team battle and team treasure share: the event's record and the guild's members by their part in it.
#pragma once

#include "src/guild/data/server_calls.h"
#include "src/guild/records/player_data.h"
#include "src/guild/records/stored_document.h"

namespace guild {

// The server's numbers. They are kept as plain integers, since a newer server may send others.
enum TeamEventState : int { EventNotStarted = 0, EventRunning = 1, EventEnded = 2 };
enum TeamJoinState : int { TeamNotJoined = 0, TeamJoined = 1, TeamCannotJoin = 2 };
enum TeamRewardState : int { NoRewards = 0, RewardsAvailable = 1 };

class TeamEventInfo : public vestra::Ref, public JsonRecord {
public:
    void updateWithJson(const json11::Json& value) override;

    int state = EventNotStarted;
    int attr2 = TeamNotJoined; // whether the guild takes part
    int attr3 = TeamNotJoined; // whether the player does
    int attr5 = NoRewards; // the player's reward
    uint64_t startTime = 0;
    uint64_t endTime = 0;
    int totalPoints = 0; // that the player has won on this device
    bool settled = true;
};

class TeamMemberInfo : public PlayerBaseData {
public:
    int points = 0;
    int joinState = TeamNotJoined;
};
using PlayerBattleInfo = TeamMemberInfo;
using PlayerTreasureInfo = TeamMemberInfo;

class TeamEventStore : public StoredDocument {
public:
    bool isActivitySettled() { return event().settled; }
    void setActivitySettled(bool settled);

    virtual void levelFinishAndGotPoint(int points) = 0; // also reports the new total

    void clearPlayerInfoArr();
    void addMember(const TeamMemberInfo& member); // to the list of its joinState, if there is one

    // In the server's order. A member's rank is the position in the three lists taken together.
    std::vector<TeamMemberInfo> playerInfoArr;
    std::vector<TeamMemberInfo> playerInfoArrNoContribution;
    std::vector<TeamMemberInfo> playerInfoArrCannotJoin;
    std::vector<RewardPackage> playerRankRewards; // by rank - 1

protected:
    TeamEventStore(const std::string& key, ServerAccess server) : StoredDocument(key, Place::File), server(std::move(server)) { }

    virtual TeamEventInfo& event() = 0;

    const ServerAccess server;
};

}
