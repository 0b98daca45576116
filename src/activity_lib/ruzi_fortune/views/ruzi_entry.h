// Ruzi Fortune on the home page. A tab shows the ratio of the streak, and a bar slides out when that changes.
#pragma once

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/ruzi_fortune/ruzi_runtime.h"

namespace actlib {

class RuziCtlEntry : public ALBaseEntry {
public:
    void refresh() override;
    void updateRewardProgress(RatioChange change, Done done);

private:
    ScriptTable answers() override;
    void setZappetVars() override;
    int secondsLeftToPlay() override;
    void showRatioOnTab(const char* function) const;

    RuziCtlRuntime& ruzi() const { return static_cast<RuziCtlRuntime&>(*runtime); }

    ScriptScene ratioBar, ratioTab;
};

}
