// The tile pass on the home page: a ring for the step that is being filled, the rewards that wait, and the season's time.
#pragma once

#include "platform/engine/draw/progress_timer.h"
#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/tile_pass/tile_pass_runtime.h"

namespace actlib {

kivutils::ScriptRow seasonCountdown(TPCtlRuntime& pass); // Answers "绑定倒计时1" in every scene of the pass.

class TPCtlEntry : public ALBaseEntry {
public:
    void showCollectAnim(int count, bool isDouble, Done done) override;
    void updateProgress(bool animate); // An animated ring stays full after a new step, until the player has looked in.

private:
    ScriptTable answers() override;
    void setZappetVars() override;
    void doWhileDisplayed() override;

    TPCtlRuntime& pass() const { return static_cast<TPCtlRuntime&>(*runtime); }
    int filledSteps() const { return pass().passConf().track().filledSteps(pass().saved().getCntResourcesGot()); }
    int progressPercent() const;

    vestra::Weak<vestra::ProgressTimer> progressTimer;
    int stepsShown = 0;
};

}
