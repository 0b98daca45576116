// Hosts the star chest. The stars of won levels wait in the activities' common data until the player comes home.
#pragma once

#include "src/activity_lib/star_chest/star_chest_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The delegate is inherited privately, so the chest reaches these methods only through the *this
// it is given below. Its entrance callbacks place and remove the slot, and isActive() reads just
// that state.
class StarChestAdapter : public ActBaseDelegateImpl, private StarChestDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override { return true; }
    void onNodesSet() override { chest.setNodes({ slot.get(), context.nodes.popups, context.nodes.propFlightLayer }); }
    void check() override { chest.showEntranceButton(); }
    void settle(const ActivitySettleParam& result) override;
    bool hasRewardUnlock(const ActivitySettleParam& result) override;
    void collect(Done done) override;

private:
    // --- StarChestDelegate ------------------------------------------------------------------------------------------------
    void onOpenChest(const std::map<std::string, int>& rewards, Done claimed, Done done) override;
    void onShowEntrance() override { placeSlot(); }
    void onHideEntrance() override { removeSlot(); }
    void unloadWindowRes() override { onReleaseWindowRes(); }
    // The member is emptied before the call, so the callback runs at most once and may itself lead
    // to a new collect().
    void onMainPageCollectStarAniFinished() override { callIfSet(std::exchange(collected, nullptr)); }
    void mainPageShowPropFlyMask() override { host().mainPageShowPropFlyMask(); }
    bool isComboEnabled() override;

    StarChestSystem chest { *this };
    // Held from collect() until the chest reports the end of its star animation.
    Done collected;
};

}
