// The configuration and the saved state of the tile pass.
#pragma once

#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/framework/base_user_data.h"
#include "src/activity_lib/tile_pass/pass_track.h"

namespace actlib {

using StepParams4TP = ALRewardItem;

// Gives typed access to the sections of the configuration. The getters look their values up at
// each call and store nothing.
class TPConf : public ALBaseConf {
public:
    // It caps the track and also bounds the loop that clears the claim flags. If it were lowered,
    // flags of higher steps that are already saved would outlive a reset.
    static constexpr int mostSteps = 100;

    using ALBaseConf::ALBaseConf;

    int getTotalSteps() const { return number("steps", "total"); }
    std::vector<int> getResCnts() const; // The keys of each step, for as many steps as both it and "total" have.
    SteelSafe getParams4SteelSafe() const;
    // The list is parsed again at each call, so a loop should take what it needs from the track
    // once.
    PassTrack track() const { return { getResCnts(), getParams4SteelSafe() }; }
    StepParams4TP getStepParamsAt(int step, bool free) const;

    Text getIAPId() const { return text("global", "iap_id"); }
    Text getCosts() const { return text("global", "costs"); }
    Text getDiscount() const { return text("global", "discount"); }
    int getCount4Hint1() const { return number("global", "hint1"); }

    Text getTip4Step() const { return text("tips", "step"); }
    Text getTip(bool free, bool locked, bool activated) const;

    Text getPassItemResName() const { return getPageResName("stepPage"); }
    Text getHdrItemResName() const { return getPageResName("hdrPage"); }
    Text getBuyPageResName() const { return getPageResName("buyPage"); }
    int getHeaderHeight() const { return number("resources", "header.height"); }
    int getPassItemHeight() const { return number("resources", "step.height"); }
};

// Holds two views of the player's keys: those collected, which the base class counts, and those
// the page has shown. The second lags behind until the runtime's setResUpdated brings step,
// progress and key count up to date together.
class TPUserData : public ALBaseUserData {
public:
    // With step 4 as the current one, step 3 is passed and step 5 is locked.
    enum class StepState { locked, current, passed };

    using ALBaseUserData::ALBaseUserData;
    void reset() override;

    // --- The track as the page last showed it. The step is 0 before the first showing of a season -------------------------
    int getCurrentStep() const { return currentStep; }
    // This leaves the keys inside the step as they were; updateProgress changes both.
    void setCurrentStep(int step) { currentStep.set(step); }
    int getProgressInCurrentStepIdx() const { return progress; }
    void updateProgress(int step, int keys);
    StepState getStepState(int step) const;
    int getCntResourcesUpdated() const { return keysShown; }
    // Marks the keys collected so far as shown, without moving the step or the progress.
    void resourcesUpdated() { keysShown.set(getCntResourcesGot()); }

    // --- Rewards ------------------------------------------------------------------------------------------------------
    bool isRewardClaimed(int step, bool free) const { return claimFlag(step, free); }
    void rewardClaimed(int step, bool free);
    // Free and paid claims are counted together. The runtime subtracts this from the number of
    // unlocked rewards, so it must agree with the flags.
    int getCntClaimed() const { return claimedCount; }
    // The balance can exceed one safe full, as the capacity is applied only when the coins are
    // claimed.
    int getCntCoins() const { return coins; }
    void updateCoins(int inSafe) { coins.set(inSafe); }

    // The paid side of the steps and the coins in the safe can be claimed only while this is set.
    bool passActivated() const { return activated; }
    void setPassActivated() { activated.set(true); }
    bool isTutorialFinished() const { return tutorialFinished; }
    void setTutorialFinished() { tutorialFinished.set(true); }

private:
    // It hands out the stored field itself, so the caller can set or reset it although the method
    // is const.
    Stored<bool> claimFlag(int step, bool free) const;

    Stored<int> currentStep = roundField(".step.current", 0).within(0);
    Stored<int> progress = roundField(".step.progress", 0).within(0);
    Stored<int> keysShown = roundField(".resource.updated", 0).within(0);
    Stored<int> claimedCount = roundField(".cntClaimed", 0).within(0);
    Stored<int> coins = roundField(".cntCoins", 0).within(0);
    Stored<bool> activated = roundField(".activated", false);
    Stored<bool> tutorialFinished = keptField(".tutorial.finished", false);
};

}
