// One of the two rewards of a step. A tap claims it, or else explains why not.
#pragma once

#include "src/activity_lib/pages/tips.h"
#include "src/activity_lib/tile_pass/tile_pass_runtime.h"

namespace actlib {

const char* nameOf(TPUserData::StepState state); // As "P-tState" takes it.

// The picture and the count inside a panel.
struct TPCtlRewardItem {
    static void doOwnInit(int step, bool isFree, const TPConf& conf, const ScriptScene& scene);
};

// Lets a reward rise from the node and fade.
void flyRewardUp(TPCtlRuntime& pass, const std::string& kind, const vestra::Node* from, Done done = {});

class TPCtlRewardPanel {
public:
    TPCtlRewardPanel(TPCtlRuntime& pass, int step, bool isFree) : pass(pass), step(step), isFree(isFree) { }
    TPCtlRewardPanel(const TPCtlRewardPanel&) = delete;

    void doOwnInit(vestra::Node* root, CtlTableViewTip& tips);
    void setZappetVars() const;
    void unlock() const; // It shows as claimable, if it is.
    void claimReward(const Done& done = {}); // `done` is called for each item when it has flown, or at once without any.

private:
    CtlTip* showTip() const;

    TPCtlRuntime& pass;
    const int step;
    const bool isFree;
    ScriptScene scene;
    vestra::Weak<vestra::Node> flyNode, tipNode;
};

}
