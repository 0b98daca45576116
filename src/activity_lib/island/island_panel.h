// One step of the island track on its page: the rewards, and a button with the price.
#pragma once

#include "src/activity_lib/island/island_system.h"
#include "src/activity_lib/pages/rewards/reward_item.h"
#include "src/activity_lib/pages/tips.h"

namespace actlib {

class IslandCtlRewardPanel : public ActivityPage {
public:
    IslandCtlRewardPanel(IslandCtlRuntime* runtime, int step);

    void show(vestra::Node* slot, const ScriptTable& pageRows); // The page answers the taps.
    void toggleTip(vestra::Node* anchor); // It shows what is in the box.
    void hideTip();
    void moveToFrontNode(vestra::Node* slot, Done arrived);

    const int step; // On the track, so it may lie past the last configured one.

private:
    void bindReward(const ScriptCall& call);
    void showPrice(vestra::Node* label) const;
    void showRewardsFloating() const;

    const vestra::RefPtr<IslandCtlRuntime> runtime;
    const int index;
    const std::vector<ALRewardItem> rewards;
    vestra::RefVector<CtlRewardItem> rewardViews;
    vestra::Weak<CtlTip> tip;
};

}
