// The configuration of a clover track: its steps, and the boxes that the sock race sets along one of them.
#pragma once

#include "platform/engine/object/geometry.h"
#include "src/activity_lib/framework/base_conf.h"

namespace actlib {

struct StepParams {
    std::string task; // The token that fills the step.
    int cnt = 0; // How many of them it takes.
    std::string reward, reward_style, reward_cnt;
    RewardPairs reward_content; // Only for the reward "box".

    ALRewardItem item() const { return { reward, reward_style, reward_cnt, reward_content }; }
};

class CTTreasureConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    bool isInEmbededMode() const { return flag("global", "embeded"); } // The track is part of another activity's page.
    Text getTip() const { return text("global", "tip"); }

    // Steps and boxes count from 1. One that does not exist is empty.
    int getTotalSteps() const { return number("steps", "total"); }
    StepParams getStepParams(int step) const { return paramsAt("steps", "step_" + std::to_string(step)); }
    StepParams getBoxParams(int box) const { return paramsAt("stages", "stage_" + std::to_string(box)); }
    std::string getTaskName(int step) const { return getStepParams(step).task; }

    Text getStepInfoPageResName() const { return getPageResName("stepInfoPage"); }
    vestra::Size getStepInfoPageSize() const;
    Text getResPng(Text kind) const { return getRewardResPng(kind); }
    Text getResPlist(Text kind) const { return getRewardResPlist(kind); }

private:
    StepParams paramsAt(Text sheet, Text row) const;
};

}
