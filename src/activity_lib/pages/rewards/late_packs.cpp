/*
 * Splits a reward in two: all but the packs is given at once, the packs when a timer ends or when
 * the page asks, whichever comes first. `held` carries them from one method to the other.
 */
#include "src/activity_lib/pages/rewards/late_packs.h"

#include "platform/store/batch.h"
#include "src/activity_lib/pages/effects.h"

#include <algorithm>

namespace actlib {

void LatePacks::give(ALBaseRuntime& runtime, const RewardPairs& rewards, vestra::Node& timerNode)
{
    RewardPairs packs, others;
    std::ranges::partition_copy(
        rewards, std::back_inserter(packs), std::back_inserter(others), isPack, &RewardPairs::value_type::first);

    const kv::Batch together;
    runtime.giveSilently(others);
    if (packs.empty())
        return;
    owed::add(runtime.conf->withPictures(packs));
    std::ranges::copy(packs, std::back_inserter(held));
    // A further give() on the same node restarts the wait, and all the held packs then go
    // together.
    runAfter(&timerNode, secondsHeldBack, "SCH_LatePacks", [this, &runtime] { giveHeldPacks(runtime); });
}

void LatePacks::giveHeldPacks(ALBaseRuntime& runtime)
{
    if (held.empty() || !runtime.delegate)
        return;
    // Emptied before giving, so that the later of the timer and the page finds nothing to give
    // again.
    const RewardPairs packs = std::exchange(held, {});
    const kv::Batch together;
    owed::remove(runtime.conf->withPictures(packs));
    runtime.giveSilently(packs);
}

}
