/*
 * Builds the activity from its configuration file, refusing one that lacks what a spin needs, then
 * passes bought rewards to the claim page and ratio changes to the entry.
 */
#include "src/activity_lib/ruzi_fortune/ruzi_system.h"

#include "src/activity_lib/ruzi_fortune/views/ruzi_entry.h"
#include "src/kiv_core/log.h"

namespace actlib {

RuziFortuneSystem* RuziFortuneSystem::create(const char* path)
{
    auto* system = assemble<RuziFortuneSystem, RuziCtlRuntime, RuziConf, RuziUserData>(path);
    if (!system)
        return nullptr;
    const RuziConf& conf = system->ruzi().ruziConf();
    // Three symbols are the fewest with which three reels can all differ.
    if (conf.getTotalSteps() >= 1 && conf.getJackPotTotalType() >= 3 && conf.getRewardTimes(1) >= 1)
        return system;
    kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} lacks its steps, symbols or prices", path);
    return nullptr;
}

void RuziFortuneSystem::claimReward(const RewardPairs& bought, Done done)
{
    runtime->showClaimPage(runtime->conf->getPageResName("rewardPageForPromote"), bought, std::move(done));
}

void RuziFortuneSystem::showRatioChange(RatioChange change, Done done)
{
    // The entry is dereferenced unchecked, so it must exist by now; isWithoutEntry() tells.
    static_cast<RuziCtlEntry&>(*runtime->entry).updateRewardProgress(change, std::move(done));
}

}
