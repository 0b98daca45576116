#include "src/marbo_proj/activities/adapters/offers/piggy_bank_adapter.h"

#include "platform/store/batch.h"

#include <algorithm>

namespace z5 {

bool PiggyBankAdapter::setUp()
{
    bank = actlib::PiggyBankSystem::create(configFile());
    return bank;
}

// The bank reads the player's level as soon as it gets its delegate. That level is final only at the first check, so the
// delegate is set here and not in setUp().
void PiggyBankAdapter::check()
{
    if (!std::exchange(isIntroduced, true))
        bank->setDelegate(this);
    bank->addEntry();
}

void PiggyBankAdapter::settle(const ActivitySettleParam& result)
{
    if (!result.won || !isIntroduced)
        return;
    bank->levelFinished(result.levelId, row.token, std::clamp(result.hardType, 1, 3) * result.multiplier);
    if (host().isInMainTabScene()) // A win that a kill had cut short. The tasks of a launch don't collect for the bank.
        collect([] {});
}

void PiggyBankAdapter::collect(Done done)
{
    gained > 0 ? bank->showEfxWhileCollectingRes(std::exchange(gained, 0), std::move(done)) : done();
}

void PiggyBankAdapter::userWantToBuy(const std::string& productId, const std::string&, int coins, int step, Done bought, Done)
{
    stepOnSale = step;
    buy(productId, [this, coins, bought](bool success) {
        if (!success)
            return;
        const kv::Batch together;
        bought();
        giveReward2Coin(bank->getFlyCoinPos(), coins, {});
    });
}

}
