/*
 * Turns tokens into steps, for a track on its own or inside a host. Tokens arrive through
 * levelFinished() or resCollected(), and both pass them to updateProgress(), which saves the new
 * state before any bar shows it. Rewards are not given there: updateForCollect() has the runtime
 * claim them once the base class is done.
 */
#include "src/activity_lib/clover/clover_system.h"

#include "platform/store/batch.h"
#include "src/activity_lib/clover/top_bar.h"

namespace actlib {

CloverTreasureSystem* CloverTreasureSystem::create(const std::string& path)
{
    return assemble<CloverTreasureSystem, CTCtlRuntime, CTTreasureConf, CTUserData>(path);
}

void CloverTreasureSystem::init(bool entryOnLeft)
{
    constexpr int lastVersionWithoutCycles = 41;
    // Saves from before cycles have no cycle start. It is filled in from the activation and the
    // last end, ahead of the base init, which then finds a cycle in place.
    if (ActivityPlatform::get().firstVersionCode() <= lastVersionWithoutCycles && saved().getTSCycleStarted() == 0) {
        saved().cycleStarted(saved().getTSActivated());
        saved().cycleEnded(saved().getTSEndedLastTime());
    }
    ALBaseSystem::init(entryOnLeft);
}

void CloverTreasureSystem::levelFinished(int levelId, bool won, bool doubled, const Collected& collected)
{
    ALBaseSystem::levelFinished(levelId, won, doubled, collected);
    // Tokens are looked up by the task of the current step; others in the collection do not count.
    const auto tokens = collected.find(getTaskName());
    if (!won || !runtime->roundIsValid() || tokens == collected.end())
        return;
    if (updateProgress(tokens->second * (doubled ? 2 : 1)) && runtime->delegate)
        runtime->delegate->needUpdateForCollect(false);
}

// After a kill there may be rewards to claim without any tokens to fly.
void CloverTreasureSystem::updateForCollect(Done done)
{
    ALBaseSystem::updateForCollect(vestra::guard(this, [this, done] { getRuntimePtr()->claimPendingRewards(done); }));
}

void CloverTreasureSystem::removeEntry()
{
    if (!conf().isInEmbededMode())
        return ALBaseSystem::removeEntry();
    runtime->active = false;
    // The runtime lets go of the bar first, so nothing reaches it through the runtime while it is
    // being removed. The local reference keeps it alive until exit() has run.
    if (const vestra::RefPtr<ALBaseEntry> entry = std::exchange(runtime->entry, nullptr)) {
        entry->node()->removeFromParent();
        entry->exit();
    }
}

bool CloverTreasureSystem::updateProgress(int count)
{
    const int total = conf().getTotalSteps(), first = saved().getStepIndex();
    int step = first, progress = saved().getProgressInStep();
    if (count >= 1) {
        // One count can complete several steps. With needs of 3, 5 and 10, step 1 at 2 tokens and
        // a count of 7, the 9 tokens pay 3 and 5, which leaves step 3 with 1.
        for (progress += count; step <= total && progress >= getCntRes4Step(step); step++) {
            progress -= getCntRes4Step(step);
            getRuntimePtr()->reportCompletedStep(step);
        }
    }

    const kv::Batch together;
    saved().setPaidSteps(saved().paidSteps()); // Until it is stored, it is worked out from the step, which changes now.
    saved().updateStepIndex(std::min(step, total));
    // When the last step is filled, the tokens left over are dropped.
    saved().updateProgressInStep(step <= total ? progress : getCntRes4Step(std::max(first, total)));
    if (step > total)
        saved().setWon(true);
    return step > first;
}

int CloverTreasureSystem::hasRewardUnlock(int, int count)
{
    if (getCurrectStepIdx() >= conf().getTotalSteps())
        return 0;
    const int need = getCntRes4Step(getCurrectStepIdx()) - saved().getProgressInStep();
    // If 6 tokens are missing, a count of 6 gives 1, a count of 3 gives 2, and a count of 2 gives
    // 0.
    return count >= need ? 1 : 2 * count >= need ? 2 : 0;
}

void CloverTreasureSystem::addEntryInto(vestra::Node* parent)
{
    if (runtime->entry)
        removeEntry();
    runtime->entry = runtime->createEntry();
    runtime->entry->init(runtime);
    if (parent)
        parent->addChild(runtime->entry->node());
}

void CloverTreasureSystem::resCollected(int count, Done done)
{
    saved().someResourcesGot(count);
    // The progress is saved before the bar starts, so the tokens count even if its animation never
    // finishes. The bar must not add them to the save again.
    updateProgress(count);
    if (runtime->entry)
        static_cast<CTCtlTopBar&>(*runtime->entry).updateProgress(count, std::move(done));
    else
        callIfSet(done);
}

}
