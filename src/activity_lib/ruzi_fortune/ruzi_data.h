// The configuration and the saved state of Ruzi Fortune.
#pragma once

#include "src/activity_lib/framework/ratio_ladder.h"
#include "src/activity_lib/ruzi_fortune/spin_odds.h"

namespace actlib {

// The lowest stage is 1. This limit holds both for the setter and for the saved field.
inline constexpr int highestRewardTimesStage = 5;

// Looks values up by paths made of a section and numbers, so the numbering here has to match the
// configuration's keys.
class RuziConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    // --- The track of bones, with steps from 1 ------------------------------------------------------------------------
    int getTotalSteps() const { return number("steps", "total"); }
    // Step 3 is read from "step_3:cnt" in "steps".
    int getStepBoneCnt(int step) const { return number("steps", "step_" + std::to_string(step) + ":cnt"); }
    ALRewardItem paraseRewardItemAt(int step) const { return rewardAt("steps", "step_" + std::to_string(step)); }

    // --- The reels, with symbols from 1 -------------------------------------------------------------------------------
    int getJackPotTotalType() const { return number("jackPot", "total_type"); }
    // The value stays text, as some parameters are words, such as the "type" that winningsOf
    // compares.
    Text getJackPotParam(int symbol, Text name) const { return text("jackPot", std::to_string(symbol) + ':' + name); }
    // The chance of a whole class of results: 2 reads "perSpin:x2".
    float getPro(int alike) const { return chance("perSpin:x" + std::to_string(alike)); }
    // The weight of one symbol within that class: 2 and 4 read "x2:4".
    float getPro(int alike, int symbol) const { return chance('x' + std::to_string(alike) + ':' + std::to_string(symbol)); }
    // Kept among the probabilities, and cut to a whole number: 30.9 gives 30.
    int getFloors2BigReward() const { return static_cast<int>(chance("floors")); }
    SpinOdds odds() const;
    int getRewardTimes(int stage) const { return number("rewardTimes", std::to_string(stage)); } // Price and factor alike.

    int getEntryDogCoins() const;
    Text getGlobalParam(Text name) const { return text("global", name); }
    Text getTip() const { return getGlobalParam("tip"); }
    Text getStepInfoPageResName() const { return getPageResName("stepInfoPage"); }
    Text getRewardPageResName() const { return getPageResName("rewardListPage"); }

private:
    float chance(Text path) const;
};

// Holds the saved numbers with hardly any rules of its own. The runtime decides how they change
// together, and wraps such changes in one batch.
class RuziUserData : public RatioUserData {
public:
    using RatioUserData::RatioUserData;

    // The step being filled now. addBones moves it on by one for each step it completes.
    int getStepIndex() const { return step; }
    void updateStepIndex(int index) { step.set(index); }
    // Only the bones towards the present step; those spent on earlier steps are gone.
    int getCurBoneCnt() const { return bones; }
    void setCurBoneCnt(int count) { bones.set(count); }

    int getFreeCnt() const { return freeSpins; }
    // Paying with a free spin passes -1, and winning three passes 3.
    void setFreeCnt(int more) { freeSpins.set(getFreeCnt() + more); } // It adds.
    // Spins since the last three alike, of any symbol. The draw takes it together with the floor
    // in SpinOdds.
    int getCntWithoutBigReward() const { return spinsWithoutBigReward; }
    void setCntWithoutBigReward(int count) { spinsWithoutBigReward.set(count); }
    int getRewardTimesStage() const { return stage; }
    void setRewardTimesStage(int chosen); // One that is out of range is ignored.

    bool getIsNewUser() const { return isNewUser; } // Until the end of the guide.
    void setIsNewUser(bool isNew) { isNewUser.set(isNew); }

private:
    Stored<int> step = roundField(".step.idx", 1).within(1);
    Stored<int> bones = roundField(".curBoneCnt", 0).within(0);
    Stored<int> freeSpins = roundField(".freeCnt", 0).within(0);
    Stored<int> spinsWithoutBigReward = roundField(".cntWithoutBigReward", 0).within(0);
    // May also drop by itself: payForSpin saves a lower stage when the coins don't reach for the
    // chosen one.
    Stored<int> stage = roundField(".RewardTimesStage", 1).within(1, highestRewardTimesStage);
    Stored<bool> isNewUser = keptField(".isNewUser", true);
};

}
