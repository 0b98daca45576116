/*
 * Turns the host's reports of finished levels into pending work, and later carries that work out
 * piece by piece. init and levelFinished leave flags and counts in the runtime, such as
 * startupPageWanted and pendingTokens. The update functions look through them in a fixed order,
 * clear the first they find, start that piece and hand it a callback that leads back into update,
 * so the chain goes on until nothing waits. The runtime has to be set before any method is called,
 * and the order of the checks is the order in which the player sees things.
 */
#include "src/activity_lib/framework/base_system.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "src/activity_lib/pages/base_entry.h"

namespace actlib {

namespace {

constexpr int graceForTokens = 10; // Seconds after the end of a round in which a won level still counts.
// One key for each function that can begin a wait: continueSoon unschedules what waits under its
// key, so with a shared one a step begun by updateForPopUp could throw out a step begun by update.
constexpr const char *updateKey = "SCH_SysUpdate_", *popUpKey = "SCH_SysUpdate1_", *collectKey = "SCH_SysUpdate2_";

}

ALBaseSystem::~ALBaseSystem()
{
    vestra::Director::getInstance()->getScheduler()->unscheduleAll(this);
    if (runtime)
        runtime->system = nullptr; // An open page may keep the runtime a little longer.
}

void ALBaseSystem::init(bool entryOnLeft)
{
    runtime->checkTime();
    runtime->doAfterInit();
    runtime->entryOnLeft = entryOnLeft;
    if (runtime->active && !runtime->isRoundRunning())
        wantStartupPageIfDue();
    // A kill may have come between the start of a round and its entry rewards.
    if (runtime->isRoundRunning() && !runtime->conf->getEntryRewards().reward.empty())
        runtime->entryRewardsPending = !runtime->userData->isEntryRewardGived();
    if (isActive())
        placeEntry();
    // This asks for the entry and not for isActive() as read before, because placeEntry makes the
    // activity inactive when the host refuses the entry.
    if (runtime->entry)
        runtime->checkIfNeedPopupDetailPg();
}

bool ALBaseSystem::updateCfg(const std::string& path)
{
    if (runtime->roundIsValid())
        return false;
    runtime->updateCfg(path);
    return true;
}

bool ALBaseSystem::updateCfgInRound(const std::string& path)
{
    runtime->updateCfgInRound(path);
    return true;
}

void ALBaseSystem::levelFinished(int levelId, bool won, bool doubled, const Collected& collected)
{
    const int firstLevel = runtime->conf->getLvid2Activate();
    // The first level counts only when it is won. If that is level 20, a lost 20 is ignored, while
    // a lost 21 goes on to the checks below. The functions called from here use the delegate
    // without testing it again.
    if (!runtime->delegate || levelId < firstLevel || (levelId == firstLevel && !won))
        return;
    if (!isActive()) {
        // A level that finds the activity inactive can open it but brings no tokens, even when it
        // is won.
        runtime->checkTime();
        if (isActive() && placeEntry())
            wantStartupPageIfDue();
        return;
    }
    if (won) {
        // The round is started before the tokens are looked at, so the win that starts a round
        // also counts in it.
        startRoundByWin();
        if (const auto tokens = collected.find(runtime->conf->getResName()); tokens != collected.end() && isRoundTakingTokens())
            countTokens(tokens->second, doubled);
    }
    runtime->checkIfNeedPopupDetailPg();
}

void ALBaseSystem::update(Done done)
{
    const Done next = vestra::guard(this, [this, done] { update(done); });
    // The chain stops at the first piece that has work, and that piece calls update again when it
    // is over. So done is called just when all four had nothing, and work added in the meantime is
    // found too. The outcome of the startup page is ignored here.
    if (!showWantedStartupPage(updateKey, [next](CallBackType) { next(); }) && !flyPendingTokens(next)
        && !givePendingEntryRewards(updateKey, next) && !showWantedDetailPage(next))
        callIfSet(done);
}

void ALBaseSystem::update(Outcome done)
{
    const Done next = vestra::guard(this, [this, done] { update(done); });
    if (!showWantedStartupPage(updateKey, stopWhenEntered(done)) && !flyPendingTokens(next)
        && !givePendingEntryRewards(updateKey, next) && !showWantedDetailPage(next) && done)
        done(CallBackType::nothingEntered);
}

void ALBaseSystem::updateForPopUp(Outcome done)
{
    // After its first piece this goes on with the full update. When only tokens or entry rewards
    // wait, it reports nothingEntered at once and leaves them pending.
    const Done next = vestra::guard(this, [this, done] { update(done); });
    if (!showWantedStartupPage(popUpKey, stopWhenEntered(done)) && !showWantedDetailPage(next) && done)
        done(CallBackType::nothingEntered);
}

void ALBaseSystem::updateForCollect(Done done)
{
    const Done next = vestra::guard(this, [this, done] { update(done); });
    if (!flyPendingTokens(next) && !givePendingEntryRewards(collectKey, next))
        callIfSet(done);
}

void ALBaseSystem::skipCollectingRes()
{
    if (runtime->entry)
        runtime->entry->skipCollecting();
}

void ALBaseSystem::removeEntry()
{
    runtime->active = false;
    // The entry leaves the runtime before the host hears of it, so code called from there finds
    // none. The local reference keeps it alive until exit() has returned.
    const vestra::RefPtr<ALBaseEntry> entry = std::exchange(runtime->entry, nullptr);
    if (!entry)
        return;
    if (runtime->delegate)
        runtime->delegate->entryRemoved(entry->node());
    entry->exit();
}

void ALBaseSystem::endRound()
{
    runtime->endRound(0);
    removeEntry();
}

bool ALBaseSystem::wouldCountLevel(int levelId)
{
    return runtime->delegate && levelId >= runtime->conf->getLvid2Activate() && isActive() && isRoundTakingTokens();
}

bool ALBaseSystem::placeEntry()
{
    if (runtime->entry)
        return true;
    const vestra::RefPtr<ALBaseEntry> entry = runtime->entry = runtime->createEntry();
    entry->init(runtime);
    if (runtime->delegate && runtime->delegate->addEntry(entry->node()))
        return true;
    entry->exit();
    runtime->entry = nullptr;
    runtime->active = false;
    return false;
}

void ALBaseSystem::wantStartupPageIfDue()
{
    const ALBaseConf& conf = *runtime->conf;
    // The page is due once in a round, as the mark that it was shown is cleared by the reset of
    // the round's values.
    const bool isAskedFor = (conf.needUserStart() || conf.needPopupWhileStart()) && !conf.getGuidePageResName().empty();
    if (!isAskedFor || runtime->userData->isPopupShowed() || !runtime->delegate)
        return;
    runtime->startupPageWanted = true;
    runtime->delegate->needUpdateForPopUp(false);
}

void ALBaseSystem::startRoundByWin()
{
    // startANewRound comes last because it changes state: it must not be reached while a round
    // runs or when the player has to start it.
    if (runtime->isRoundRunning() || runtime->conf->needUserStart() || !runtime->startANewRound())
        return;
    if (!runtime->userData->isEntryRewardGived()) {
        runtime->entryRewardsPending = true;
        runtime->delegate->needUpdateForCollect(false);
    }
    runtime->refreshEntry();
}

void ALBaseSystem::countTokens(int count, bool doubled)
{
    runtime->pendingTokens += count;
    runtime->pendingDoubled = doubled && runtime->conf->isDoubleEnabled();
    runtime->delegate->needUpdateForCollect(true);
    const int gained = runtime->pendingDoubled ? 2 * count : count;
    // The tokens are saved now, and pendingTokens is merely what the animation still has to show.
    // A doubled win of 3 saves 6 but adds 3 to pendingTokens.
    runtime->userData->someResourcesGot(gained);
    if (gained >= 1)
        runtime->report(BehavStat::tokensCollected, gained);
}

bool ALBaseSystem::isRoundTakingTokens() const
{
    // A round counts as running until endRound, even beyond its time. With -9 seconds left a win
    // still counts, with -10 it does not.
    return runtime->isRoundRunning() && runtime->secondsLeftInRound() > -graceForTokens;
}

bool ALBaseSystem::showWantedStartupPage(const char* key, const Outcome& next)
{
    if (!std::exchange(runtime->startupPageWanted, false))
        return false;
    runtime->showStartupPage(
        vestra::guard(this, [this, key, next](CallBackType outcome) { continueSoon(key, [next, outcome] { next(outcome); }); }));
    return true;
}

bool ALBaseSystem::flyPendingTokens(const Done& next)
{
    if (runtime->pendingTokens < 1)
        return false;
    runtime->syncBotsWithNetworkTime();
    const int count = std::exchange(runtime->pendingTokens, 0);
    if (const vestra::RefPtr<ALBaseEntry> entry = runtime->entry)
        entry->showCollectAnim(count, runtime->pendingDoubled, vestra::guard(this, [this, next] { doAfterResCollected(next); }));
    else
        next();
    // Without an entry, next has already run by now. The answer must still be true, or the caller
    // would finish a second time.
    return true;
}

bool ALBaseSystem::givePendingEntryRewards(const char* key, const Done& next)
{
    if (!std::exchange(runtime->entryRewardsPending, false))
        return false;
    runtime->giveEntryRewards(vestra::guard(this, [this, key, next] { continueSoon(key, next); }));
    // Noted right after the call and not in its callback: a kill while the rewards are shown would
    // otherwise make init give them again.
    runtime->userData->entryRewardGived();
    return true;
}

bool ALBaseSystem::showWantedDetailPage(const Done& next)
{
    if (!std::exchange(runtime->detailPageWanted, false))
        return false;
    runtime->showDetailPage(next);
    return true;
}

Outcome ALBaseSystem::stopWhenEntered(const Outcome& done)
{
    return vestra::guard(this, [this, done](CallBackType outcome) {
        // Entering ends the chain, and the work still pending waits for a later update.
        if (outcome != CallBackType::entered)
            update(done);
        else if (done)
            done(outcome);
    });
}

void ALBaseSystem::continueSoon(const char* key, const Done& next)
{
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    const std::string ownKey = key + runtime->conf->getKey4UserData();
    scheduler->unschedule(ownKey, this); // Scheduling a live key again would keep its old callback.
    // The next step runs from the scheduler and not inside the callback of the page that has just
    // ended.
    scheduler->schedule([next](float) { next(); }, this, 0, 0, 0.01F, false, ownKey);
}

}
