// The bar of the current step, with the token at its head and the reward at its end. It drives the embedded scene that has
// told "绑定进度条", on the top bar and on the detail page.
#pragma once

#include "src/activity_lib/clover/clover_runtime.h"
#include "src/activity_lib/pages/rewards/reward_item.h"

namespace actlib {

class CTCtlProgressBar : public vestra::Ref {
public:
    CTCtlProgressBar(quendo::ZappetKivManager* scripts, CTCtlRuntime& runtime);

    void doOwnInit(bool isTopbar, int step, int progress);

    // A step beyond the last shows the last one full. When an animated step is full, its reward makes way for the next one.
    void updateProgress(int step, int count, bool animated, Done done = {});
    void taskFinished() { scene.run("任务完成"); }
    vestra::Vec2 getPos4TaskNode() const; // In the world.

private:
    void bindTask(const ScriptCall& call);
    void setTokenPicture(const ScriptScene& target) const;
    void showReward(int step, bool isEntering);
    void showNumbers(int count, int target) const;
    void countNumbersUp(int to, int target);
    void replaceReward(int step, const Done& done);

    CTCtlRuntime& runtime; // It outlives the bar's owner.
    ScriptScene scene;
    vestra::Weak<vestra::Node> taskNode, fillUp, fillDown, actionNode, labelNode;
    vestra::RefPtr<CtlRewardItem> rewardItem;
    float fillStart = 0, fillLength = 0; // The fills slide along x.
    int shownCount = 0;
};

}
