// What the team battle's status means for the player.
#pragma once

#include "src/guild/data/team_battle_manager.h"
#include "src/guild/team_battle/battle_data.h"
#include "src/guild/team_event/event_rules.h"

namespace guild {

class BattleRules : public TeamEventRules {
public:
    BattleRules(const TeamBattleInfo& battle, const BattleData& saved, const GuildInfoData& ownGuild)
        : TeamEventRules(battle, saved, ownGuild)
        , battle(battle)
        , saved(saved)
    {
    }

    int64_t activityID() const override { return battle.battleId; }
    int getGuildRank() const { return battle.attr9; }

    // --- Taking part ----------------------------------------------------------------------------------------------------
    // The names look swapped, but are right: the server sends the guild's state in attr2 and the player's in attr3. A player
    // is in the battle as soon as the guild is, and the guild's part counts for this player only if the player may join.
    bool isPlayerInBattle() const { return isJoinedGuild() && battle.attr2 == TeamJoined; }
    bool isGuildInBattle() const { return battle.attr3 == TeamJoined; }
    bool isGuildOut() const { return battle.attr3 == TeamCannotJoin; }
    bool isPlayerOutOfBattle() const { return isJoinedGuild() && battle.attr2 == TeamNotJoined; }
    bool isShutOut() const override { return isGuildOut() && isPlayerOutOfBattle(); }
    bool isMemberCountValid() const { return saved.isMemberCountValid(ownGuild.member_count); }
    bool countsPoints() const override { return isRunning() && isJoinedGuild() && isMemberCountValid() && !isGuildOut(); }

    // --- Rewards --------------------------------------------------------------------------------------------------------
    bool canClaimReward() const { return battle.attr5 == RewardsAvailable; }
    bool hasUnclaimedReward() const { return canClaimReward() || battle.attr4 == RewardsAvailable; }
    bool rewardKeepsEntry() const override { return hasUnclaimedReward(); }

    // --- What the scenes show -------------------------------------------------------------------------------------------
    bool isStateClaimable() const { return isEnded() && canClaimReward(); }
    const char* entryState() const { return isStateClaimable() ? "可领取" : isEnded() ? "完成" : "进行中"; }
    bool isDetailButtonShown() const { return !isEnded() && !isGuildOut(); }
    bool isSettleBarShown(bool isGuildRanked) const
    {
        return isEnded()
            && (hasUnclaimedReward() || (isWaitingSettlement() && saved.isInstantEnd && isGuildOut() && isGuildRanked));
    }

private:
    const TeamBattleInfo& battle;
    const BattleData& saved;
};

}
