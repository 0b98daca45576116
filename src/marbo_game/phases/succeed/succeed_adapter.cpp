/*
 * Keeps the result of the last win and uses it from the first screen to the settlement. Tutorial
 * wins before the last lesson skip the screens and start the next level. Otherwise the system runs
 * the screens, and onFinished() completes the result, gives it to the host and leaves the level.
 */
#include "src/marbo_game/phases/succeed/succeed_adapter.h"

#include "platform/engine/action/scheduler.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"

namespace z5 {

void z5GameSucceedAdapter::onSucceed(const z5GameOverParams& over)
{
    // Stored first, because isWithinTutorial() reads it. With three lessons, wins of levels 1 and
    // 2 show no screens, but a win of level 3 does.
    lastWin = over;
    if (!isWithinTutorial())
        system.createSuccFeedback();
}

void z5GameSucceedAdapter::setHasReward(int indicator)
{
    // The full number is kept for the choice of the next level; the page learns only whether it is
    // exactly 1.
    rewardIndicator = indicator;
    system.setHasReward(indicator == 1);
}

void z5GameSucceedAdapter::onDidSucceed()
{
    if (isWithinTutorial())
        protocol().loadingBeforeStartGame(LevelStart::atOnce);
}

void z5GameSucceedAdapter::showRewardCollectAni(const ChestFlight& flight)
{
    // The level has already risen by now, so this is the level after the one that was won.
    const ChestReward chest = drawChestReward(getLevelID());
    std::vector<z5CollectRewardParams> rewards { { z5GameAssetType::coin, chest.coins, flight.coinTarget,
        flight.onCoinArrival } };
    if (chest.booster != z5GameAssetType::none)
        rewards.push_back({ chest.booster, 1, flight.boosterTarget, {} });
    auto claimed = [onStart = flight.onStart](bool) { onStart(); };
    host().showRewardCollectAni(z5GameEventPlacement::successChest, popupLayer(), rewards, claimed, flight.onEnd, {});
}

void z5GameSucceedAdapter::showCollectNormalCoinAD()
{
    if (getLevelID() > params.interAdOpenLevel && !host().isNoADs())
        host().showInterAD(z5GameADType::before, {}, {});
}

void z5GameSucceedAdapter::showCollectDoubleCoinAD(Done onReward, Done onNoReward)
{
    // A failed video and a missing one both end in onNoReward, so the waiting page gets an answer
    // either way.
    host().tryShowVideoAD(z5GameADType::rewardBefore, std::move(onReward), onNoReward, onNoReward);
}

void z5GameSucceedAdapter::onFinished(const Settlement& settlement)
{
    CollectedElements collected = protocol().getElemNums();
    // Only these two are read anew; the other elements keep the counts that came with the win.
    for (const StashElemType type : { StashElemType::star, StashElemType::goldSheet })
        lastWin.collectedElements[type] = collected[type];
    lastWin.rewardCoins = settlement.coins;
    lastWin.isDoubleReward = settlement.isDoubled;
    // The result must be complete before this call, since the host settles from it.
    saveTogether([this] { host().onSucceedModuleSettled(lastWin); });

    // The next level waits for the next frame: to settle a win and to build a board is too much for one.
    const WinOutcome win { lastWin.levelID, rewardIndicator, settlement.multiplier, settlement.isDoubled };
    const bool startsAtOnce = startsNextLevelAtOnce(KivABTest::getInstance()->getHowToEnterNextLevel(), win);
    vestra::runOnEngineThread(life.guard([this, startsAtOnce] { protocol().loadingBeforeQuitGame(startsAtOnce); }));
}

}
