/*
 * Moves the player and the bots through the race after each finished level and picks the page that
 * has to follow. levelFinished() raises the stage, lets updateBots2NextStage() draw the bots that
 * keep up, marks the race won or lost, and then asks for the race page through a flag. The runtime
 * later opens that page, with the search for opponents before it the first time, or shows the wait
 * after a failure. The saved stage, the stamp of the last progress and the bots' scores are shared
 * by both classes, so the order in which they are read and written matters.
 */
#include "src/activity_lib/lava/lava_system.h"

#include "platform/engine/draw/sprite.h"
#include "platform/store/batch.h"
#include "src/activity_lib/lava/elimination.h"
#include "src/activity_lib/lava/lava_page.h"
#include "src/activity_lib/pages/effects.h"
#include "src/activity_lib/pages/runtime_pages.h"
#include "src/kiv_core/picks.h"

#include <algorithm>

namespace actlib {

namespace {

constexpr int statOfLavaWon = 5, statOfLavaFailed = 6;

}

// --- The runtime ------------------------------------------------------------------------------------------------------

void LavaCtlRuntime::updateBots2NextStage()
{
    // Expects the stage to be raised already. The old stamp has to be read before the next
    // statement overwrites it, since the bots' chance is given the seconds since the last
    // progress. The first stage has no earlier progress and counts from the activation.
    const int stage = saved().getCurrentStage();
    const Stamp now = ActivityUtils::getUTC(), since = stage == 1 ? saved().getTSActivated() : saved().getTS4LastProgress();
    saved().setTS4LastProgress(static_cast<int>(now));
    int advancing = botsThatAdvance({ .number = stage,
                                        .isLast = stage == conf->getStagesCnt(),
                                        .botsBefore = botsThatReached(stage - 1),
                                        .seconds = static_cast<int>(now - since),
                                        .playersLevel = delegate->getMaxLvId() },
        [](int count) { return kivutils::randomInt(0, count - 1); });
    // The bots still in the race stand first, so giving the new stage to the first ones keeps that
    // order. With stage 3 and two advancing, the first two bots get score 3 and the others keep
    // the stage at which they dropped out.
    for (ALBotData& bot : racers()) {
        if (advancing-- > 0)
            bot.score = stage;
    }
    if (bots)
        bots->saveBots();
}

std::span<ALBotData> LavaCtlRuntime::racers() const { return bots ? bots->getBotsData() : std::span<ALBotData>(); }

int LavaCtlRuntime::botsThatReached(int stage) const
{
    return static_cast<int>(std::ranges::count_if(racers(), [stage](const ALBotData& bot) { return bot.score >= stage; }));
}

void LavaCtlRuntime::endRound(Stamp stamp)
{
    // A page still wanted for this round must not be carried over into the next.
    detailPageWanted = false;
    ALBaseRuntime::endRound(stamp);
    if (system)
        system->removeEntry();
}

void LavaCtlRuntime::endCycle(Stamp stamp)
{
    ALBaseRuntime::endCycle(stamp);
    if (system)
        system->removeEntry();
}

void LavaCtlRuntime::showStartupPage(Outcome done)
{
    // Only a lost race that is still cooling down gets the waiting page. The outcome is then
    // reported as nothing entered, because that page offers no way into a race.
    if (!userData->isFailed() || !isInRoundCooldown())
        return ALBaseRuntime::showStartupPage(std::move(done));
    showCooldown4Failure([done] { done ? done(CallBackType::nothingEntered) : void(); });
}

void LavaCtlRuntime::showCooldown4Failure(Done done)
{
    const auto showWait = [this](const ScriptCall& call) {
        // The seconds left can be negative once the cooldown is over, so they are held at zero.
        showCountdown(call.node, this, [this] { return std::max(0, secondsLeftInCooldown()); });
    };
    showUntilClosed(delegate->getActivityScene(), conf->getPageResName("failurePage"), { { "绑定倒计时", showWait } }, 0, done);
}

void LavaCtlRuntime::showDetailPage(Done closed)
{
    startupPageWanted = detailPageWanted = false;
    const Done showRace = vestra::guard(this, [this, closed] { ALBaseDetailPage::show<LavaCtlDetailPage>(this, closed); });
    // Later visits in the same round go straight to the race.
    if (saved().isFindingPageShowed())
        return showRace();
    showUserFindingPage(showRace);
    // Saved as soon as the search opens, not when it closes, so an interrupted search is not shown
    // again in this round.
    saved().setFindingPageShowed();
    refreshEntry();
}

void LavaCtlRuntime::showUserFindingPage(Done done)
{
    const auto paint = [this](vestra::Node* node, int pictureId) {
        if (auto* face = dynamic_cast<vestra::Sprite*>(node))
            face->setSpriteFrame(delegate->getPictureName(pictureId));
    };
    const auto paintPlayer = [this, paint](const ScriptCall& call) { paint(call.node, delegate->getUserPictureId()); };
    const auto paintBot = [this, paint](const ScriptCall& call) {
        // Without bots there is nothing to draw from and the picture stays as it is. Each node
        // draws for itself, so the same bot can turn up twice.
        if (!racers().empty())
            paint(call.node, racers()[kivutils::randomInt(0, static_cast<int>(racers().size()) - 1)].pictureId);
    };
    showUntilClosed(delegate->getActivityScene(), conf->getPageResName("findingPage"),
        { { "绑定当前玩家", vestra::guard(this, paintPlayer) }, { "绑定玩家", vestra::guard(this, paintBot) } }, 0.3F, done);
}

// --- The system -------------------------------------------------------------------------------------------------------

LavaSystem* LavaSystem::create(const char* path) { return assemble<LavaSystem, LavaCtlRuntime, ALBaseConf, LavaUserData>(path); }

void LavaSystem::init(bool entryOnLeft)
{
    ALBaseSystem::init(entryOnLeft);
    // A race decided in an earlier run may still owe its last page, which gives the prize or shows
    // the fall.
    if (runtime->delegate && isActive() && runtime->roundIsValid() && lava().isDecided())
        wantDetailPage();
}

void LavaSystem::levelFinished(int levelId, bool won, bool, const Collected& collected)
{
    const kv::Batch together;
    ALBaseSystem::levelFinished(levelId, won, false, collected);
    if (!isActive())
        return;
    LavaUserData& saved = lava().saved();
    if (!runtime->roundIsValid()) {
        if (runtime->secondsLeftInCooldown() < 0 && !saved.isPopupShowed()) {
            runtime->startupPageWanted = true;
            runtime->delegate->needUpdateForPopUp(false);
        }
        return;
    }
    // A win whose page was left standing until the time was up still counts. Only the first level after the end can be one.
    const bool isLate = runtime->isRoundTimeout();
    // Take a round that started at 1000 and lasts 600, so that it ends at 1600. A level finished
    // at 1700 counts if the last progress was at 1500. It moves that stamp to 1700, and the next
    // late level is turned away.
    const Stamp end = saved.getTSActivated() + runtime->conf->getDurOfRound();
    if (lava().isDecided() || (isLate && saved.getTS4LastProgress() > end))
        return;
    // A lost level raises the stage too, so the bots are drawn for the pillar that the player
    // misses. The stage must be set first, because the next call reads it.
    saved.setCurrentStage(saved.getCurrentStage() + 1);
    lava().updateBots2NextStage();
    if (!won) {
        saved.setFailed(true);
        runtime->report(statOfLavaFailed, 0);
    } else if (saved.getCurrentStage() >= runtime->conf->getStagesCnt()) {
        saved.setWon(true);
        runtime->report(statOfLavaWon, 0);
    }
    if (lava().isDecided() || !isLate) // Closing the page of a late race ends it, so checkIfNeedPopupDetailPg() decides then.
        wantDetailPage();
}

bool LavaSystem::hasRewardUnlock(int levelId)
{
    // Looks one level ahead: with five stages this turns true once four are finished.
    return wouldCountLevel(levelId) && !runtime->isRoundTimeout() && !runtime->userData->isFailed()
        && lava().saved().getCurrentStage() + 1 >= runtime->conf->getStagesCnt();
}

void LavaSystem::wantDetailPage()
{
    // The flag is set before the delegate is told, so that it is in place if the delegate looks at
    // once.
    runtime->detailPageWanted = true;
    runtime->delegate->needUpdateForPopUp(false);
}

}
