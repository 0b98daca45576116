// The steps of the island track, each with its rewards and its price. They count from 0.
#pragma once

#include "src/activity_lib/framework/base_conf.h"

namespace actlib {

class IslandConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    int getTotalSteps() const { return number("steps", "total"); }
    int getRewardIndex(int trackStep) const; // The track has no end: past its last step it repeats those from 18 on.

    // `index` is a result of getRewardIndex().
    std::vector<ALRewardItem> paraseRewardItemAt(int index) const; // Up to three; more come as one box.
    Text getRewardCost(int index) const { return stepText(index, "cost"); }
    bool isFree(int index) const { return getRewardCost(index) == "FREE"; }
    Text getIAPId(int index) const { return stepText(index, "iap_id"); }
    Text getRewardPanel(int index) const { return getPageResName("reward_cnt_" + std::to_string(rewardCount(index))); }

    Text getTipsPage() const { return getPageResName("tipsPage"); }

private:
    Text stepText(int index, Text key) const { return text("steps", "step_" + std::to_string(index) + ':' + key); }
    int rewardCount(int index) const;
};

}
