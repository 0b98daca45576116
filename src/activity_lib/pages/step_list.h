// The steps of a track as a list, with the last step at the top. A row shows its step's reward and whether the step is done,
// current or locked. A tap on a reward that is still to be won opens a tip. The rows' scene extends "activity_step".
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/prepared_list.h"

namespace actlib {

struct StepTrack {
    std::string rowFile;
    float rowHeight = 0; // With 0, it is that of the node that a row reports as "绑定区域节点".
    int total = 0;
    int current = 1; // Steps count from 1.
    bool isCurrentDone = false;
    int lowestOpeningStep = 3; // The list opens at the current step, or at this one if that is higher.
    std::function<ALRewardItem(int step)> rewardOf;
    std::string tip; // The key of the text for rewards that are not boxes.
};

// Keep it as a member of its page. A row loads its scene when it first comes into view.
class StepList {
public:
    void show(ALBaseRuntime* runtime, vestra::Node* area, const StepTrack& track);
    void hideTip() { list.tips().hideTip(); }
    void stopTips(); // For a page that is closing.

private:
    PreparedList list;
};

}
