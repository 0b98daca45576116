// The saved state of an activity: entries of the user defaults whose keys begin with the activity's name.
//
// An activity adds its own values as members:
//
//     Stored<int> step = roundField(".step", 1); // Every new round sets it back to 1.
//     Stored<bool> isTaught = keptField(".taught", false);
#pragma once

#include "platform/engine/object/ref.h"
#include "src/activity_lib/framework/activity_utils.h"
#include "src/activity_lib/framework/rewards.h"
#include "src/activity_lib/framework/saving/stored.h"

namespace actlib {

struct ALBotData;

inline constexpr int mostSavedCount = 100'000'000; // No play reaches it, and adding to it cannot overflow.

// Whether a round or cycle runs is not saved as a flag but follows from comparing its two stamps:
// a round runs while its last end is earlier than its start. A start therefore leaves the old end
// in place.
class ALBaseUserData : public vestra::Ref {
public:
    explicit ALBaseUserData(std::string prefix) : prefix(std::move(prefix)) { }
    // An override has to call this one too, or the fields made by roundField carry their values
    // into the next round.
    virtual void reset(); // Clears the values of the round.

    // --- Cycle and round ----------------------------------------------------------------------------------------------
    void cycleStarted(Stamp stamp);
    void cycleEnded(Stamp stamp) { cycleEnd.set(static_cast<int>(stamp)); }
    void activate(Stamp stamp); // A round has started.
    void end(Stamp stamp) { roundEnd.set(static_cast<int>(stamp)); }
    void moveStampsBack(Stamp seconds); // Those of cycle, round and bots.
    Stamp getTSCycleStarted() const { return cycleStart; }
    Stamp getTSCycleEnded() const { return cycleEnd; }
    Stamp getTSActivated() const { return roundStart; }
    Stamp getTSEndedLastTime() const { return roundEnd; }
    int getCntRounds() const { return roundsInCycle; }

    // --- What the player has done in the round ------------------------------------------------------------------------
    void someResourcesGot(int count) { tokens.add(count); } // A negative count spends.
    int getCntResourcesGot() const { return tokens; }
    void userEntered() { entered.set(true); }
    bool hasUserEntered() const { return entered; }
    void entryRewardGived() { entryRewardsGiven.set(true); }
    bool isEntryRewardGived() const { return entryRewardsGiven; }
    void setRank(int value) { rank.set(value); }
    int getRank() const { return rank; }
    void setRankConfirmed() { rankConfirmed.set(true); }
    bool isRankConfirmed() const { return rankConfirmed; }
    void setRewardClaimed() { rewardClaimed.set(true); }
    bool isRewardClaimed() const { return rewardClaimed; }
    void setFailed(bool value) { failed.set(value); }
    bool isFailed() const { return failed; }
    void setWon(bool value) { won.set(value); }
    bool isWon() const { return won; }

    // --- What the player has seen in the round ------------------------------------------------------------------------
    void popupShowed(bool value) { startupPageShown.set(value); }
    bool isPopupShowed() const { return startupPageShown; }
    void clicked(bool value) { entryClicked.set(value); }
    bool isClicked() const { return entryClicked; }
    void setClaimPagePoped() { claimPageShown.set(true); }
    bool isClaimPagePoped() const { return claimPageShown; }
    void setDetailPopedWhileTimeout() { timeoutShown.set(true); }
    bool isDetailPopedWhileTimeout() const { return timeoutShown; }

    // --- The bots of the round ----------------------------------------------------------------------------------------
    void saveBotsData(const std::vector<ALBotData>& list);
    void getBotsData(std::vector<ALBotData>& list) const;
    // Stamp and origin are set together, because moveStampsBack decides by the origin whether the
    // stamp may be moved.
    void setTSBotsCreated(Stamp stamp, bool fromNetwork);
    Stamp getTSBotsCreated() const { return botsStamp; }
    bool isBotsCreatedFromNetwork() const { return botsStampFromNetwork; }

    // --- What outlasts a round ----------------------------------------------------------------------------------------
    void setUpgradeHandled() { upgradeHandled.set(true); }
    bool isUpgradeHandled() const { return upgradeHandled; }
    void saveRewardData(const std::string& pairs) { waitingRewards.set(pairs); } // As "coin:50,life:30m".
    // Gives an item in every case; its list of pairs is empty when nothing has been saved.
    ALRewardItem getRewardData() const;

protected:
    // The suffix becomes part of the saved key, so renaming one loses what players have stored
    // under it. Nothing here registers the field for a reset.
    template <typename T> Stored<T> keptField(const std::string& suffix, T fallback) const
    {
        return Stored<T>(prefix + suffix, std::move(fallback));
    }
    template <typename T> Stored<T> roundField(const std::string& suffix, T fallback)
    {
        Stored<T> field = keptField(suffix, std::move(fallback));
        // The list holds a copy of the field with the same key, and resetting the copy has to
        // reach the stored value. It is taken before the caller adds within(), so it knows no
        // range.
        roundResets.push_back([field] { field.reset(); });
        return field;
    }

    // Must stay declared above the stored fields: members are initialised in the order of their
    // declaration, and keptField reads it. With the prefix "race" the start of the round lies
    // under "race.active.ts".
    const std::string prefix;

private:
    // Must also stay above the fields, since each roundField adds to it while the object is being
    // built.
    std::vector<Done> roundResets;

    // Stamps are stored in 32 bits.
    Stored<int> cycleStart = keptField(".active.ts.cycle", 0).within(0);
    // The cycle is over once this is later than cycleStart. With both at 0, before the first
    // cycle, it does not count as over.
    Stored<int> cycleEnd = keptField(".end.ts.cycle", 0);
    Stored<int> roundStart = keptField(".active.ts", 0).within(0);
    // With a start at 1000 and an end at 1500 no round runs; a new start at 1600 makes one run
    // again. Equal stamps mean that none runs.
    Stored<int> roundEnd = keptField(".end.ts", 0).within(0);
    // Belongs to the cycle, so cycleStarted clears it and the reset of a round leaves it alone.
    Stored<int> roundsInCycle = keptField(".acti.cnt", 0).within(0, mostSavedCount);
    Stored<bool> upgradeHandled = keptField(".upgradeHandled", false);
    // Kept, so that a new round does not wipe out rewards that still wait.
    Stored<std::string> waitingRewards = keptField(".AllRewardData", std::string());

    // From here on the fields are cleared with the round; one that has to outlast it belongs
    // above.
    Stored<bool> entryRewardsGiven = roundField(".entryRewardsGived", false);
    Stored<bool> startupPageShown = roundField(".popupShowed", false);
    // Doubled tokens are counted in full here, unlike in the runtime's pendingTokens.
    Stored<int> tokens = roundField(".resource.got", 0).within(0, mostSavedCount);
    Stored<bool> entered = roundField(".userEntered", false);
    Stored<int> botsStamp = roundField(".tsBotsCreated", 0);
    Stored<bool> botsStampFromNetwork = roundField(".tsBotsCreated.fromNetwork", false);
    Stored<bool> rankConfirmed = roundField(".rankConfirmed", false);
    Stored<bool> rewardClaimed = roundField(".rewardGot", false);
    Stored<int> rank = roundField(".rank", 0).within(0, mostSavedCount);
    // The text written by saveBotsData. Its reset together with botsStamp keeps the bots of one
    // round out of the next.
    Stored<std::string> bots = roundField(".bots", std::string());
    Stored<bool> entryClicked = roundField(".clicked", false);
    Stored<bool> failed = roundField(".failed", false);
    Stored<bool> won = roundField(".won", false);
    Stored<bool> claimPageShown = roundField(".claimPagePoped", false);
    Stored<bool> timeoutShown = roundField(".detailPagePoped4Timeout", false);
};

}
