/*
 * Carries a season from its start to its settlement. Keys are counted elsewhere; setResUpdated
 * moves the saved position to match them, and claims are then checked against that position. When
 * the month is over the round is only marked, and its rewards wait until settleSeason takes them
 * and ends the round. Methods that change several values open a batch first.
 */
#include "src/activity_lib/tile_pass/tile_pass_runtime.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/activity_lib/framework/clock_verdict.h"
#include "src/activity_lib/tile_pass/views/pass_entry.h"
#include "src/activity_lib/tile_pass/views/pass_page.h"

#include <algorithm>
#include <limits>

namespace actlib {

namespace {
constexpr size_t kindsOnSeasonPage = 8;
}

bool TPCtlRuntime::startANewCycle()
{
    const kv::Batch together;
    const bool hasStarted = ALBaseRuntime::startANewCycle();
    // The round is begun whatever the base class has answered; the result tells only about the
    // cycle.
    if (active)
        startANewRound();
    return hasStarted;
}

void TPCtlRuntime::doAfterInit()
{
    ALBaseRuntime::doAfterInit();
    // A season that is over already is marked here, and needs no timer.
    if (!roundIsValid() || markWonIfOver())
        return;
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    const std::string key = "SCH_TilePassTimeCheck_" + conf->getKey4UserData();
    // Runs once a second until the month ends, then takes itself off the scheduler. The key
    // contains that of the user data, so passes with different ones do not share a timer.
    const auto check = [this, scheduler, key](float) {
        if (markWonIfOver())
            scheduler->unschedule(key, this);
    };
    scheduler->schedule(check, this, 1, false, key);
}

void TPCtlRuntime::endRound(Stamp stamp)
{
    ALBaseRuntime::endRound(stamp);
    // A season is both round and cycle, so the two end with the same stamp.
    endCycle(stamp);
}

int TPCtlRuntime::getSecsLeft() const
{
    const Stamp now = ActivityUtils::getUTC();
    // What counts is the month of activation, not a duration. A pass begun on 10 March has two
    // days left when 30 March begins, and gives -1 from 1 April.
    return saved().getTSActivated() < calendar::startOfMonth(now) ? -1 : static_cast<int>(calendar::startOfMonth(now, 1) - now);
}

bool TPCtlRuntime::isSurelyOver() { return ClockVerdict(conf->getKey4UserData()).isBelieved(isOver()); }

// An unpaid season may be settled as soon as the clock shows its end; for a paid one the date must
// also be believed.
bool TPCtlRuntime::maySettle() { return isSurelyOver() || (isOver() && !saved().passActivated()); }

void TPCtlRuntime::setResUpdated()
{
    const kv::Batch together;
    const TrackPosition target = positionOfAllKeys();
    // The coins must be worked out before the step is moved, since they depend on the old one;
    // afterwards the way would have no length and earn nothing. On a track of 30 steps, going from
    // 29 to 32 earns two fills.
    saved().updateCoins(saved().getCntCoins() + passConf().track().coinsEarned(saved().getCurrentStep(), target.step));
    saved().updateProgress(target.step, target.keys);
    saved().resourcesUpdated();
}

bool TPCtlRuntime::isClaimable(int step, bool free) const
{
    // This goes by the saved position, so a step filled by new keys can be claimed only after
    // setResUpdated.
    return step < saved().getCurrentStep() && !saved().isRewardClaimed(step, free) && (free || saved().passActivated());
}

int TPCtlRuntime::countClaimable() const
{
    const int filled = passConf().track().filledSteps(saved().getCntResourcesGot());
    // Six filled steps with the paid pass make 12 rewards; with 7 claimed, 5 are left. The lower
    // bound covers a track that has become shorter than what was claimed.
    return std::max(0, filled * (saved().passActivated() ? 2 : 1) - saved().getCntClaimed());
}

bool TPCtlRuntime::isAnythingLeft() const
{
    // Adds what setResUpdated would put into the safe, without saving anything.
    const int newCoins = passConf().track().coinsEarned(saved().getCurrentStep(), positionOfAllKeys().step);
    return countClaimable() > 0 || (saved().passActivated() && saved().getCntCoins() + newCoins > 0);
}

RewardPairs TPCtlRuntime::claim(int step, bool free)
{
    if (!isClaimable(step, free))
        return {};
    const kv::Batch together;
    const RewardPairs rewards = passConf().getStepParamsAt(step, free).parts();
    // The flag is set in the same batch as the gift, so a second call finds nothing to claim.
    saved().rewardClaimed(step, free);
    giveSilently(rewards);
    return rewards;
}

int TPCtlRuntime::claimCoinsInSteelSafe()
{
    // With 700 coins and a capacity of 500 it pays 500 and leaves 200 for the next call.
    const int coins = std::min(saved().getCntCoins(), passConf().getParams4SteelSafe().capacity);
    if (coins < 1 || !saved().passActivated())
        return 0;
    const kv::Batch together;
    saved().updateCoins(saved().getCntCoins() - coins);
    delegate->giveRewardSilently("coin", std::to_string(coins));
    return coins;
}

void TPCtlRuntime::activatePass()
{
    const kv::Batch together;
    // The old season must be settled before the pass is set, or its paid rewards would be unlocked
    // by a purchase meant for the next one. Settling ends the round, which is why the check below
    // can then start a new cycle.
    if (isOver())
        settleSeason({});
    if (!roundIsValid())
        startANewCycle();
    saved().setPassActivated();
    if (auto* host = dynamic_cast<TilePassDelegate*>(delegate.get()))
        host->passActivated(calendar::startOfMonth(ActivityUtils::getUTC(), 1));
}

void TPCtlRuntime::settleSeason(Done finished)
{
    const kv::Batch together;
    // Without this, steps filled since the page was last shown would not be claimable and would be
    // lost with the round.
    setResUpdated();
    RewardPairs shown;
    for (const PicturedReward& item : takeAllUnclaimed()) {
        // Of 11 kinds the first 8 go to the claim page, and the other 3 are given here without
        // being shown.
        if (shown.size() < kindsOnSeasonPage)
            shown.emplace_back(item.reward, item.cnt);
        else
            delegate->giveRewardSilently(item.reward, item.cnt);
    }
    endRound(0);
    showClaimPage(conf->getPageResName("rewardPage"), shown, std::move(finished));
}

ALBaseEntry* TPCtlRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<TPCtlEntry>()); }

void TPCtlRuntime::showDetailPage(Done closed) { ALBaseDetailPage::show<TPCtlDetailPage>(this, std::move(closed)); }

// Where the first of a month has begun, it is still the last one further west. Who flies there must not lose the season, so its
// start is never stamped before the month has begun everywhere.
Stamp TPCtlRuntime::startOfNewRound()
{
    constexpr int widestDifference = 26 * secondsPerHour; // Between two time zones.
    // If the base class gives the present moment, a round begun on the 1st at 05:00 is stamped the
    // 2nd at 02:00.
    return std::max(ALBaseRuntime::startOfNewRound(), calendar::startOfMonth(ActivityUtils::getUTC()) + widestDifference);
}

// A pass for the next month, bought while the clock was some days ahead, must not become one of this month. Nor may a paid one
// move to a date long past that nobody has confirmed: it would be over as soon as the date is put right.
int TPCtlRuntime::longestTimeAhead() const
{
    if (!isRoundRunning())
        return 0;
    const bool isKept = saved().passActivated() && !ActivityPlatform::get().isDateConfirmed();
    // The largest int serves as no limit at all; otherwise the stamp may lie at most one cycle
    // ahead.
    return isKept ? std::numeric_limits<int>::max() : conf->getDurOfCycle();
}

bool TPCtlRuntime::markWonIfOver()
{
    if (!isOver())
        return false;
    saved().setWon(true);
    return true;
}

// Collects and marks as claimed, but gives nothing: the caller must hand over what is returned.
PicturedRewards TPCtlRuntime::takeAllUnclaimed()
{
    RewardPairs rewards;
    for (int step = 1, steps = passConf().track().steps(); step <= steps; step++) {
        for (const bool free : { true, false }) {
            if (!isClaimable(step, free))
                continue;
            std::ranges::copy(passConf().getStepParamsAt(step, free).parts(), std::back_inserter(rewards));
            saved().rewardClaimed(step, free);
        }
    }
    if (saved().passActivated() && saved().getCntCoins() > 0) {
        // Takes the whole balance, not just one safe full, because the round is about to end.
        rewards.emplace_back("coin", std::to_string(saved().getCntCoins()));
        saved().updateCoins(0);
    }
    PicturedRewards items = conf->withPictures(rewards);
    mergeRewards(items);
    // Merging comes first so that a kind appears once, and the order by name makes it predictable
    // which kinds fit on the season page.
    std::ranges::sort(items, {}, &PicturedReward::reward);
    return items;
}

}
