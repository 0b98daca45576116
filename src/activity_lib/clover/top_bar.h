// The entry of a clover track. The tokens of a level fly to it and fill its steps one after another; then the rewards of the
// completed steps are claimed together. All of that is stored already, so the bar only catches up.
#pragma once

#include "src/activity_lib/clover/progress_bar.h"
#include "src/activity_lib/pages/base_entry.h"

namespace actlib {

class CTCtlTopBar : public ALBaseEntry {
public:
    void init(ALBaseRuntime* owner) override;
    void setStepAndProgress(int newStep, int newProgress);
    void showSavedProgress(); // Without an animation.

    void showCollectAnim(int count, bool isDouble, Done done) override;
    void updateProgress(int count, Done done); // The same without the flight.

private:
    void setZappetVars() override;
    void doWhileDisplayed() override;
    void onNotifyDevelopment(const ScriptCall& call) override;
    void onSubNotifyDevelopment(const std::string& name, const ScriptScene& embedded) override;

    void flyToken();
    void updateProgressInternal(int fromStep, int fromProgress);
    void updateFinished();
    CTCtlRuntime& track() const { return static_cast<CTCtlRuntime&>(*runtime); }

    vestra::RefPtr<CTCtlProgressBar> bar;
    ScriptScene token;
    int step = 1, progress = 0; // What the bar shows. A finished track stands beyond its last step.
    int tokens = 0; // Those that it has yet to show.
};

}
