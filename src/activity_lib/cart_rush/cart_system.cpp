#include "src/activity_lib/cart_rush/cart_system.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/store/batch.h"
#include "src/activity_lib/cart_rush/cart_runtime.h"
#include "src/activity_lib/pages/base_entry.h"

namespace actlib {

ShoppingCartRushSystem* ShoppingCartRushSystem::create(const std::string& path)
{
    return assemble<ShoppingCartRushSystem, ShoppingCartCtlRuntime, ShoppingCartConf, ShoppingCartUserData>(path);
}

void ShoppingCartRushSystem::init(bool entryOnLeft)
{
    ALBaseSystem::init(entryOnLeft);
    if (isActive() && runtime->roundIsValid() && !participated() && runtime->secondsLeftInRound() <= 0) {
        runtime->endRound(getTSActivated() + runtime->conf->getDurOfRound());
        removeEntry();
    }
    // Only its page ends a lost race, and without the entry that page must come by itself.
    if (race().raceOver && !race().playerFinished) {
        removeEntry();
        wantResultPage();
    }
    watchJoinDeadline();
}

void ShoppingCartRushSystem::levelFinished(int levelId, bool won, bool, const Collected& collected)
{
    if (!runtime->delegate || !participated())
        return;
    if (!runtime->roundIsValid())
        return ALBaseSystem::levelFinished(levelId, won, false, collected);

    const kv::Batch together;
    if (!race().raceOver) {
        ALBaseSystem::levelFinished(levelId, won, false, collected);
        if (won)
            runtime->userData->someResourcesGot(1);
        race().checkBots();
    }
    if (race().raceOver && !runtime->userData->isClaimPagePoped())
        wantResultPage();
    race().calculatePlayerRank();
}

void ShoppingCartRushSystem::showEfxWhileCollectingRes(int count, bool doubled, Done done)
{
    if (!participated() || !isActive() || !runtime->entry)
        return callIfSet(done);
    race().checkBots();
    runtime->entry->showCollectAnim(count, doubled, vestra::guard(this, [this, done] { doAfterResCollected(done); }));
}

bool ShoppingCartRushSystem::hasRewardUnlock(int levelId)
{
    constexpr int prizes = 3;
    return runtime->conf->getLvid2Activate() <= levelId && participated() && !hasFinished()
        && runtime->userData->getCntResourcesGot() >= finishLine - 1 && countFinishedBots(race().lanes()) < prizes;
}

void ShoppingCartRushSystem::showActivityAtPlayGameBanner(vestra::Node* parent)
{
    constexpr RaceBanner::Look look { .file = "赛车竞赛活动_弹窗底部模块.quendo",
        .placeFile = "赛车竞赛活动_弹窗底部模块_角色信息.quendo",
        .anchorPrefix = "角色定位点_",
        .refreshDelay = 0 };
    if (!banner)
        banner.emplace(*runtime, look);
    banner->show(parent);
}

// Ends a race that the player has not joined in time. The next one may have opened by then, so the end is dated back to its own.
void ShoppingCartRushSystem::watchJoinDeadline()
{
    constexpr const char* key = "购物车冲刺倒计时";
    vestra::Scheduler* scheduler = vestra::Director::getInstance()->getScheduler();
    const auto tick = [this, scheduler](float) {
        if (participated())
            return scheduler->unschedule(key, this);
        const int length = runtime->conf->getDurOfRound();
        if (runtime->userData->getTSCycleStarted() <= 0 || race().secondsSinceOpening() < length)
            return;
        if (isActive())
            runtime->endRound(runtime->userData->getTSCycleStarted() + length);
        removeEntry();
        clearActivityBanner();
        scheduler->unschedule(key, this);
    };
    scheduler->schedule(tick, this, 1, false, key);
}

void ShoppingCartRushSystem::wantResultPage()
{
    runtime->detailPageWanted = true;
    runtime->delegate->needUpdateForPopUp(false);
    runtime->userData->setClaimPagePoped();
}

ShoppingCartCtlRuntime& ShoppingCartRushSystem::race() const { return ShoppingCartCtlRuntime::of(*runtime); }

}
