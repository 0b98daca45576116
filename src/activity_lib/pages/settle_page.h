// Shows the boosters that the last tokens of a round have become. They are owed from the moment it opens.
#pragma once

#include "src/activity_lib/pages/rewards/reward_item.h"

namespace actlib {

class SettlePage : public ActivityPage {
public:
    SettlePage(ALBaseRuntime& owner, ALRewardItem boost) : runtime(&owner), boost(std::move(boost)) { }
    void show(int tokens);

private:
    void claimResGot2Reward();

    const vestra::RefPtr<ALBaseRuntime> runtime;
    const ALRewardItem boost;
    vestra::RefPtr<CtlRewardItem> boostView;
};

}
