/*
 * Keeps the coins of the piggy bank, the step that sets its capacity, and the time at which it
 * became full. Filling it up starts a check that runs every second and empties the bank once it
 * has been full for a day, lowering the step. A purchase empties it too, but clears the reduction.
 * Both ways go through empty(), which chooses the step anew from what the player has paid.
 */
#include "src/activity_lib/piggy_bank/piggy_bank_data.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"

#include <algorithm>

namespace actlib {

namespace {
constexpr const char* cutdownCheckKey = "[Dorl]小金猪检查是否需要清空";
constexpr int lowestCutDownStep = 3;
}

StepParams_PiggyBank PBConf::getStepParams(int step) const
{
    const std::string row = "step_" + std::to_string(step);
    return {
        .hint1 = number("steps", row + ":hint1"),
        .capacity = number("steps", row + ":capacity"),
        .one_level_finish_collect = number("steps", row + ":one_level_finish_collect"),
        .cost = text("steps", row + ":cost"),
        .need_total_pay = number("steps", row + ":need_total_pay"),
        .discount = text("steps", row + ":discount"),
        .iapId = text("steps", row + ":iapId"),
    };
}

void PBUserData::correctData() const
{
    // Moves coins stored under the bare key to the proper one. The batch joins the adding and the
    // reset, so that they are not counted twice.
    const Stored<int> withoutPrefix(".coins");
    if (withoutPrefix < 1)
        return;
    const kv::Batch together;
    coins.add(withoutPrefix);
    withoutPrefix.reset();
}

PBSystemData::PBSystemData(ALBaseConf::Document document)
    : conf(vestra::makeRef<PBConf>(std::move(document)))
    , userData { conf->getKey4UserData() }
{
    userData.correctData();
    // The scheduled check does not survive a restart, so a bank that is already full needs a new
    // one.
    if (isFull())
        scheduleCheckCutdownLevel();
}

// A stored step of 6 becomes 4 if the configuration has only 4 steps, and 1 if it has none.
int PBSystemData::getPiggyBankSteps() const { return std::min<int>(userData.step, std::max(1, conf->getTotalSteps())); }

int PBSystemData::fill(int coins)
{
    // With a capacity of 100 and 90 coins inside, 30 coins add only 10, and 10 is returned. A full
    // bank takes 0.
    const int amount = std::max(0, std::min(coins, step().capacity - userData.coins));
    userData.coins.add(amount);
    if (isFull())
        scheduleCheckCutdownLevel();
    return amount;
}

void PBSystemData::resetAfterPurchase() { empty(0); }

void PBSystemData::updateStepInfo()
{
    const int paid = delegate ? static_cast<int>(delegate->totalPay()) : 0;
    for (int step = conf->getTotalSteps(); step >= 1; step--) {
        // The highest step whose threshold is paid wins, less the reduction, but a reduction never
        // goes below step 3. Step 5 with level 1 gives 4, and with level 4 it gives 3; steps 1 to
        // 3 stay as they are.
        if (conf->getStepParams(step).need_total_pay <= paid)
            return userData.step.set(std::max(step - userData.cutdownLevel, std::min(step, lowestCutDownStep)));
    }
}

void PBSystemData::scheduleCheckCutdownLevel()
{
    unscheduleCheckCutdownLevel();
    // Set only when empty, so that a restart does not begin the day again.
    if (userData.lastFullTime == 0)
        userData.lastFullTime.set(static_cast<double>(ActivityUtils::getUTC()));
    const auto check = [this](float) { // Only the host knows the payments by which the next step is chosen.
        if (delegate && !sale && static_cast<double>(ActivityUtils::getUTC()) >= userData.lastFullTime + secondsPerDay)
            empty(userData.cutdownLevel + 1);
    };
    vestra::Director::getInstance()->getScheduler()->schedule(check, this, 1, false, cutdownCheckKey);
}

void PBSystemData::unscheduleCheckCutdownLevel()
{
    vestra::Director::getInstance()->getScheduler()->unschedule(cutdownCheckKey, this);
}

void PBSystemData::empty(int cutdownLevel)
{
    const kv::Batch together;
    userData.coins.reset();
    userData.lastFullTime.reset();
    // Must be stored before updateStepInfo(), which subtracts it.
    userData.cutdownLevel.set(cutdownLevel);
    updateStepInfo();
    unscheduleCheckCutdownLevel();
    callIfSet(onEmptied);
}

}
