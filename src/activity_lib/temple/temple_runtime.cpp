/*
 * Decides when the temple's rounds and cycles end, which countdown is shown, and how boxes that
 * were won but not claimed still reach the player. The saved stage number drives it: the boxes
 * below it are won, and the stage itself is still being dug. The host sits behind a weak pointer
 * and may be gone, so it is checked before use.
 */
#include "src/activity_lib/temple/temple_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/temple/temple_entry.h"
#include "src/activity_lib/temple/temple_game_layer.h"

#include <algorithm>

namespace actlib {

// The cycle counts as begun only once the files of the last one have been cleared.
bool HTempleRunTime::startANewCycle()
{
    const kv::Batch together;
    if (!ALBaseRuntime::startANewCycle())
        return false;
    // This must come before the reset, which clears the stage and the box marks that tell what is
    // still owed.
    giveWaitingBoxes();
    userData->reset();
    if (HTempleDelegate* host = templeDelegate())
        host->onStartANewCycle();
    return true;
}

void HTempleRunTime::endRound(Stamp stamp)
{
    const kv::Batch together;
    giveWaitingBoxes();
    ALBaseRuntime::endRound(stamp);
}

Stamp HTempleRunTime::createEndCycleTime()
{
    constexpr int saturday = 6, sunday = 7;
    const Stamp now = ActivityUtils::getUTC();
    const int today = calendar::weekday(now);
    // On a Wednesday, 3, it takes the midnight three days ahead and adds 14 hours. Sunday is 7, so
    // the difference would be -1 and point at the day before.
    return today == sunday ? 0 : std::max(now, calendar::midnight(now, saturday - today) + 14 * secondsPerHour);
}

ALBaseEntry* HTempleRunTime::createEntry() { return vestra::keepForFrame(vestra::makeRef<HTempleEntry>()); }

void HTempleRunTime::showDetailPage(Done closed)
{
    if (gameLayer || !templeDelegate())
        return callIfSet(closed);
    userData->clicked(true); // The page may have opened by itself.
    parentNode = delegate->getActivityScene();
    vestra::makeRef<HTempleGameLayer>(this, std::move(closed))->show();
}

int HTempleRunTime::secondsLeftToShow()
{
    if (isRoundRunning()) {
        const int left = delegate ? templeDelegate()->getLeftTime() : 0;
        return left > 0 ? left : -1;
    }
    // The cool-down is shown only after a round that began within this cycle.
    if (userData->getTSActivated() > userData->getTSCycleStarted() && isInRoundCooldown())
        return secondsLeftInCooldown();
    return std::max(0, secondsLeftInCycle());
}

int HTempleRunTime::waitingBoxes() const
{
    int count = 0;
    // At stage 4 the boxes 1 to 3 are won; with box 2 claimed the count is 2.
    for (int box = 1; box < saved().getStage() && box <= stageConf.getStageCount(); box++)
        count += saved().isBoxCollected(box) ? 0 : 1;
    return count;
}

bool HTempleRunTime::isStageDugUp() const
{
    HTempleDelegate* host = templeDelegate();
    const auto& slots = currentStage().slots;
    // For no slots all_of is true, so without the check for empty a stage with nothing to find
    // would count as dug up.
    return host && !slots.empty()
        && std::ranges::all_of(slots, [host](const auto& slot) { return host->isObjectCollected(slot.first); });
}

void HTempleRunTime::giveWaitingBoxes()
{
    // The stage moves on before the loop, so that the loop also gives the box of this stage.
    if (isStageDugUp()) // The last gem was still flying when the page was left.
        saved().setStage(saved().getStage() + 1);
    for (int box = 1; box < saved().getStage() && box <= stageConf.getStageCount(); box++) {
        if (saved().isBoxCollected(box))
            continue;
        saved().setIsBoxCollected(box, true);
        giveSilently(templeConf().getRewardAtStage(box).parts());
    }
}

}
