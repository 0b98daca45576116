// Hosts the weekend ladder. Its days are its round.
#pragma once

#include "src/activity_lib/endless_energy/endless_energy_system.h"
#include "src/marbo_proj/activities/base_adapter.h"

namespace z5 {

// The adapter decides when the entry exists, and the ladder runs its own pages. It calls back
// through the private delegate for time, payment, rewards and a parent for its window.
class EndlessEnergyAdapter : public ActBaseDelegateImpl, private actlib::EndlessEnergyDelegate {
public:
    using ActBaseDelegateImpl::ActBaseDelegateImpl;

    bool setUp() override;
    void check() override;
    void popup(Outcome done) override;

private:
    std::string taskName() const override { return "无尽体力"; }
    void purchase(const std::string& productId, Bought done) override { purchaseLadderStep(productId, std::move(done)); }

    // --- EndlessEnergyDelegate --------------------------------------------------------------------------------------------
    int getLeftTime() override { return secondsLeftOfDays(); }
    void costItems(const std::string& productId, int price, Answer done) override;
    void distributeReward(const std::vector<actlib::Item>& rewards) override;
    // Without an open card collection there is nothing to show, so `done` is called directly and
    // the ladder can go on.
    void popupStashCardPack(Done done) override { host().isCardActivityActive() ? host().popupStashCardPack(done) : done(); }
    vestra::Node* getWindowParent() override { return getActivityScene(); }
    void onReleaseWindowRes() override { ActBaseDelegateImpl::onReleaseWindowRes(); }

    // Null until `setUp()`, so no check or popup may come before it.
    vestra::RefPtr<actlib::EndlessEnergySystem> ladder;
    // The config last given to the ladder, which `check()` compares with the current choice.
    std::string loadedFile;
};

}
