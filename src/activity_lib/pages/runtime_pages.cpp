/*
 * Opens the pages that a runtime shows around a round and passes on how they ended. A startup page
 * leads to a round, to a level or to nothing, and decide() lets one of these win. Starting a round
 * goes on to the entry rewards, if they are still due, then to the detail page, and only then
 * reports that the player has entered. Each stage gets the next one as its callback, so a stage
 * with nothing to show must still call it.
 */
#include "src/activity_lib/pages/runtime_pages.h"

#include "src/activity_lib/pages/base_entry.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/rewards/reward_process.h"

#include <algorithm>

namespace actlib {

namespace {

constexpr const char* networkWaitKey = "SCH_CheckNetTime";
constexpr int ticksUntilDeviceTimeWillDo = 6;
constexpr float longestWayOut = 0.4F;

}

// --- The runtime's side -----------------------------------------------------------------------------------------------

ALBaseEntry* ALBaseRuntime::createEntry() { return vestra::keepForFrame(vestra::makeRef<ALBaseEntry>()); }

// Calls back at once, so that startRound() still gets to its outcome in an activity that does not
// override this.
void ALBaseRuntime::showDetailPage(Done closed) { callIfSet(closed); }

void ALBaseRuntime::showStartupPage(Outcome done) { vestra::makeRef<StartupPage>(this, std::move(done))->show(); }

void ALBaseRuntime::showInfoPage() { vestra::makeRef<RulesPage>()->show(this); }

void ALBaseRuntime::refreshEntry()
{
    if (entry)
        entry->refresh();
}

void ALBaseRuntime::showClaimPage(const std::string& file, const RewardPairs& rewards, Done finished, const SetUpScene& setUp)
{
    // The host and the callback go in before initWith(), which may pay and finish before it
    // returns.
    CtlRewardProcess* process = CtlRewardProcess::create();
    process->setDelegate(delegate.get());
    process->setCBWhileFinished(std::move(finished));
    process->initWith(file, conf->withPictures(rewards), setUp);
}

void ALBaseRuntime::giveSilently(const RewardPairs& rewards)
{
    for (const auto& [kind, count] : rewards)
        delegate->giveRewardSilently(kind, count);
}

void ALBaseRuntime::giveEntryRewards(Done finished)
{
    userData->entryRewardGived();
    showClaimPage(conf->getAnim4EntryRewards(), conf->getEntryRewards().parts(), std::move(finished));
}

// --- The startup page -------------------------------------------------------------------------------------------------

void StartupPage::show()
{
    runtime->userData->popupShowed(true);
    runtime->startupPageOpen = true;
    runtime->startupPageWanted = false; // The player may have opened it from the entry.
    // The clamp keeps the countdown at 0 once the cycle has run out.
    const auto showCycleTime = [this](const ScriptCall& call) {
        showCountdown(call.node, this, [this] { return std::max(0, runtime->secondsLeftInCycle()); });
    };
    const ScriptTable rows {
        { "点击start", [this] { start(); } },
        { "点击play", [this] { play(); } },
        { "点击关闭", [this] { decline(); } },
        { "绑定倒计时", showCycleTime },
    };
    if (!open(runtime->delegate->getActivityScene(), runtime->conf->getGuidePageResName(), ownRows + rows))
        return done(CallBackType::nothingEntered);
    scene.set("P-是开始提示", "Yes");
    runtime->setZappet4StartupPage(scene);
    scene.run("初始化");
    playSound("Common_popup");
}

void StartupPage::start()
{
    if (isDecided || !scene)
        return;
    playSound("Common_click");
    // A second tap during the wait must not schedule the tick again, which would begin its count
    // anew.
    if (scene.node()->isScheduled(networkWaitKey))
        return;
    if (runtime->conf->getPlayersCnt() >= 2)
        waitForNetworkTime();
    else
        startRound();
}

void StartupPage::play()
{
    if (!decide())
        return;
    playSound("Common_click");
    after(0.05F, [this] {
        close();
        done(outcomeOfPlay);
        runtime->delegate->playMetaGame();
    });
}

void StartupPage::decline()
{
    if (!decide())
        return;
    playSound("Common_click");
    runtime->delegate->onReleaseWindowRes();
    after(closeDelay, [this] {
        close();
        done(CallBackType::nothingEntered);
    });
}

void StartupPage::waitForNetworkTime()
{
    const ActivityPlatform& platform = ActivityPlatform::get();
    if (!platform.isNetworkAvailable())
        showNoNetworkHint(runtime->delegate->getActivityScene());
    // The count lives in the closure, so each wait starts from 0. At two ticks a second, the sixth
    // comes after about 3 seconds. From the first tick a known network time is enough; at the
    // sixth, being online is enough. startRound() ends the ticking through decide().
    const auto tick = [this, &platform, netCheckTicks = 0](float) mutable {
        netCheckTicks++;
        if (platform.isNetworkAvailable() && (platform.networkTime() > 0 || netCheckTicks == ticksUntilDeviceTimeWillDo))
            startRound();
    };
    scene.node()->schedule(tick, 0.5F, networkWaitKey);
}

void StartupPage::startRound()
{
    // The result does not matter here: start() has checked isDecided, and a decision during the
    // wait has already removed the tick that leads here.
    decide();
    scene.run(exitFunction);
    closeAfter(longestWayOut);
    runtime->startupPageOpen = false;
    // With "popupWhileStart" a won level has begun the round already, and a second start would throw its tokens away.
    if (!runtime->isRoundRunning() && !runtime->startANewRound())
        return done(CallBackType::nothingEntered);
    runtime->refreshEntry();
    if (afterStart)
        return afterStart(done);

    // The claim page can stay open longer than this page, which closes after 0.4 seconds. So the
    // callback carries the runtime and its own copy of `done` and uses no member of the page.
    const Done showDetails = vestra::guard(
        runtime, [runtime = runtime.get(), done = done] { runtime->showDetailPage([done] { done(CallBackType::entered); }); });
    runtime->entryRewardsPending = false;
    if (runtime->userData->isEntryRewardGived())
        return showDetails();
    runtime->giveEntryRewards(showDetails);
    runtime->userData->entryRewardGived();
}

bool StartupPage::decide()
{
    // The exchange gives the old value, so only the first caller gets past it. That call also
    // cancels a wait for the network, or the round could start after the player has declined.
    if (std::exchange(isDecided, true))
        return false;
    if (scene)
        scene.node()->unschedule(networkWaitKey);
    return true;
}

// --- The page with the rules ------------------------------------------------------------------------------------------

void RulesPage::show(ALBaseRuntime* runtime)
{
    vestra::Node* parent = runtime->delegate->getActivityScene();
    const std::string& file = runtime->conf->getInfoPageResName();
    // A child with the name of the file means that the rules are already open.
    if (!parent || parent->getChildByName(file))
        return;
    open(parent, file, ownRows + ScriptTable { { "点击关闭", [this] { closeAfter(0.01F); } } });
    scene.set("P-是否结束", runtime->isRoundRunning() && runtime->isRoundTimeout());
    scene.run(openFunction);
}

void showUntilClosed(vestra::Node* parent, const std::string& file, const ScriptTable& rows, float wayOut, const Done& done)
{
    const auto page = vestra::makeRef<ActivityPage>();
    const vestra::Once<void()> leave = [page = page.get(), wayOut, done] {
        page->after(wayOut, [page, done] {
            page->close();
            callIfSet(done);
        });
    };
    // If the page cannot open, nobody can tap to close it, so the callback runs right away.
    if (!page->open(parent, file, rows + ScriptTable { { "点击关闭", [leave] { leave(); } } }))
        return callIfSet(done);
    page->scene.run("初始化");
}

void showNoNetworkHint(vestra::Node* parent) { playOnce(parent, "lava_联网提示", "in"); }

}
