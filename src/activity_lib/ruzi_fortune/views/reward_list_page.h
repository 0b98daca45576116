// All steps of the track of bones with their rewards, the last one at the top.
#pragma once

#include "src/activity_lib/pages/step_list.h"
#include "src/activity_lib/ruzi_fortune/ruzi_runtime.h"

namespace actlib {

class RuziRewardListPage : public ActivityPage {
public:
    void show(RuziCtlRuntime& runtime, vestra::Node* parent, int currentStep); // Does nothing while the parent has one.

private:
    void onCloseCliked();

    StepList steps;
    vestra::Weak<vestra::Node> listNode;
};

}
