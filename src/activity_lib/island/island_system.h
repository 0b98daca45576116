// Island treasure: an endless track of rewards that are taken in order. Most are free; now and then one must be bought.
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/island/island_conf.h"

namespace actlib {

class IslandTreasureDelegate : public virtual ALBaseDelegate {
public:
    virtual int getLeftTime() = 0; // In seconds; negative when the track's days are over.
};

class IslandUserData : public ALBaseUserData {
public:
    enum class StepState { locked, current, taken };

    using ALBaseUserData::ALBaseUserData;

    int getCurrentStep() const { return current; } // The next one to take.
    void setCurrentStep(int step) { current.set(step); }
    StepState getStepState(int step) const;

private:
    Stored<int> current = roundField(".step.current", 0);
};

class IslandCtlRuntime : public ALBaseRuntime {
public:
    void doAfterInit() override;
    bool startANewCycle() override; // Its round starts with it.
    void roundTimeout() override { endRound(0); }
    void endRound(Stamp stamp) override;

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;

    // Takes the current step, buying it if it has a price. The rewards are given and the step is stored before `taken` is
    // called, so what was paid for does not depend on a page.
    void takeCurrentStep(const Done& taken, const Done& failed);
    RewardPairs rewardsOf(int step) const;
    int getLeftTime() const;

    IslandConf& islandConf() const { return static_cast<IslandConf&>(*conf); }
    IslandUserData& saved() const { return static_cast<IslandUserData&>(*userData); }

private:
    void giveStepsOfPurchase(); // The free ones that the last purchase has opened, and that can no longer be taken.
};

class IslandTreasureSystem : public ALBaseSystem {
public:
    static IslandTreasureSystem* create(const std::string& path);

    using ALBaseSystem::updateForPopUp;
    void updateForPopUp(Done done); // Opens the page while the current step is free.
    bool isWithoutEntry() const { return !runtime->entry; }
    std::vector<std::pair<std::string, std::string>> getIAPIds_2() const; // Each product with the text of its price.

private:
    IslandCtlRuntime& island() const { return static_cast<IslandCtlRuntime&>(*runtime); }
};

}
