// The sock race on the home page. It shows the ratio of the next win, and whether a box can be opened.
#pragma once

#include "src/activity_lib/framework/ratio_ladder.h"
#include "src/activity_lib/pages/base_entry.h"

namespace actlib {

class SocksCtlEntry : public ALBaseEntry {
public:
    void updateMagR(RatioChange change, Done done); // Plays a climb or a fall.

private:
    ScriptTable answers() override;
    void setZappetVars() override;
    void doWhileDisplayed() override;
    int showTimeLeft(vestra::Node* label) override;
};

}
