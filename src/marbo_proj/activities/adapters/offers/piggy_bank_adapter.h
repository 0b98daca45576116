// Hosts the piggy bank. Harder levels put more into it.
#pragma once

#include "src/activity_lib/piggy_bank/piggy_bank_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// Wins go into the bank through `settle()`, the bank reports the coins through `rewardGot()`, and
// `collect()` later shows them in one animation.
class PiggyBankAdapter : public ActBaseDelegateImpl, public actlib::PiggyBankDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void check() override;
    void settle(const ActivitySettleParam& result) override;
    void collect(Done done) override;

private:
    void purchase(const std::string&, Bought done) override { host().onPurchasePiggyBank(stepOnSale, std::move(done)); }

    // --- PiggyBankDelegate ------------------------------------------------------------------------------------------------
    void userWantToBuy(const std::string& productId, const std::string&, int coins, int step, Done bought, Done) override;
    // Several wins add up: 3 coins and then 2 leave 5, which `collect()` shows together before it
    // starts again from 0.
    void rewardGot(const std::string&, int coins) override { gained += coins; }
    float totalPay() override { return host().getTotalPay(); }

    vestra::RefPtr<actlib::PiggyBankSystem> bank;
    int gained = 0; // Since the player was last at home.
    // `userWantToBuy()` stores the step before it calls `buy()`, because `purchase()` is not given
    // one.
    int stepOnSale = 1;
    // Set by the first `check()`; until then `settle()` ignores results.
    bool isIntroduced = false;
};

}
