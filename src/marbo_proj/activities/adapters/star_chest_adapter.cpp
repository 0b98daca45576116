/*
 * Carries the stars of won levels from settle() through the common data to collect(), which hands
 * them to the chest and keeps the callback until the chest reports its animation finished.
 */
#include "src/marbo_proj/activities/adapters/star_chest_adapter.h"

#include "platform/store/batch.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"

namespace z5 {

void StarChestAdapter::settle(const ActivitySettleParam& result)
{
    if (!result.won)
        return;
    context.data.stars += result.stars * result.multiplier;
    context.data.save();
}

bool StarChestAdapter::hasRewardUnlock(const ActivitySettleParam& result)
{
    // Three stars at multiplier 2 are asked about as 6, next to those already waiting.
    return isActive() && chest.hasRewardUnlock(result.stars * result.multiplier, context.data.stars) == 1;
}

void StarChestAdapter::collect(Done done)
{
    if (!isActive())
        return done();
    collected = std::move(done);
    // Zeroed before the chest is called, so a second collect() cannot hand over the same stars
    // again.
    const int stars = std::exchange(context.data.stars, 0);
    if (stars == 0)
        return chest.collectStar(0);
    const kv::Batch together;
    host().saveDataNow();
    chest.collectStar(stars);
}

void StarChestAdapter::onOpenChest(const std::map<std::string, int>& rewards, Done claimed, Done done)
{
    host().openBoxRewardCollect({ row.type, rewards, { [claimed](bool) { claimed(); }, std::move(done), {} } });
}

bool StarChestAdapter::isComboEnabled() { return KivABTest::getInstance()->isComboEnabled(); }

}
