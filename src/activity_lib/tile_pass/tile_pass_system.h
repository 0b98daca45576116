// The pass of the month. Won levels bring keys, and keys fill the steps of a track. A filled step has a free reward, and a
// premium one for those who have bought the pass. Keys beyond the last step fill a safe with coins.
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/tile_pass/tile_pass_runtime.h"

namespace actlib {

class TilePassSystem : public ALBaseSystem {
public:
    static TilePassSystem* create(const char* path); // Null, with a line in the log, when the file is of no use.
    void init(bool entryOnLeft) override;

    // Both call back at once when there is nothing to show.
    void showEfxWhileCollectingRes(int count, Done done);
    void showTutorial(Done done);

    int hasRewardUnlock(int levelId) const; // 1 or 2 when so many keys are missing in the current step, else 0.
    bool passActivated() const { return pass().saved().passActivated(); }
    bool isActivated() const { return passActivated(); }
    std::vector<std::string> getIAPIds() override { return { pass().passConf().getIAPId() }; }

    TPCtlRuntime& pass() const { return static_cast<TPCtlRuntime&>(*runtime); }

    vestra::Weak<vestra::Node> activityScene; // The host sets it before init().
};

}
