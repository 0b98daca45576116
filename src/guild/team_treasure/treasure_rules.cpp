/*
 * Answers what the chests allow the player now, by checking each chest's state and comparing the
 * shared progress with its requiredProgress. Nothing is stored or cached: the methods are const
 * and read the referenced data afresh at each call, so they need no order of calls. The list has
 * to be in ascending order of requiredProgress, since its last chest is taken as the top one.
 */
#include "src/guild/team_treasure/treasure_rules.h"

#include <algorithm>

namespace guild {

using Chest = TT_ChestDetail;

int TreasureRules::getOpenableChestCount() const
{
    return static_cast<int>(std::ranges::count(chests, Chest::Unclaimed, &Chest::chestState));
}

// With progress 350, one Unclaimed chest and a NoContribution chest at 300 give 1 + 1 = 2; a
// NoContribution chest at 400 would add nothing.
int TreasureRules::getReachableChestCount() const
{
    const auto waits = [this](const Chest& chest) { return chest.chestState == Chest::NoContribution && isReached(chest); };
    return getOpenableChestCount() + static_cast<int>(std::ranges::count_if(chests, waits));
}

int TreasureRules::getOpenableChestID(size_t index) const { return isIn(index, Chest::Unclaimed) ? chests[index].chestId : -1; }

bool TreasureRules::isChestFinishedAndReached(size_t index) const
{
    return isIn(index, Chest::UnlockedBeforeJoining) && isReached(chests[index]);
}

// True when no other chest is Claimed, Unclaimed or UnlockedBeforeJoining. The chest at the index
// may be Unclaimed but need not be, and an empty list gives true.
bool TreasureRules::isOnlyClaimableChest(size_t index) const
{
    for (size_t other = 0; other < chests.size(); ++other) {
        if (!isChestWaiting(other) && !isIn(other, Chest::ChangedGuild) && !(other == index && isIn(other, Chest::Unclaimed)))
            return false;
    }
    return true;
}

bool TreasureRules::isAllChestsReached() const
{
    return std::ranges::all_of(chests, [this](const Chest& chest) {
        return isReached(chest)
            && (chest.chestState == Chest::NoContribution || chest.chestState == Chest::UnlockedBeforeJoining);
    });
}

// Only the highest chest that the points reach counts.
bool TreasureRules::reachesNewChest(int points) const
{
    // A single ChangedGuild chest rules out a new chest for the whole list.
    if (std::ranges::count(chests, Chest::ChangedGuild, &Chest::chestState) > 0)
        return false;
    // Searches from the top down and stops at the first match. With chests at 100, 200 and 300,
    // progress 150 and 60 points, 210 finds the chest at 200. The sum is 64 bits wide, so large
    // points cannot overflow it.
    const auto highest = std::find_if(chests.rbegin(), chests.rend(),
        [&](const Chest& chest) { return chest.requiredProgress <= int64_t { progress } + points; });
    return highest != chests.rend() && highest->chestState != Chest::Claimed;
}

bool TreasureRules::canClaimPersonalReward() const
{
    // Chests come first: an Unclaimed one holds the personal reward back. While the event runs,
    // the top chest must be reached too; after the end it need not be.
    return isPersonalRewardReady() && !hasOpenableChest() && (isEnded() || (isRunning() && isTopChestReached()));
}

bool TreasureRules::isComplete() const
{
    const auto isDone = [](const Chest& chest) {
        return chest.chestState == Chest::Claimed || chest.chestState == Chest::NoContribution
            || chest.chestState == Chest::UnlockedBeforeJoining;
    };
    // The check for an empty list is needed because isTopChestReached and all_of both give true
    // without chests.
    return isInActivity() && !chests.empty() && isTopChestReached() && std::ranges::all_of(chests, isDone);
}

const char* TreasureRules::chestLook(size_t index, bool isOver) const
{
    constexpr const char *closed = "关闭", *ready = "可开启", *open = "开启";
    if (index >= chests.size())
        return closed;
    const bool reached = isReached(chests[index]);
    switch (chests[index].chestState) {
    case Chest::Unclaimed: return ready;
    case Chest::Claimed: return isOver && !reached ? closed : open;
    // With NoContribution chests at 100, 200 and 300 and progress 250, the first two look ready
    // and the third closed; at 300 all three look open.
    case Chest::NoContribution: return isAllChestsReached() ? open : reached ? ready : closed;
    case Chest::ChangedGuild: return isOver && reached ? open : closed;
    case Chest::UnlockedBeforeJoining: return reached ? open : closed;
    default: return closed;
    }
}

}
