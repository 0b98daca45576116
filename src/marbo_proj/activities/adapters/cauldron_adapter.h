// Hosts the Magic Cauldron. After its days the player has one more visit to spend the last tokens.
#pragma once

#include "src/activity_lib/cauldron/magic_system.h"
#include "src/marbo_proj/activities/framework_adapter.h"

namespace z5 {

class MagicCauldronAdapter : public AdapterOf<actlib::MagicCauldronSystem>, public actlib::MagicCauldronDelegate {
public:
    using AdapterOf::AdapterOf;

    void addActivityCoin(int count) override { system().addMagicCount(count); }
    int getLeftTime() override { return secondsLeftOfDays(); }

private:
    // Not one that was refused, unless there are tokens to spend.
    bool keepsRoundOffItsDays() const override
    {
        const actlib::ALBaseUserData& saved = *system().runtime->userData;
        return saved.isClicked() || saved.getCntResourcesGot() > 0;
    }
};

}
