/*
 * Leads a win from the cheer through the success page and a possible chest to one settlement. The
 * step decides which events count: the buttons work only while choosing, and a chest level must
 * first pass through its unlocking and opening. Both buttons end in collect(), which fixes the
 * coins, plays an animation and lets finishAfter() report to the delegate. Callbacks guarded by
 * thisWin lapse when the win ends.
 */
#include "src/marbo_game/phases/succeed/succeed_system.h"

#include "platform/engine/scene/node.h"

namespace z5 {

namespace {

constexpr float waitAfterCollecting = 1, waitAfterFlight = 1.1f;
constexpr const char* videoPatienceKey = "SucceedSystem_videoPatience";

}

// --- The screens ------------------------------------------------------------------------------------------------------

void SucceedSystem::createSuccFeedback()
{
    // Cuts off callbacks that are still under way from the win before.
    thisWin.end();
    // Kept now, because the delegate's level number rises before the page is used.
    level = delegate.getLevelID();
    // The page waits for the next frame, in which the host has told whether a reward waits at home.
    if (delegate.getVariants().cheersOnSucceedPage())
        return vestra::runOnEngineThread(thisWin.guard([this] { createSuccGetReward(); }));

    auto showPage = [this] {
        createSuccGetReward();
        cheer.close();
    };
    cheer = kivutils::ScriptScene::openOnce(parent.get(), "JRQ_成功模块_界面_胜利反馈.quendo", { { "胜利反馈结束", showPage } });
    cheer.run("胜利反馈进入");
}

void SucceedSystem::createSuccGetReward()
{
    const PhaseVariants variants = delegate.getVariants();
    if (variants.isSucceedPageADEnable)
        delegate.reportAdOpportunity();
    // On a chest level the buttons do nothing until the opening animation has ended.
    step = isChestLevel(level) ? Step::chestLocked : Step::choosing;
    page.open(parent.get(), level, hasRewardAtHome || isRatingDue(level),
        {
            { "宝箱解锁动画播放完毕", [this] { openChest(); } },
            { "宝箱开启动画播放完毕",
                [this] {
                    if (step == Step::chestOpening)
                        step = Step::choosing;
                } },
            { "完成按钮点击", [this] { onClickHomeButton(); } },
            { "继续按钮点击", [this] { onClickHomeButton(); } },
            { "广告完成按钮点击", [this] { onClickAdButton(); } },
        });
    if (variants.multipliesWithoutAd()) {
        resourceBar.create(parent.get(), false);
        resourceBar.enter();
    }
}

void SucceedSystem::openChest()
{
    // The reward is granted on this path, so a repeated animation event must not pass.
    if (step != Step::chestLocked)
        return;
    step = Step::chestOpening;
    page.openChest();

    const bool barStays = delegate.getVariants().multipliesWithoutAd();
    // Does nothing if the page has already opened the bar. It must come before coinPosition(),
    // which is known only once the bar exists.
    resourceBar.create(parent.get(), !barStays);
    delegate.showRewardCollectAni({
        .coinTarget = resourceBar.coinPosition(),
        .boosterTarget = page.buttonPosition(),
        .onStart = thisWin.guard([this, barStays] {
            if (!barStays)
                resourceBar.enter();
        }),
        .onCoinArrival = thisWin.guard([this] { resourceBar.collectCoin(); }),
        .onEnd = thisWin.guard([this, barStays] {
            resourceBar.collectCoins(delegate.getCoinCount());
            if (!barStays)
                resourceBar.leave();
        }),
    });
}

// --- The settlement ---------------------------------------------------------------------------------------------------

void SucceedSystem::onClickHomeButton()
{
    if (step != Step::choosing)
        return;
    // Stopped before collect() reads the multiplier, so that the player gets the zone that was on
    // show.
    page.stopPointer();
    delegate.showCollectNormalCoinAD();
    collect(false);
}

void SucceedSystem::onClickAdButton()
{
    if (step != Step::choosing)
        return;
    if (delegate.getVariants().multipliesWithoutAd()) {
        page.stopPointer();
        delegate.showCollectNormalCoinAD();
        return collect(true);
    }
    if (!delegate.isHaveDoubleCoinAD())
        return page.createNotify();

    page.stopPointer();
    step = Step::waitingForVideo;
    // A timer left from an earlier try would cut this wait short.
    parent->unschedule(videoPatienceKey);
    // If no answer comes in time, the buttons work again. A reward that arrives later still
    // counts, unless something has been collected by then.
    parent->scheduleOnce(thisWin.guard([this](float) { stopWaitingForVideo(); }), videoPatience, videoPatienceKey);
    auto explain = [this] {
        // Once the patience has run out, the player is choosing again and gets no late notice.
        if (step == Step::waitingForVideo)
            page.createNotify();
        stopWaitingForVideo();
    };
    delegate.showCollectDoubleCoinAD(thisWin.guard([this] { collect(true); }), thisWin.guard(explain));
}

void SucceedSystem::stopWaitingForVideo()
{
    if (step == Step::waitingForVideo)
        step = Step::choosing;
}

void SucceedSystem::collect(bool doubled)
{
    // The first caller wins. A video reward that comes after a click on the home button therefore
    // pays nothing more.
    if (std::exchange(step, Step::collected) == Step::collected)
        return;
    const bool multipliesForFree = delegate.getVariants().multipliesWithoutAd();
    // For a base of 60 and a multiplier of 5, a doubled win pays 300. An undoubled one pays 60, or
    // 300 where multiplying needs no ad. The settlement names the multiplier 5 in each case.
    const int coins = delegate.getCollectCoins() * (doubled || multipliesForFree ? page.multiplier() : 1);
    const Settlement settlement { .coins = coins, .multiplier = page.multiplier(), .isDoubled = doubled };
    if (doubled || !multipliesForFree) {
        page.createCoinCollectAni(coins, doubled);
        return finishAfter(waitAfterCollecting, settlement);
    }
    page.createCoinFlyAni(coins, resourceBar.coinPosition(), [this, settlement] {
        // The settlement reaches the host only in onFinished(), so its coins are added here for
        // display.
        resourceBar.collectCoins(delegate.getCoinCount() + settlement.coins);
        finishAfter(waitAfterFlight, settlement);
    });
}

void SucceedSystem::finishAfter(float seconds, const Settlement& settlement)
{
    page.closeAfter(seconds, [this, settlement] {
        // Ended before the delegate is told, so that no late callback of this win reaches into
        // what follows.
        thisWin.end();
        delegate.onFinished(settlement);
        resourceBar.leaveWithin(SuccessPage::fadeSeconds);
    });
}

}
