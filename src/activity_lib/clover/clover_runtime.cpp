/*
 * Adds steps and their rewards to the rounds of the base runtime. takePendingRewards() marks steps
 * as paid while it returns their rewards, so its callers must hand out or store what they get:
 * endRound() gives it silently, claimPendingRewards() stores it as owed and shows it page by page.
 * An embedded track is kept inactive, does not time out here and yields no rewards.
 */
#include "src/activity_lib/clover/clover_runtime.h"

#include "platform/store/batch.h"
#include "src/activity_lib/clover/detail_page.h"
#include "src/activity_lib/clover/top_bar.h"

#include <algorithm>

namespace actlib {

void CTCtlRuntime::checkTime()
{
    if (!trackConf().isInEmbededMode() && roundIsValid() && isRoundTimeout())
        endRound(userData->getTSActivated() + conf->getDurOfRound());
    ALBaseRuntime::checkTime();
}

void CTCtlRuntime::doAfterInit()
{
    ALBaseRuntime::doAfterInit();
    if (trackConf().isInEmbededMode())
        active = false;
}

bool CTCtlRuntime::startANewCycle()
{
    const kv::Batch together;
    if (!ALBaseRuntime::startANewCycle())
        return false;
    startANewRound();
    // Set last, so that it holds whatever the base class and the new round did to the flag.
    if (trackConf().isInEmbededMode())
        active = false;
    return true;
}

bool CTCtlRuntime::startANewRound()
{
    if (!ALBaseRuntime::startANewRound())
        return false;
    pendingTokens = 0;
    if (entry)
        static_cast<CTCtlTopBar&>(*entry).showSavedProgress();
    return true;
}

// The player may not have been home since the last steps were completed.
void CTCtlRuntime::endRound(Stamp stamp)
{
    const kv::Batch together;
    // Must come before the base class ends the round, because what is due is worked out from the
    // round's saved steps.
    giveSilently(takePendingRewards());
    ALBaseRuntime::endRound(stamp);
}

ALBaseEntry* CTCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<CTCtlTopBar>()); }

void CTCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<CTCtlDetailPage>(this, std::move(closed)); }

void CTCtlRuntime::claimPendingRewards(Done done)
{
    const kv::Batch together;
    // Taking the rewards marks them as paid, so they are stored as owed within the same batch. If
    // only the first were saved, they would be lost.
    PicturedRewards rewards = conf->withPictures(takePendingRewards());
    if (rewards.empty())
        return callIfSet(done);
    mergeRewards(rewards);
    owed::add(rewards);
    showClaimPages(std::move(rewards), done);
}

bool CTCtlRuntime::isStepDone(int step) const
{
    const int current = saved().getStepIndex();
    return step < current || (step == current && saved().getProgressInStep() >= trackConf().getStepParams(step).cnt);
}

RewardPairs CTCtlRuntime::takePendingRewards()
{
    // With 2 steps paid and 4 completed, steps 3 and 4 are due, and storing 4 makes a second call
    // return nothing. The cap matters when the configuration has fewer steps than the save.
    const int paid = saved().paidSteps(), completed = std::min(saved().completedSteps(), trackConf().getTotalSteps());
    if (trackConf().isInEmbededMode() || !delegate || paid >= completed)
        return {};
    RewardPairs rewards;
    for (int step = std::max(paid, 0) + 1; step <= completed; step++)
        std::ranges::copy(trackConf().getStepParams(step).item().parts(), std::back_inserter(rewards));
    saved().setPaidSteps(completed);
    return rewards;
}

// The rewards that wait for a later page stay stored as owed until that page takes them over.
void CTCtlRuntime::showClaimPages(PicturedRewards rewards, const Done& done)
{
    constexpr size_t placesOnPage = 8;
    if (rewards.empty())
        return callIfSet(done);
    // Twenty rewards are shown as 8, 8 and 4, each page's callback showing the next. Without the
    // minimum, a short list would be read past its end.
    const PicturedRewards rest(rewards.begin() + std::min(rewards.size(), placesOnPage), rewards.end());
    rewards.resize(rewards.size() - rest.size());
    RewardPairs shown;
    for (const PicturedReward& item : rewards)
        shown.emplace_back(item.reward, item.cnt);

    const kv::Batch together;
    owed::remove(rewards);
    showClaimPage(
        conf->getPageResName("rewardPage"), shown, vestra::guard(this, [this, rest, done] { showClaimPages(rest, done); }));
}

}
