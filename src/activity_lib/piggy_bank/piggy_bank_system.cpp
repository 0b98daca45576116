/*
 * Turns the host's events into changes of the bank: a won level fills the data, and the entry
 * shows the result. The stored activation time decides whether a new system starts active. The
 * delegate must be set before anything else is called, since entries and rewards go through it.
 */
#include "src/activity_lib/piggy_bank/piggy_bank_system.h"

namespace actlib {

PiggyBankSystem* PiggyBankSystem::create(const std::string& configPath)
{
    ALBaseConf::Document document = ALBaseConf::load(configPath);
    return document ? vestra::keepForFrame(vestra::makeRef<PiggyBankSystem>(std::move(document))) : nullptr;
}

PiggyBankSystem::PiggyBankSystem(ALBaseConf::Document document)
    : data(vestra::makeRef<PBSystemData>(std::move(document)))
    , active(data->userData.activatedAt > 0)
{
    data->onEmptied = [this] { entry ? entry->refresh() : void(); };
}

void PiggyBankSystem::setDelegate(PiggyBankDelegate* delegate)
{
    data->delegate = delegate;
    if (!active && delegate->getMaxLvId() >= data->conf->getActiveLevel())
        activate();
}

void PiggyBankSystem::addEntry()
{
    // The entry is built first because the host is handed its node. If the host refuses, the entry
    // is discarded and the bank goes inactive, but the stored time stays, so the next system
    // starts active again.
    if (!active || entry || data->delegate->addEntry(entry.emplace(data).node))
        return;
    entry.reset();
    data->delegate->onReleaseEntryRes();
    active = false;
}

void PiggyBankSystem::removeEntry()
{
    if (!entry)
        return;
    data->delegate->entryRemoved(entry->node);
    entry.reset();
    data->delegate->onReleaseEntryRes();
}

void PiggyBankSystem::levelFinished(int level, const std::string& kind, int count)
{
    const int firstLevel = data->conf->getActiveLevel();
    // With an active level of 10, winning level 9 opens the bank but adds nothing. Level 10 is the
    // first that pays.
    if (level == firstLevel - 1) {
        activate();
        addEntry();
        if (!data->userData.firstInit) {
            data->userData.firstInit.set(true);
            data->updateStepInfo();
        }
    }
    const int coins = active && level >= firstLevel ? count * data->step().one_level_finish_collect : 0;
    if (coins <= 0)
        return;
    addEntry();
    // The host hears only of the coins that found room, which can be fewer than the level earned.
    data->delegate->rewardGot(kind, data->fill(coins));
}

void PiggyBankSystem::showEfxWhileCollectingRes(int coins, Done done)
{
    entry ? entry->showCollectAnim(coins, std::move(done)) : callIfSet(done);
}

void PiggyBankSystem::activate()
{
    data->userData.activatedAt.set(static_cast<int>(ActivityUtils::getUTC()));
    active = true;
}

}
