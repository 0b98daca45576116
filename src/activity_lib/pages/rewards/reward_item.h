// One reward on a page: it fills an embedded scene, the one that has told "绑定奖励", and lets it come and go.
#pragma once

#include "src/activity_lib/framework/base_runtime.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class CtlRewardItem : public vestra::Ref {
public:
    static CtlRewardItem* create(quendo::ZappetKivManager* scripts);

    void setStepParam(int ownStep, int playersStep); // It shows as taken when its step lies before the player's.
    void setFinished(bool isTaken) { isFinished = isTaken; } // Both show from the next doOwnInit() or goIn() on.
    void doOwnInit(ALBaseRuntime* runtime, const ALRewardItem& shown);
    void refreshVars();
    void goIn();
    void goOut(Done done);

private:
    ScriptScene scene, numberTip;
    vestra::RefPtr<ALBaseConf> conf;
    ALRewardItem reward;
    bool isFinished = false;
    Done gone;
};

}
