// The rounds, the saved progress and the rewards of a clover track.
#pragma once

#include "src/activity_lib/clover/clover_conf.h"
#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

// A host that embeds the track uses these calls to add its own things to the top bar.
class CloverTreasureDelegate : public virtual ALBaseDelegate {
public:
    virtual void topBarSetZappetVars(const ScriptScene& /*bar*/) { }
    virtual void topBarOnNotifyDevelopment(const ScriptCall&, const ScriptScene& /*bar*/) { }
    virtual void topBarOnSubNotifyDevelopment(const std::string& /*name*/, const ScriptScene& /*embedded*/) { }
    virtual void onTopBarDisplayed(const ScriptScene& /*bar*/) { } // Only in embedded mode.
};

// A finished track is stored as its last step, full, with the flag "won".
class CTUserData : public ALBaseUserData {
public:
    using ALBaseUserData::ALBaseUserData;

    int getStepIndex() const { return step; }
    int getProgressInStep() const { return progress; }
    void updateStepIndex(int value) { step.set(value); }
    void updateProgressInStep(int value) { progress.set(value); }

    int completedSteps() const { return isWon() ? step : step - 1; }
    int paidSteps() const { return paid == allPaid ? completedSteps() : paid; }
    void setPaidSteps(int count) { paid.set(count); }

private:
    static constexpr int allPaid = -1;

    Stored<int> step = roundField(".step.idx", 1).within(1, mostSavedCount);
    Stored<int> progress = roundField(".step.progress", 0).within(0, mostSavedCount);
    Stored<int> paid = roundField(".step.paid", allPaid);
};

class CTCtlRuntime : public ALBaseRuntime {
public:
    void checkTime() override;
    void doAfterInit() override;
    bool startANewCycle() override; // Its round starts with it.
    bool startANewRound() override;
    void endRound(Stamp stamp) override;
    void updateCfg(const std::string& path) override { updateCfgInRound(path); }

    ALBaseEntry* createEntry() override;
    void showDetailPage(Done closed) override;

    void reportCompletedStep(int step) { report(20 + step, 0); }
    void claimPendingRewards(Done done); // Those of all completed steps that are not paid yet. An embedded track has none.

    CTTreasureConf& trackConf() const { return static_cast<CTTreasureConf&>(*conf); }
    CTUserData& saved() const { return static_cast<CTUserData&>(*userData); }
    CloverTreasureDelegate* trackDelegate() const { return dynamic_cast<CloverTreasureDelegate*>(delegate.get()); }
    bool isStepDone(int step) const;

private:
    RewardPairs takePendingRewards();
    void showClaimPages(PicturedRewards rewards, const Done& done);
};

}
