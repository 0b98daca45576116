/*
 * Saves won stars before their flight is shown, so a kill during it loses none. Control then
 * circles through callbacks: fullness check, full chest, the host's rewards, next chest. The
 * circle ends when the saved count is below the need of the current level.
 */
#include "src/activity_lib/star_chest/star_chest_system.h"

StarChestSystem::StarChestSystem(StarChestDelegate& delegate) : delegate(delegate)
{
    view.onWindowRemoved = [&delegate] { delegate.unloadWindowRes(); };
}

void StarChestSystem::showEntranceButton()
{
    view.setProgress(saved.starCount, need());
    view.showEntranceButton();
    delegate.onShowEntrance();
}

void StarChestSystem::removeEntry()
{
    view.removeEntranceButton();
    delegate.onHideEntrance();
}

void StarChestSystem::collectStar(int stars)
{
    if (stars <= 0)
        return _tryOpenChestRecursively();
    saved.starCount += stars;
    saved.saveDataNoDelay();
    delegate.mainPageShowPropFlyMask();
    view.createFlyStarAni(stars, lifetime.guard([this] { _tryOpenChestRecursively(); }));
}

int StarChestSystem::hasRewardUnlock(int stars, int waitingStars) const
{
    // With 100 needed and 30 saved, 70 are missing. A level of 40 stars leaves 30, so the result
    // is 1; one of 25 leaves 45, within two more, so 2; one of 20 leaves 50, so 0.
    const int missing = need() - saved.starCount - waitingStars;
    if (missing <= 0)
        return 0;
    const int rest = missing - stars;
    return rest <= stars ? 1 : rest <= 2 * stars ? 2 : 0;
}

void StarChestSystem::_tryOpenChestRecursively()
{
    view.setProgress(saved.starCount, need());
    view.closeable = saved.starCount < need();
    if (view.closeable)
        delegate.onMainPageCollectStarAniFinished();
    else
        view.showFullChest(lifetime.guard([this] { openChest(); }));
}

void StarChestSystem::openChest()
{
    const vestra::Once<void()> claimed = lifetime.guard([this] {
        // The subtraction comes before the level rises because need() reads the level: 130 stars
        // at level 1 without combos leave 30, where level 2's need of 150 would give -20.
        saved.starCount -= need();
        saved.level++;
        saved.saveDataNoDelay();
    });
    const vestra::Once<void()> shown = lifetime.guard([this, claimed] {
        claimed();
        delegate.onUpgradeLevel(saved.level);
        showNextChest();
    });
    delegate.onOpenChest(StarChestLevelConfig::drawRewards(saved.level), claimed, shown);
}

void StarChestSystem::showNextChest()
{
    view.showNextChest(saved.starCount, need(), lifetime.guard([this] {
        if (saved.starCount == 0)
            view.closeWindow();
        _tryOpenChestRecursively();
    }));
}
