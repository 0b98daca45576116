// The clover track on the home page, which the gold sheets of won levels fill.
#pragma once

#include "src/activity_lib/clover/clover_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class CloverTreasureAdapter : public AdapterOf<actlib::CloverTreasureSystem>, public actlib::CloverTreasureDelegate {
public:
    using AdapterOf::AdapterOf;

    // The system can double only all levels since the last collect together. To double single levels, the count is multiplied
    // before it is handed over, and the system's own flag stays false.
    void settle(const ActivitySettleParam& result) override
    {
        system().levelFinished(result.levelId, result.won, false, { { row.token, gainOf(result) } });
    }

    bool hasRewardUnlock(const ActivitySettleParam& result) override
    {
        return isActive() && system().hasRewardUnlock(result.levelId, gainOf(result)) == 1;
    }

private:
    static int gainOf(const ActivitySettleParam& result)
    {
        return result.goldSheets * result.multiplier * (result.isDoubleCollect ? 2 : 1);
    }
};

}
