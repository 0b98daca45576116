#include "src/activity_lib/framework/base_runtime.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "src/activity_lib/framework/base_system.h"
#include "src/activity_lib/framework/clock_verdict.h"
#include "src/activity_lib/framework/day_window.h"
#include "src/activity_lib/pages/base_detail_page.h"
#include "src/activity_lib/pages/base_entry.h"

#include <algorithm>
#include <limits>

namespace actlib {

namespace {

int secondsUntil(Stamp stamp)
{
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<Stamp>(stamp - ActivityUtils::getUTC(), Limits::min(), Limits::max()));
}

// If the clock was set back, "now" may lie before the start. Such an end would not count, so it is moved behind the start.
// An end that seems long past is moved to just before now, so that a new cycle may begin at once. If it only seems so because the
// clock is ahead, mendStampsAhead() will know it.
Stamp endStamp(Stamp given, Stamp start)
{
    const Stamp now = ActivityUtils::getUTC();
    if (given != 0)
        return now - given < longestAbsence ? given : now - 1;
    return now < start ? start + 1 : now;
}

}

ALBaseRuntime::ALBaseRuntime() = default;

ALBaseRuntime::~ALBaseRuntime() { vestra::Director::getInstance()->getScheduler()->unscheduleAll(this); }

void ALBaseRuntime::checkTime()
{
    if (!delegate)
        return;
    active = false;
    mendStampsAhead();
    const Stamp cycleStart = userData->getTSCycleStarted(), cycleEnd = userData->getTSCycleEnded();
    if (cycleStart == 0) {
        if (delegate->getMaxLvId() > conf->getLvid2Activate())
            startANewCycle();
    } else if (cycleEnd > cycleStart) {
        if (secondsUntil(cycleEnd + conf->getCooldownOfCycle()) < 0)
            startANewCycle();
    } else if (isRoundRunning()) {
        active = true;
    } else if (secondsLeftInCycle() < 0) {
        endCycle(cycleStart + conf->getDurOfCycle());
        startANewCycle();
    } else {
        active = mayStartRound();
    }
}

void ALBaseRuntime::doAfterInit()
{
    if (active && isRoundRunning() && !bots && conf->getPlayersCnt() >= 2) {
        bots = ALCtlBots::create(this, conf->getPlayersCnt() - 1);
        if (userData->getTSBotsCreated() == 0)
            userData->setTSBotsCreated(ActivityUtils::getUTC(), false);
        syncBotsWithNetworkTime();
    }
    if (roundIsValid())
        startTimeoutChecking();
}

bool ALBaseRuntime::startANewCycle()
{
    if (!delegate || !delegate->canBeginNewCircle())
        return false;
    const Stamp now = ActivityUtils::getUTC(), lastEnd = userData->getTSCycleEnded();
    const std::optional<int> windowOffset = secondsIntoDayWindow(conf->getTimeLimit(), now);
    if (!windowOffset || now - lastEnd < conf->getCooldownOfCycle())
        return false;

    active = true;
    const Stamp start = startOfNewCycle(*windowOffset, now);
    constexpr int margin = 100;
    if (lastEnd >= start) // Otherwise the new cycle would count as over.
        userData->cycleEnded(start - conf->getCooldownOfCycle() - margin);
    report(BehavStat::cycleOpened, 0);
    userData->cycleStarted(start);
    userData->setWon(false);
    userData->setFailed(false);
    return true;
}

bool ALBaseRuntime::startANewRound()
{
    if (userData->getTSCycleEnded() > userData->getTSCycleStarted())
        return false;
    userData->reset();
    userData->activate(startOfNewRound());
    report(BehavStat::roundStarted, 0);
    if (delegate)
        delegate->roundStarted();
    if (const int count = getBotsCnt(); count >= 2) {
        bots = ALCtlBots::create(this, count);
        const Stamp networkTime = ActivityPlatform::get().networkTime();
        userData->setTSBotsCreated(networkTime > 0 ? networkTime : ActivityUtils::getUTC(), networkTime > 0);
    }
    startTimeoutChecking();
    return true;
}

void ALBaseRuntime::endRound(Stamp stamp)
{
    userData->clicked(false);
    userData->popupShowed(false);
    stamp = endStamp(stamp, userData->getTSActivated());
    userData->end(stamp);
    if (delegate)
        delegate->roundEnded();
    if (userData->getTSCycleStarted() + conf->getDurOfCycle() <= std::max(stamp, ActivityUtils::getUTC()))
        endCycle(stamp);
}

void ALBaseRuntime::endCycle(Stamp stamp)
{
    userData->clicked(false);
    userData->popupShowed(false);
    stamp = endStamp(stamp, userData->getTSCycleStarted());
    if (delegate)
        delegate->beforeCycleEnded();
    userData->cycleEnded(stamp);
    if (delegate)
        delegate->cycleEnded();
}

void ALBaseRuntime::startTimeoutChecking()
{
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    const std::string key = "SCH_CycleTimeCheck_" + conf->getKey4UserData();
    const auto check = [this, scheduler, key](float) {
        if (!active || !roundIsValid() || !isRoundTimeout())
            return;
        scheduler->unschedule(key, this);
        roundTimeout();
    };
    scheduler->schedule(check, this, 1, false, key);
}

void ALBaseRuntime::checkIfNeedPopupDetailPg()
{
    const ActivityPlatform& platform = ActivityPlatform::get();
    if (!delegate || !roundIsValid() || !isRoundTimeout() || userData->isDetailPopedWhileTimeout())
        return;
    if (platform.isDateRefuted()) // Closing that page ends the round, which goes on once the date is right again.
        return;
    if (!platform.isNetworkAvailable() || (userData->isBotsCreatedFromNetwork() && platform.networkTime() <= 0))
        return;
    detailPageWanted = true;
    delegate->needUpdateForPopUp(false);
    userData->setDetailPopedWhileTimeout();
}

int ALBaseRuntime::secondsLeftInRound() const { return secondsUntil(userData->getTSActivated() + conf->getDurOfRound()); }

int ALBaseRuntime::secondsLeftInCooldown() const
{
    return secondsUntil(userData->getTSEndedLastTime() + conf->getCooldownOfRound());
}

int ALBaseRuntime::secondsLeftInCycle() const { return secondsUntil(userData->getTSCycleStarted() + conf->getDurOfCycle()); }

void ALBaseRuntime::syncBotsWithNetworkTime()
{
    const bool isOnline = ActivityPlatform::get().isNetworkAvailable();
    const int elapsed = isOnline ? std::min(secondsSinceBotsWereMade(), secondsOfBotsInRound()) : 0;
    const bool isUpdated = elapsed >= 1;
    if (isUpdated && bots)
        bots->updateBotsData(elapsed);
    if (ALBaseDetailPage* page = detailPage.get())
        page->after(0.01F, "SCH_BotsUpdated", [page, isUpdated] { page->botsUpdated(isUpdated); });
}

// Without "roundResetTime" a round is dated back to the start of its cycle, and its bots have only the rest of the time.
int ALBaseRuntime::secondsOfBotsInRound() const
{
    const Stamp missed = conf->roundWillResetTime() ? 0 : userData->getTSBotsCreated() - userData->getTSActivated();
    return static_cast<int>(std::max<Stamp>(1, conf->getDurOfRound() - std::max<Stamp>(0, missed)));
}

void ALBaseRuntime::report(int kind, int value)
{
    if (delegate)
        delegate->behavStat(system ? system->getName() : conf->getKey4UserData(), kind, value);
}

// Stamps that were made while the clock was ahead would keep the activity away until that date. All move back together, which
// keeps their order: a running round goes on, and after an end a new cycle may open at once.
void ALBaseRuntime::mendStampsAhead()
{
    const Stamp now = ActivityUtils::getUTC();
    const Stamp latest = std::max({ userData->getTSCycleStarted(), userData->getTSActivated(), userData->getTSCycleEnded(),
        userData->getTSEndedLastTime() });
    const bool isTooFarAhead = latest > now + longestTimeAhead() + secondsPerDay;
    if (!ClockVerdict(conf->getKey4UserData() + ".ahead").isBelieved(isTooFarAhead))
        return;
    Stamp excess = latest - now + 1;
    if (!conf->getTimeLimit().empty()) { // Whole weeks keep the cycle in step with its day window.
        constexpr int daysPerWeek = 7, secondsPerWeek = daysPerWeek * secondsPerDay;
        const int weeks = static_cast<int>((excess + secondsPerWeek - 1) / secondsPerWeek);
        excess = calendar::midnight(latest) - calendar::midnight(latest, -daysPerWeek * weeks);
    }
    if (!delegate->canBeginNewCircle()) // Outside its days a cycle must be over, or it would use up the next ones.
        excess += conf->getDurOfCycle();
    userData->moveStampsBack(excess);
}

bool ALBaseRuntime::mayStartRound() const
{
    if (secondsLeftInCooldown() >= 0 || (userData->isWon() && conf->endIfWin()))
        return false;
    const int limit = conf->getCntOfRoundsInCycle();
    return limit < 1 || userData->getCntRounds() < limit;
}

// Cycles line up on the start of their day window; where that lies ahead, on the end of the last cool-down.
Stamp ALBaseRuntime::startOfNewCycle(int windowOffset, Stamp now) const
{
    const int length = conf->getDurOfCycle();
    const Stamp lastEnd = userData->getTSCycleEnded();
    if (length <= 0)
        return now;
    if (windowOffset >= 0)
        return now - windowOffset % length;
    return lastEnd >= 1 ? now - (now - lastEnd - conf->getCooldownOfCycle()) % length : now;
}

// A round counts as running only while its start lies after the last end.
Stamp ALBaseRuntime::startOfNewRound()
{
    const Stamp now = ActivityUtils::getUTC(), lastEnd = userData->getTSEndedLastTime();
    const Stamp start = !conf->roundWillResetTime() ? userData->getTSCycleStarted() : lastEnd >= now ? now + 1 : now;
    if (start <= lastEnd)
        userData->end(0);
    return start;
}

int ALBaseRuntime::secondsSinceBotsWereMade() const
{
    const Stamp now = userData->isBotsCreatedFromNetwork() ? ActivityPlatform::get().networkTime() : ActivityUtils::getUTC();
    if (now <= 0)
        return 0;
    // With a damaged stamp that lies in the future, the result of the round would be awaited for ever.
    const int seconds = static_cast<int>(now - userData->getTSBotsCreated());
    return seconds < 0 && secondsLeftInRound() < 0 ? secondsOfBotsInRound() : seconds;
}

}
