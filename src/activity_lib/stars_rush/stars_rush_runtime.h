// The screens of the stars rush, as far as they differ from those of any race.
#pragma once

#include "src/activity_lib/race/race_runtime.h"

namespace actlib {

class StarsRushCtlRuntime : public PPCtlRuntime {
public:
    ALBaseEntry* createEntry() override;
    void showStartupPage(Outcome done) override;
    void setZappet4StartupPage(const ScriptScene& page) override;
    void showInfoPage() override { showRules("详情页进入"); }
    void showDetailPage(Done closed) override;

private:
    void updateSubZappetVars(const ScriptScene& slot, size_t index) const; // With a part of the first prize.
};

}
