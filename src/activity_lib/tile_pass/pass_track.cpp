/*
 * Turns a total of keys into a place on the track by taking off the need of one step after
 * another. What remains beyond the last step goes into fills of the safe, whose numbers simply
 * continue those of the steps. Nothing is stored here, so equal input gives equal results.
 */
#include "src/activity_lib/tile_pass/pass_track.h"

#include <algorithm>

namespace actlib {

int PassTrack::needOf(int step) const { return step > steps() ? safe.keysPerFill : keysPerStep[std::max(step, 1) - 1]; }

TrackPosition PassTrack::positionOf(int collectedKeys) const
{
    // With needs of 3 and 5 and 10 keys a fill, 30 keys leave 22 at step 3, which makes step 5
    // with 2 keys.
    TrackPosition position { 1, std::max(0, collectedKeys) };
    for (const int need : keysPerStep) {
        if (position.keys < need)
            return position;
        position = { position.step + 1, position.keys - need };
    }
    if (!safe.exists())
        return { position.step, 0 };
    return { position.step + position.keys / safe.keysPerFill, position.keys % safe.keysPerFill };
}

int PassTrack::filledSteps(int collectedKeys) const { return std::min(positionOf(collectedKeys).step - 1, steps()); }

std::vector<TrackStretch> PassTrack::stretchesBetween(TrackPosition from, TrackPosition to) const
{
    std::vector<TrackStretch> stretches;
    // From step 1 with 2 keys to step 3 with 4, it yields 2 to 3, 0 to 5 and 0 to 4.
    for (; from.step < to.step; from = { from.step + 1, 0 })
        stretches.push_back({ from.step, from.keys, needOf(from.step), needOf(from.step) });
    if (from.step == to.step && from.keys < to.keys)
        stretches.push_back({ to.step, from.keys, to.keys, needOf(to.step) });
    return stretches;
}

int PassTrack::coinsEarned(int fromStep, int toStep) const
{
    // With 2 steps, going from step 1 to 5 earns 5 - 2 = 3 fills.
    return safe.exists() ? std::max(0, toStep - std::max(fromStep, steps())) * safe.coinsPerFill : 0;
}

float percentOf(int value, int whole) { return whole > 0 ? static_cast<float>(100.0 * value / whole) : 100; }

}
