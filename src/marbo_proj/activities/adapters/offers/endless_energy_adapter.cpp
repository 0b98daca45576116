/*
 * Loads the ladder's config, adds or removes its entry at each check, and handles payment and
 * rewards for its steps. `setUp()` has to come first, because the other steps use the ladder it
 * creates.
 */
#include "src/marbo_proj/activities/adapters/offers/endless_energy_adapter.h"

#include "platform/store/batch.h"

namespace z5 {

bool EndlessEnergyAdapter::setUp()
{
    ladder = vestra::makeRef<actlib::EndlessEnergySystem>(static_cast<EndlessEnergyDelegate&>(*this));
    return ladder->updateConfig(loadedFile = row.file);
}

void EndlessEnergyAdapter::check()
{
    // Reloads only when the name has changed, as when the card collection opens or closes.
    if (const std::string file = configFile(); file != loadedFile)
        ladder->updateConfig(loadedFile = file);
    // Zero seconds left still passes; only a negative time removes the entry.
    if (getLeftTime() < 0 || !ladder->model.hasSteps() || getMaxLvId() < ladder->model.getActiveLv())
        return entryRemoved(nullptr);
    if (!isActive())
        addEntry(ladder->createEntry());
    ladder->checkRefreshRound();
}

void EndlessEnergyAdapter::popup(Outcome done)
{
    const Done goOn = [done] { done(actlib::CallBackType::nothingEntered); };
    // An inactive ladder calls `goOn` at once, so that the caller is not left waiting.
    isActive() ? ladder->updateForPopUp(goOn) : goOn();
}

void EndlessEnergyAdapter::costItems(const std::string& productId, int price, Answer done)
{
    // A price of 0 is granted without a purchase, and a negative one is refused.
    price > 0 ? buy(productId, std::move(done)) : done(price == 0);
}

void EndlessEnergyAdapter::distributeReward(const std::vector<actlib::Item>& rewards)
{
    const kv::Batch together;
    for (const actlib::Item& item : rewards)
        host().giveRewardSilently(item.name, std::to_string(item.count), row.type, false);
}

}
