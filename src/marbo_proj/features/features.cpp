/*
 * Gives rewards without any animation, then runs the callbacks in the order claimed, staged,
 * finished. The variant with names turns them into asset types and passes them on.
 */
#include "src/marbo_proj/features/features.h"

#include "src/marbo_proj/features/events.h"

namespace z5 {

// Without a panel to show them on, the rewards are simply given.
void IMainTabFeature::showRewardCollectAni_Complex(
    z5GameEventPlacement placement, vestra::Node*, std::vector<z5CollectRewardParams> rewards, CollectCallbacks callbacks)
{
    // The bus delivers inside the call, so the rewards are booked before a callback runs.
    for (const z5CollectRewardParams& reward : rewards)
        grant({ reward.asset, reward.count, placement });
    // False, as nothing was doubled here.
    if (callbacks.claimed)
        callbacks.claimed(false);
    callIfSet(callbacks.staged);
    callIfSet(callbacks.finished);
}

void IMainTabFeature::showRewardCollectAni_Default(
    z5GameEventPlacement placement, vestra::Node* parent, std::map<std::string, int> rewards, CollectCallbacks callbacks)
{
    std::vector<z5CollectRewardParams> entries;
    for (const auto& [name, count] : rewards)
        entries.push_back({ assetTypeByName(name), count });
    showRewardCollectAni_Complex(placement, parent, std::move(entries), std::move(callbacks));
}

}
