// Stars rush: a short race against bots for the most stars. The framework counts the stars, and the race page ranks them.
#pragma once

#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/race/race_banner.h"

#include <optional>

namespace actlib {

class StarsRushDelegate : public virtual ALBaseDelegate {
public:
    virtual void onClaimRewards() = 0; // Once a round, before the claim page opens.
};

class StarsRushSystem : public ALBaseSystem {
public:
    static StarsRushSystem* create(const std::string& path);

    bool isReady2Start(int levelId) const { return runtime->conf->getLvid2Activate() < levelId; }
    bool hasRewardUnlock(int levelId); // The round's time is over, and the player is first.
    bool isWithoutEntry() const { return !runtime->entry; }
    void refreshEntry() { runtime->refreshEntry(); }

    void showActivityAtPlayGameBanner(vestra::Node* parent);
    void removeActivityPlayGameBanner() { bannerCtrl.reset(); }

private:
    std::optional<RaceBanner> bannerCtrl;
};

}
