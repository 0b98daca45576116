/*
 * Sets up the tile pass for the host and answers its questions about it. A system is handed out
 * only with a usable track, saved data from early installs gets its cycle stamps before the base
 * class starts, and the entry's animation and tutorial fall back to calling done when they cannot
 * be shown.
 */
#include "src/activity_lib/tile_pass/tile_pass_system.h"

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/tile_pass/views/pass_tutorial.h"
#include "src/kiv_core/log.h"

#include <numeric>

namespace actlib {

namespace {
constexpr int lastVersionWithoutCycles = 41;
}

TilePassSystem* TilePassSystem::create(const char* path)
{
    auto* system = assemble<TilePassSystem, TPCtlRuntime, TPConf, TPUserData>(path);
    // A track needs at least two steps. A system that could not be assembled is passed on as null.
    if (!system || system->pass().passConf().track().steps() >= 2)
        return system;
    kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} has no track", path);
    return nullptr;
}

void TilePassSystem::init(bool entryOnLeft)
{
    TPUserData& saved = pass().saved();
    // Saves from these versions have no cycle stamps, so those of the round are copied. Once the
    // cycle has a stamp other than 0, this does not run again.
    if (saved.getTSCycleStarted() == 0 && ActivityPlatform::get().firstVersionCode() <= lastVersionWithoutCycles) {
        saved.cycleStarted(saved.getTSActivated());
        saved.cycleEnded(saved.getTSEndedLastTime());
    }
    if (activityScene)
        pass().parentNode = activityScene;
    ALBaseSystem::init(entryOnLeft);
}

void TilePassSystem::showEfxWhileCollectingRes(int count, Done done)
{
    runtime->entry ? runtime->entry->showCollectAnim(count, false, std::move(done)) : callIfSet(done);
}

void TilePassSystem::showTutorial(Done done)
{
    if (!runtime->entry || !isActive() || pass().saved().isTutorialFinished()
        || pass().tutorialShown != TPCtlRuntime::TutorialStage::none)
        return callIfSet(done);
    // Saved before the tutorial appears, so that one broken off halfway is not shown again.
    pass().saved().setTutorialFinished();
    vestra::makeRef<TilePassTutorial>(pass())->showAtEntry(std::move(done));
}

int TilePassSystem::hasRewardUnlock(int levelId) const
{
    const std::vector<int> keys = pass().passConf().getResCnts();
    const int step = pass().saved().getCurrentStep();
    if (levelId < runtime->conf->getLvid2Activate() || step < 0 || step >= std::ssize(keys))
        return 0;
    // With needs of 3, 5 and 4 and step 2 being filled, 8 keys complete it; 7 collected keys give
    // 1. At step 0 the sum is empty, so the answer is 0.
    const int missing = std::accumulate(keys.begin(), keys.begin() + step, 0) - pass().saved().getCntResourcesGot();
    return missing == 1 || missing == 2 ? missing : 0;
}

}
