// The stages of the hidden temple, and the rewards in their boxes.
#pragma once

#include "src/activity_lib/framework/base_conf.h"

#include <map>

namespace actlib {

struct StageConf {
    std::string level; // The file of its dig level.
    std::map<int, std::string> slots; // For each buried object, the name of its slot on the screen.
};

class HTempleStageConf {
public:
    HTempleStageConf(); // A missing or damaged table has no stages.

    int getStageCount() const { return static_cast<int>(stages.size()); }
    const StageConf& getStageConfig(int index) const; // From 0. Beyond the table it is empty.

private:
    std::vector<StageConf> stages;
};

class HTempleConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    ALRewardItem getRewardAtStage(int stage) const { return rewardAt("stages", std::to_string(stage) + ":rewards"); }
};

}
