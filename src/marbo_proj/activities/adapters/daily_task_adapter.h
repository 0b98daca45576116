// Hosts the daily tasks. They advance by events, so they have no part in the settlement or in the task chains.
#pragma once

#include "src/activity_lib/daily_task/daily_task_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The adapter keeps no state of its own: it forwards the game's calls to the task system, and the
// system answers through the privately inherited delegate.
class DailyTaskNewAdapter : public ActBaseDelegateImpl, private DailyTaskNewDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void onNodesSet() override { tasks().setNodes({ slot.get(), context.nodes.popups }); }
    // This does not touch the slot itself. The slot is placed and removed in `onShowEntrance()`
    // and `onHideEntrance()`, when the system calls them.
    void check() override { tasks().checkEntraceNode(); }
    bool hasRewardUnlock(const ActivitySettleParam& result) override;
    void onEnterMainTab() override { check(); }
    void onExitMainTab() override { tasks().resetNewComplete(); }

private:
    // The system is a singleton, so it knows this adapter only after `setUp()` has passed it as
    // the delegate.
    static DailyTaskNewSystem& tasks() { return *DailyTaskNewSystem::getInstance(); }

    // --- DailyTaskNewDelegate -----------------------------------------------------------------------------------------
    int getLevel() override { return getMaxLvId(); }
    int getDailyTaskVersion() override;
    void onShowEntrance() override { placeSlot(); }
    void onHideEntrance() override { removeSlot(); }
    void gotoPlayMetaGame() override { playMetaGame(); }
    void onCollectSubTaskReward(const zq_daily::Rewards& rewards, vestra::Vec2 position, Done done) override;
    void onCollectBigReward(const std::map<std::string, int>& rewards, Done claimed, Done done) override;
    // The call has to name the base class. Without that it would land in this override again and
    // never end.
    void onReleaseWindowRes() override { ActBaseDelegateImpl::onReleaseWindowRes(); }
};

}
