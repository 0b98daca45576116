// Hosts Ruzi Fortune. Its round ends with its days, once the player has had the chance to spend the last coins.
#pragma once

#include "src/activity_lib/ruzi_fortune/ruzi_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class RuziFortuneAdapter : public AdapterOf<actlib::RuziFortuneSystem>, public actlib::RuziFortuneDelegate {
public:
    using AdapterOf::AdapterOf;

    void addActivityCoin(int count) override { system().addDogCoin(count); }
    int getLeftTime() override { return secondsLeftOfDays(); }

private:
    bool keepsRoundOffItsDays() const override { return true; }
};

}
