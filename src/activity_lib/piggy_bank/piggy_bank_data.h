// The rules of the piggy bank. Won levels fill it, and it is bought open. It comes in steps: who has paid more is offered a
// larger bank, and one that stays full for a day is emptied and makes way for a cheaper one.
#pragma once

#include "src/activity_lib/framework/base_conf.h"
#include "src/activity_lib/framework/base_delegate.h"
#include "src/activity_lib/framework/saving/stored.h"

namespace actlib {

class PiggyBankDelegate : public virtual ALBaseDelegate {
public:
    virtual void rewardGot(const std::string& kind, int coins) = 0; // What a level has added to the bank.
    virtual float totalPay() = 0;
};

struct StepParams_PiggyBank {
    int hint1 = 0; // The coins from which on the page offers the purchase.
    int capacity = 0;
    int one_level_finish_collect = 0;
    std::string cost;
    int need_total_pay = 0;
    std::string discount;
    std::string iapId;
};

class PBConf : public ALBaseConf {
public:
    using ALBaseConf::ALBaseConf;

    int getActiveLevel() const { return number("global", "active_lv"); }
    int getTotalSteps() const { return number("steps", "total"); }
    StepParams_PiggyBank getStepParams(int step) const;
};

struct PBUserData {
    void correctData() const; // Takes over the coins that an earlier version has stored without the prefix.

    const std::string prefix;
    Stored<int> activatedAt { prefix + ".active.ts" };
    Stored<int> coins = Stored<int>(prefix + ".coins").within(0);
    Stored<int> step = Stored<int>(prefix + ".step", 1).within(1);
    Stored<double> lastFullTime { prefix + ".lastFullTime" }; // 0 while it is not full.
    Stored<int> cutdownLevel = Stored<int>(prefix + ".cutdownLevel").within(0); // Times emptied since the last purchase.
    Stored<bool> firstInit { prefix + ".firstInit" }; // The step has been chosen from the payments once.
};

// Shared by the system, the entry and the page.
class PBSystemData : public vestra::Ref {
public:
    explicit PBSystemData(ALBaseConf::Document document);
    ~PBSystemData() override { unscheduleCheckCutdownLevel(); }

    int getPiggyBankSteps() const;
    StepParams_PiggyBank step() const { return conf->getStepParams(getPiggyBankSteps()); }
    bool isFull() const { return userData.coins >= step().capacity; }

    int fill(int coins); // Gives how many have found room.
    void resetAfterPurchase();
    void updateStepInfo();

    const vestra::RefPtr<PBConf> conf;
    const PBUserData userData;
    vestra::Weak<PiggyBankDelegate> delegate;
    vestra::Vec2 flyCoinPos; // In the world: where bought coins start their flight.
    vestra::Weak<vestra::Ref> sale; // While somebody holds it, the bank is not emptied.
    Done onEmptied;

private:
    void scheduleCheckCutdownLevel();
    void unscheduleCheckCutdownLevel();
    void empty(int cutdownLevel);
};

}
