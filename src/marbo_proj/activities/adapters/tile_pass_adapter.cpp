/*
 * Adds to the common steps what the pass needs: keys doubled before they are counted, one key
 * animation for all levels since the last collect, the change of seasons, and lives that follow
 * the purchase.
 */
#include "src/marbo_proj/activities/adapters/tile_pass_adapter.h"

namespace z5 {

void TilePassAdapter::check()
{
    system().activityScene = getActivityScene();
    AdapterOf::check();
    updateLives();
}

// The keys are doubled here, since the entry shows one flying key whatever their number.
void TilePassAdapter::settle(const ActivitySettleParam& result)
{
    const int before = system().pass().saved().getCntResourcesGot();
    ActivitySettleParam counted = result;
    // Multiplier 3 with a double collect becomes 6. The flag is cleared in the copy, so the base
    // does not ask for the doubling again.
    counted.multiplier *= std::exchange(counted.isDoubleCollect, false) ? 2 : 1;
    AdapterOf::settle(counted);
    // A later level without keys must not wipe out the gain of an earlier one.
    hasNewKeys |= system().pass().saved().getCntResourcesGot() > before;
}

void TilePassAdapter::collect(Done done)
{
    std::exchange(hasNewKeys, false) ? system().showEfxWhileCollectingRes(1, std::move(done)) : done();
}

void TilePassAdapter::popup(Outcome done)
{
    const Done goOn = [done] { done(actlib::CallBackType::nothingEntered); };
    const bool isOver = system().pass().isSurelyOver();
    if (isOver && system().pass().isAnythingLeft())
        return system().showDetailPage(goOn); // Closing the page settles it.
    if (isOver)
        startNextSeason();
    system().showTutorial(goOn);
}

void TilePassAdapter::startNextSeason()
{
    system().pass().settleSeason({});
    system().removeEntry(); // It shows the old season's progress.
    system().pass().startANewCycle();
    check();
}

void TilePassAdapter::updateLives()
{
    // Zero seconds left still counts as running.
    isPurchased() && system().pass().getSecsLeft() >= 0 ? host().UserPurchasedTilePass() : host().TilePassNotActivated();
}

}
