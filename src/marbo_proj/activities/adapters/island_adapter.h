// The island track. Levels do not move it; it pops up while its next step is free.
#pragma once

#include "src/activity_lib/island/island_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class IslandTreasureAdapter : public AdapterOf<actlib::IslandTreasureSystem>, public actlib::IslandTreasureDelegate {
public:
    using AdapterOf::AdapterOf;

    void settle(const ActivitySettleParam&) override { }
    int getLeftTime() override { return secondsLeftOfDays(); }

    void popup(Outcome done) override
    {
        system().updateForPopUp(Done([done] { done(actlib::CallBackType::nothingEntered); }));
    }

private:
    void purchase(const std::string& productId, Bought done) override { purchaseLadderStep(productId, std::move(done)); }
};

}
