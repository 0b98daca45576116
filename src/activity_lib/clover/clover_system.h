// Clover treasure: a track of steps that the tokens of won levels fill, each with a reward.
//
// It runs by itself as a bar on the home page. The sock race embeds one of its own, which stays inactive, takes its tokens
// through resCollected(), and pays no rewards.
#pragma once

#include "src/activity_lib/clover/clover_runtime.h"
#include "src/activity_lib/framework/base_system.h"

namespace actlib {

class CloverTreasureSystem : public ALBaseSystem {
public:
    static CloverTreasureSystem* create(const std::string& path);

    void init(bool entryOnLeft) override;
    void levelFinished(int levelId, bool won, bool doubled, const Collected& collected) override;
    void updateForCollect(Done done) override;
    bool participated() override { return ALBaseSystem::participated() && !saved().isWon(); }
    void removeEntry() override;

    bool updateProgress(int count); // What is left over goes into the next steps. True when a step was completed.
    int hasRewardUnlock(int levelId, int count); // 1 when the count would complete the step, 2 when twice as many would.

    void getRewardItemAt(int step, ALRewardItem* item) const { *item = conf().getStepParams(step).item(); }
    int getCurrectStepIdx() const { return saved().getStepIndex(); }
    int getPercentInCurStep() const { return saved().getProgressInStep(); } // A count of tokens, despite the name.
    int getCntRes4Step(int step) const { return conf().getStepParams(step).cnt; }
    std::string getTaskName() const { return conf().getTaskName(getCurrectStepIdx()); }

    // --- For a host that embeds the track -----------------------------------------------------------------------------
    void startANewRound() { runtime->startANewCycle(); }
    void endARound() { runtime->endRound(0); }
    void addEntryInto(vestra::Node* parent); // A new top bar, in place of an earlier one.
    void resCollected(int count, Done done); // Calls back when the bar has shown them; without a bar at once.
    CTCtlRuntime* getRuntimePtr() const { return static_cast<CTCtlRuntime*>(runtime.get()); }

private:
    CTTreasureConf& conf() const { return getRuntimePtr()->trackConf(); }
    CTUserData& saved() const { return getRuntimePtr()->saved(); }
};

}
