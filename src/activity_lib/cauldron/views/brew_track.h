// The upper half of the puzzle page: the cauldron, the board with the step and its reward, the bar and the grand chest.
#pragma once

#include "platform/engine/draw/progress_timer.h"
#include "src/activity_lib/cauldron/magic_system.h"
#include "src/activity_lib/pages/rewards/reward_item.h"

namespace actlib {

class BrewTrack {
public:
    explicit BrewTrack(MagicCtlRuntime& runtime) : runtime(runtime) { }

    ScriptTable answers();
    void bindGrandReward(const ScriptCall& call); // The call's value counts the chest's items from 1.
    vestra::Vec2 pouringPlace(int slot) const; // In the world.

    // --- The end of a step, in order ----------------------------------------------------------------------------------
    void boil() const { cauldron.run("锅获得动画"); }
    void yield(int step);
    void closeStep(int step);
    void bringNextCauldron();
    void showCurrentStep();
    void openChest() const; // After the last step.

private:
    void dressCauldron();
    void showReward(int view, int step);
    void moveBarTo(int steps) const;
    int step() const { return runtime.saved().getStepIndex(); }
    int lastStep() const { return runtime.magicConf().getTotalSteps(); }

    MagicCtlRuntime& runtime;
    ScriptScene cauldron, output, board, chest;
    vestra::Weak<vestra::Node> pot;
    vestra::Weak<vestra::ProgressTimer> bar;
    std::vector<vestra::Weak<vestra::Node>> pouringPlaces;
    std::map<int, vestra::RefPtr<CtlRewardItem>> rewardViews;
    vestra::RefVector<CtlRewardItem> grandViews;
};

}
