/*
 * Runs the ladder in rounds and hands the payments and rewards to the delegate.
 * checkRefreshRound() compares the saved end of the round with the clock, and gives out free steps
 * that are still due before it resets the progress. The position lies in the user data as the
 * number of claimed steps, and stepAhead() turns it into a step of the model. claimNextStep()
 * moves it on after the delegate has reported the payment.
 */
#include "src/activity_lib/endless_energy/endless_energy_system.h"

#include "platform/engine/object/callbacks.h"
#include "platform/store/batch.h"
#include "src/activity_lib/endless_energy/endless_energy_window.h"
#include "src/activity_lib/framework/clock_verdict.h"
#include "src/activity_lib/pages/effects.h"

#include <algorithm>
#include <ranges>

namespace actlib {

// The ladder begins afresh each weekend. Only when the last one seems long ago, the clock may be ahead, and the player would lose
// her place.
void EndlessEnergySystem::checkRefreshRound()
{
    // Outside a round getLeftTime() is negative, so `end` then lies before `now`.
    const Stamp now = ActivityUtils::getUTC(), end = now + delegate.getLeftTime(), savedEnd = userData.getRoundEndTime();
    // A saved end more than a day past the present one points to a clock that ran ahead. Just the
    // end is corrected, and the claimed steps stay.
    if (ClockVerdict("endless_energy.ahead").isBelieved(savedEnd > end + secondsPerDay))
        return userData.setRoundEndTime(end);
    // An end of 0 means that no round is stored, which must not count as a long absence.
    const bool isLongAgo = savedEnd != 0 && now - savedEnd >= longestAbsence;
    // isBelieved() stands first so that it is called on ordinary checks too. With the operands
    // swapped it would be skipped whenever isLongAgo is false.
    const bool isDoubtful = !ClockVerdict("endless_energy").isBelieved(isLongAgo) && isLongAgo;
    if (savedEnd >= now || isDoubtful)
        return;
    const kv::Batch together;
    // Has to come before startRound(), which sets the number of claimed steps to 0.
    giveStepsOfPurchase();
    userData.startRound(end);
}

vestra::Node* EndlessEnergySystem::createEntry()
{
    vestra::Node* node = vestra::Node::create();
    entry = ScriptScene::open(node, "ee_活动入口.quendo",
        {
            { "绑定倒计时", [this](const ScriptCall& call) { showTimeLeftIn(call.node); } },
            { "点击", [this] { showActivity(); } },
        });
    centreInParent(entry.node());
    entry.run("初始化");
    return node;
}

void EndlessEnergySystem::showActivity(Done closed)
{
    if (vestra::Node* parent = delegate.getWindowParent(); ActivityPage::isAnyOpenOn(parent))
        callIfSet(closed);
    else
        vestra::makeRef<EndlessEnergyUI>(this)->showAt(parent, std::move(closed));
}

void EndlessEnergySystem::updateForPopUp(Done done)
{
    // Unlike stepAhead(), getItemCfg() does not repeat steps. Past the last level of the file it
    // gives the empty step, which is not free, and `done` is called without a window.
    model.getItemCfg(userData.getUserLevel() + 1).isFree ? showActivity(std::move(done)) : callIfSet(done);
}

const EndlessEnergyModel::ItemCfg& EndlessEnergySystem::stepAhead(int distance) const
{
    return model._getItemByLevelIndex(userData.getUserLevel() + distance);
}

// The host takes the price as a whole number, and 0 means free. A price below 1 is therefore passed as 1.
void EndlessEnergySystem::claimNextStep(const EndlessEnergyDelegate::Answer& done)
{
    // A copy, since the answer may come after the model has been loaded again.
    const EndlessEnergyModel::ItemCfg step = stepAhead(1);
    // 0.99 gives 1, 4.99 gives 4, a free step gives 0, and the empty step for a missing level
    // gives -1.
    const int price = step.price > 0 ? std::max(1, static_cast<int>(step.price)) : step.isFree ? 0 : -1;
    delegate.costItems(step.productId, price, vestra::guard(this, [this, step, done](bool paid) {
        if (paid) {
            const kv::Batch together;
            userData.setUserLevel(userData.getUserLevel() + 1);
            delegate.distributeReward(step.items);
        }
        done(paid);
    }));
}

void EndlessEnergySystem::giveStepsOfPurchase()
{
    const auto isFree = [this](int number) { return model._getItemByLevelIndex(number).isFree; };
    const int claimed = userData.getUserLevel(), most = model.getMaxLevel();
    // Looks back over at most `most` claimed steps for one that cost money. With 20 claimed and 17
    // levels these are the steps 4 to 20. With none claimed the range is empty, and nothing is
    // given.
    const bool hasBought = !std::ranges::all_of(std::views::iota(std::max(1, claimed + 1 - most), claimed + 1), isFree);
    // Stops at the first step that costs money: with 5 claimed, 6 and 7 free and 8 paid, it gives
    // 6 and 7. The upper bound ends the loop if all the repeating steps are free. The progress is
    // not moved on, so a second call would give them again.
    for (int number = claimed + 1; hasBought && isFree(number) && number <= claimed + most; number++)
        delegate.distributeReward(model._getItemByLevelIndex(number).items);
}

void EndlessEnergySystem::showTimeLeftIn(vestra::Node* label)
{
    // The time left is negative outside a round, and the label then stays at zero.
    ActivityUtils::showTimingInLable(
        label, vestra::guard(this, [this] { return ActivityUtils::formatTimeAsString(std::max(0, delegate.getLeftTime())); }));
}

}
