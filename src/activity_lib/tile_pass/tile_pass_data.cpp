/*
 * Reads the pass's track, rewards and tips from configuration text, and keeps the player's place
 * and claims in stored fields. Claims have one flag for each step and side, with a separate
 * counter beside them, so both must change together.
 */
#include "src/activity_lib/tile_pass/tile_pass_data.h"

#include "src/kiv_core/value_lists.h"

#include <algorithm>

namespace actlib {

std::vector<int> TPConf::getResCnts() const
{
    Text list = text("steps", "res_cnts");
    std::vector<int> keys = list.empty() ? std::vector<int>() : kivutils::parseAsIntList(list);
    // The shorter of the list and the total wins, so no step is padded with a need of 0: 30
    // numbers with a total of 25 give 25 steps.
    keys.resize(std::min<size_t>(keys.size(), std::clamp(getTotalSteps(), 0, mostSteps)));
    return keys;
}

SteelSafe TPConf::getParams4SteelSafe() const
{
    return { .capacity = number("steps", "steelsafe:capacity"),
        .keysPerFill = number("steps", "steelsafe:keys_each_step"),
        .coinsPerFill = number("steps", "steelsafe:coins_each_step") };
}

StepParams4TP TPConf::getStepParamsAt(int step, bool free) const
{
    return rewardAt("steps", (free ? "free:step_" : "pass:step_") + std::to_string(step));
}

TPConf::Text TPConf::getTip(bool free, bool locked, bool activated) const
{
    // The free side is settled first, since the paid pass makes no difference to it.
    if (free)
        return text("tips", locked ? "free:locked" : "free:claimed");
    if (activated)
        return text("tips", locked ? "pass.activated:locked" : "pass.activated:unlocked");
    return text("tips", locked ? "pass:locked" : "pass:unlocked");
}

void TPUserData::reset()
{
    // The claim flags are no members but are built from their keys on demand, so they have to be
    // found and cleared one by one.
    for (int step = 0; step <= TPConf::mostSteps; step++) {
        for (const bool free : { true, false }) {
            if (isRewardClaimed(step, free))
                claimFlag(step, free).reset();
        }
    }
    ALBaseUserData::reset();
}

void TPUserData::updateProgress(int step, int keys)
{
    setCurrentStep(step);
    progress.set(keys);
}

TPUserData::StepState TPUserData::getStepState(int step) const
{
    const int current = getCurrentStep();
    return step > current ? StepState::locked : step == current ? StepState::current : StepState::passed;
}

void TPUserData::rewardClaimed(int step, bool free)
{
    // The counter goes up even if the flag was set already, so callers must ask isClaimable first.
    claimFlag(step, free).set(true);
    claimedCount.add(1);
}

Stored<bool> TPUserData::claimFlag(int step, bool free) const
{
    // Step 3 on the free side ends in ".step.3.free.claimed". Other wording would lose the claims
    // already saved.
    return keptField(".step." + std::to_string(step) + (free ? ".free.claimed" : ".notFree.claimed"), false);
}

}
