// The whole track: the bar of the current step, the list of all steps, and a button that starts a level.
#pragma once

#include "src/activity_lib/clover/progress_bar.h"
#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/pages/step_list.h"

namespace actlib {

class CTCtlDetailPage : public ALBaseDetailPage {
public:
    void showAt(vestra::Node* parent) override;
    void closed() override; // A round whose time is over ends with the page.

private:
    ScriptTable answers() override;
    void initZappetVars() override;
    void pageClicked(bool isClosing) override { isClosing ? steps.stopTips() : steps.hideTip(); }
    void play();
    CTCtlRuntime& track() const { return static_cast<CTCtlRuntime&>(*runtime); }

    vestra::RefPtr<CTCtlProgressBar> bar;
    vestra::Weak<vestra::Node> listArea;
    StepList steps;
};

}
