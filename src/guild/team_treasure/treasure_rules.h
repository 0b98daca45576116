// What the team treasure's status and chests mean for the player. An index counts the chests from 0, and may be out of range.
#pragma once

#include "src/guild/data/team_treasure_manager.h"
#include "src/guild/team_event/event_rules.h"

namespace guild {

// Reads the player's standing from treasure's attr fields and the chests' states from the list;
// the scenes' questions further down combine these two with the event's phase from the base class.
class TreasureRules : public TeamEventRules {
public:
    // Keeps treasure, chests and progress as references, so the caller's objects must outlive the
    // rules, and a change to them shows in the next answer. A temporary passed as progress would
    // leave a dangling reference.
    TreasureRules(const TeamTreasureInfo& treasure, const std::vector<TT_ChestDetail>& chests, const int& progress,
        const TeamEventMemory& memory, const GuildInfoData& ownGuild)
        : TeamEventRules(treasure, memory, ownGuild)
        , chests(chests)
        , progress(progress)
        , treasure(treasure)
    {
    }

    // --- Taking part ----------------------------------------------------------------------------------------------------
    int64_t activityID() const override { return treasure.treasureId; }
    bool isInActivity() const { return treasure.attr2 == TeamJoined; }
    bool isQualified() const { return treasure.attr3 == TeamJoined; }
    // Not the opposite of isQualified: any third value of attr3 makes both false.
    bool isUnqualified() const { return treasure.attr3 == TeamCannotJoin; }
    // A player whose attr2 is no longer TeamNotJoined is not shut out, even when unqualified.
    bool isShutOut() const override { return isUnqualified() && treasure.attr2 == TeamNotJoined; }
    bool isCollectStopped() const { return treasure.attr9; }
    // Asks for !isUnqualified rather than isQualified, so a player who is neither still counts
    // points.
    bool countsPoints() const override { return isRunning() && isJoinedGuild() && !isUnqualified() && !isCollectStopped(); }

    // --- Chests ---------------------------------------------------------------------------------------------------------
    int getTeamProgress() const { return progress; }
    int getOpenableChestCount() const;
    int getReachableChestCount() const; // Also those for which the player only has to contribute.
    int getOpenableChestID(size_t index) const; // -1 if it cannot be opened now.
    bool hasOpenableChest() const { return getOpenableChestCount() > 0; }
    bool isChestClaimed(size_t index) const { return isIn(index, TT_ChestDetail::Claimed); }
    bool isFirstChestClaimed() const { return isChestClaimed(0); }
    bool isChestWaiting(size_t index) const { return isIn(index, TT_ChestDetail::NoContribution); }
    bool isChestFinishedAndReached(size_t index) const;
    bool isOnlyClaimableChest(size_t index) const;
    // Without chests the top counts as reached, so isCollecting is then false.
    bool isTopChestReached() const { return chests.empty() || isReached(chests.back()); }
    bool isAllChestsReached() const; // All are reached, but the player can claim none of them.
    bool reachesNewChest(int points) const;

    // --- Rewards --------------------------------------------------------------------------------------------------------
    bool isPersonalRewardReady() const { return treasure.attr5 == RewardsAvailable; }
    bool hasRewardToClaim() const { return hasOpenableChest() || isPersonalRewardReady(); }
    // The entry stays after the end while an Unclaimed chest or the personal reward is left, but
    // only for a player in a joined guild.
    bool rewardKeepsEntry() const override { return isJoinedGuild() && isEnded() && hasRewardToClaim(); }
    bool canOpenChest() const { return isInActivity() && isQualified() && hasOpenableChest(); }
    bool hasChestToOpenAfterEnd() const { return isEnded() && isQualified() && hasOpenableChest(); }
    // Wider than hasChestToOpenAfterEnd, as a personal reward alone is enough here.
    bool isEndedWithReward() const { return isEnded() && isQualified() && hasRewardToClaim(); }
    bool canClaimPersonalReward() const;

    // --- What the scenes show -------------------------------------------------------------------------------------------
    bool isChestOpeningOver() const { return isUnqualified() || (isEnded() && !hasOpenableChest()); }
    bool isCollecting() const { return !isEnded() && !isTopChestReached() && !isUnqualified(); }
    bool isComplete() const;
    // Excludes isComplete, since one Unclaimed chest makes this true and that false.
    bool isOpen() const { return isInActivity() && isTopChestReached() && hasOpenableChest(); }
    bool isExpiredSettlement() const { return isWaitingSettlement() && !memory.isInstantEnd; }
    // Hidden in two cases: an expired settlement, and an ended event with a chest still to open.
    bool isShowCloseButton() const { return !isExpiredSettlement() && !(isEnded() && hasOpenableChest()); }
    // Two Unclaimed chests show as 2 only to a player who is both in the activity and qualified;
    // otherwise 0 is shown, while getOpenableChestCount still gives 2.
    int chestCountToShow() const { return canOpenChest() ? getOpenableChestCount() : 0; }
    const char* chestLook(size_t index, bool isOver) const; // "关闭", "可开启" or "开启".

    const std::vector<TT_ChestDetail>& chests;

private:
    // The range is tested before the element is read, so the callers of this method may pass any
    // index and get false for one beyond the list.
    bool isIn(size_t index, TT_ChestDetail::State state) const
    {
        return index < chests.size() && chests[index].chestState == state;
    }
    // Meeting the requirement exactly is enough: progress 100 reaches a chest at 100.
    bool isReached(const TT_ChestDetail& chest) const { return progress >= chest.requiredProgress; }

    const int& progress;
    const TeamTreasureInfo& treasure;
};

}
