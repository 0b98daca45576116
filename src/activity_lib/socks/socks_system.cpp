/*
 * Connects level wins to the sock race: it predicts whether a win reaches a reward, passes won
 * socks to the runtime and plays ratio changes on the entry.
 */
#include "src/activity_lib/socks/socks_system.h"

#include "src/activity_lib/socks/socks_entry.h"
#include "src/activity_lib/socks/socks_runtime.h"

#include <algorithm>

namespace actlib {

SocksSystem* SocksSystem::create(const std::string& path)
{
    return assemble<SocksSystem, SocksCtlRuntime, SocksConf, SocksUserData>(path);
}

bool SocksSystem::hasRewardUnlock(int levelId)
{
    constexpr int boxThresholds[] { 20, 50, 80 };
    if (levelId < runtime->conf->getLvid2Activate() || !participated() || hasFinished())
        return false;
    const SocksUserData& saved = SocksCtlRuntime::of(*runtime).saved();
    // A win adds the current ratio. From 45 with a ratio of 10 the count reaches 55 and crosses
    // 50; starting at exactly 50 it does not cross it again.
    const int before = saved.getCntResourcesGot(), after = before + saved.getCurrentMagRatio();
    return std::ranges::any_of(boxThresholds, [=](int threshold) { return before < threshold && threshold <= after; });
}

void SocksSystem::levelWonOnLadder(bool doubled, const Collected& multiplied)
{
    // Without socks nothing is added; 3 socks count as 6 when doubled.
    if (const auto socks = multiplied.find("sock"); socks != multiplied.end())
        SocksCtlRuntime::of(*runtime).addSocksForTrack(socks->second * (doubled ? 2 : 1));
}

void SocksSystem::showRatioChange(RatioChange change, Done done)
{
    // The entry must exist by now; the cast relies on createEntry making a SocksCtlEntry.
    static_cast<SocksCtlEntry&>(*runtime->entry).updateMagR(change, std::move(done));
}

}
