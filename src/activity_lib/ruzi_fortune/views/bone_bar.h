// The bar of bones on the spin page, with the reward of its step. It follows a spin that is booked already, step by step.
#pragma once

#include "src/activity_lib/pages/rewards/reward_item.h"
#include "src/activity_lib/ruzi_fortune/ruzi_runtime.h"

namespace actlib {

ScriptScene::Texts flightBetween(vestra::Vec2 start, vestra::Vec2 end); // The variables of a scene that flies, in the world.

class BoneBar {
public:
    BoneBar(ActivityPage& page, RuziCtlRuntime& runtime);
    BoneBar(const BoneBar&) = delete;

    ScriptTable answers();
    int shownStep() const { return step; }

    void flyBone(int count, const vestra::Node* from); // At most ten fly.
    void collectBonesAndUpdateProgress(int count, const Done& done); // It calls back also when the steps have run out.

    std::function<void(int count, const vestra::Node* from)> onDogCoinsWon;
    Done onPackWon; // The pack will cover the whole screen.

private:
    void launchBone(vestra::Vec2 start);
    void moveBar(int toBones, float seconds);
    void countBones(int to, float seconds);
    void showNumbers(int shownBones) const;
    RewardPairs claimReward(); // Answers the packs, which are still to be handed over.
    void showStep();

    bool isFinished() const { return step > conf.getTotalSteps(); }
    int need() const { return conf.getStepBoneCnt(std::min(step, conf.getTotalSteps())); }

    ActivityPage& page;
    RuziCtlRuntime& runtime;
    const RuziConf& conf;
    int step, bones;
    float collectDelay = 0; // As long as the longest train of bones is on its way.

    ScriptScene group;
    vestra::Weak<vestra::Node> lowerBar, upperBar, boneTarget, gainNode, stepRewardNode;
    vestra::RefPtr<CtlRewardItem> singleView, pairViews[2];
};

}
