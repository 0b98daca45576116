/*
 * Answers whether a won race has a prize to offer, and shows the race banner, which is made on
 * first use and kept until removed.
 */
#include "src/activity_lib/stars_rush/stars_rush_system.h"

#include "src/activity_lib/stars_rush/stars_rush_runtime.h"

namespace actlib {

StarsRushSystem* StarsRushSystem::create(const std::string& path) { return assemble<StarsRushSystem, StarsRushCtlRuntime>(path); }

bool StarsRushSystem::hasRewardUnlock(int levelId)
{
    // The activation level itself counts here, unlike in isReady2Start(): with activation at 20,
    // level 20 passes this test but is not yet ready to start.
    return runtime->conf->getLvid2Activate() <= levelId && participated() && !hasFinished() && runtime->secondsLeftInRound() <= 0
        && rankOfPlayer(*runtime) == 1;
}

void StarsRushSystem::showActivityAtPlayGameBanner(vestra::Node* parent)
{
    constexpr RaceBanner::Look look {
        .file = "pp_弹窗底部模块.quendo", .placeFile = "pp_弹窗底部模块_角色信息.quendo", .anchorPrefix = "", .refreshDelay = 0.3F
    };
    if (!bannerCtrl)
        bannerCtrl.emplace(*runtime, look);
    bannerCtrl->show(parent);
}

}
