// The weekend ladder: bundles of rewards that are claimed one after the other, some for free and some for money.
#pragma once

#include "src/activity_lib/endless_energy/endless_energy_model.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class EndlessEnergyDelegate {
public:
    using Answer = std::function<void(bool paid)>;

    virtual int getLeftTime() = 0; // Of the round, in seconds; negative outside it.
    virtual void costItems(const std::string& productId, int price, Answer done) = 0; // A price of 0 is granted at once.
    virtual void distributeReward(const std::vector<Item>& rewards) = 0; // Pays before it returns.
    virtual void popupStashCardPack(Done done) = 0;
    virtual void showItemInfo(const std::string& /*prop*/) { }
    virtual vestra::Node* getWindowParent() = 0;
    virtual void onReleaseWindowRes() = 0;

protected:
    ~EndlessEnergyDelegate() = default;
};

class EndlessEnergySystem : public vestra::Ref {
public:
    explicit EndlessEnergySystem(EndlessEnergyDelegate& delegate) : delegate(delegate) { }
    bool updateConfig(const std::string& file) { return model.loadConfigFile(file); }

    void checkRefreshRound(); // Starts a new round when the stored one has ended.
    vestra::Node* createEntry(); // The caller places it.
    void showActivity(Done closed = {}); // `closed` comes at once when the window is open already.
    void updateForPopUp(Done done); // Opens the window if the next step is free.

    // --- For the window -------------------------------------------------------------------------------------------------
    const EndlessEnergyModel::ItemCfg& stepAhead(int distance) const; // 1 is the step that can be claimed.
    void claimNextStep(const EndlessEnergyDelegate::Answer& done);
    void showTimeLeftIn(vestra::Node* label);

    EndlessEnergyDelegate& delegate;
    EndlessEnergyModel model;
    EndlessEnergyUserData userData;

private:
    void giveStepsOfPurchase(); // The free ones that the last purchase has opened, and that can no longer be taken.

    ScriptScene entry;
};

}
