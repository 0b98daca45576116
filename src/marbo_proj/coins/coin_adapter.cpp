/*
 * Joins the coin record and its bar to the rest of the application. prepareData must run first,
 * because addCoin writes through the pointer that it sets. A changed balance comes back from the
 * record through onCoinChange and goes out on the event bus. After a won level a task lets the
 * coins fly to the bar, which alters only the display.
 */
#include "src/marbo_proj/coins/coin_adapter.h"

#include "src/marbo_proj/ads/game_tarvik_tool.h"
#include "src/marbo_proj/features/events.h"

namespace z5 {

namespace {

constexpr int coinsOfNewPlayer = 1000;

// Counts purchases, not coins: a revive for 900 coins adds 1, the same as one for 100.
void countSpending(z5GameEventPlacement placement)
{
    switch (placement) {
        using enum z5GameEventPlacement;
    case spaceRevive:
    case timeRevive:
    case spaceReviveAgain:
    case timeReviveAgain:
    case container: return z5TarvikTool::getInstance()->addCustomInt(CustomInt::reviveSpends, 1);
    case beforeLevel:
    case inLevel: return z5TarvikTool::getInstance()->addCustomInt(CustomInt::boostersBought, 1);
    default: return;
    }
}

}

void z5CoinAdapter::prepareData()
{
    balance = coins.getDataInterface(this);
    z5DataCenter::getInstance()->coinData = balance;
    // Registered after the balance is set, so a caller that finds this object can already book
    // coins.
    FeatureLocator::getInstance()->addFeature<ICoinFeature>(this);
}

void z5CoinAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    // Other tabs leave the bar as it is; only leaving for no tab at all removes it.
    if (to == z5NavTabType::home)
        coins.showCoinSystem();
    else if (to == z5NavTabType::none)
        coins.destoryCoinSystem();
}

void z5CoinAdapter::addCoin(int count, z5GameEventPlacement placement, bool byVideo)
{
    balance->addCoin(count);
    z5TarvikTool::getInstance()->sendGameCoinInfo(count);
    z5TarvikTool::EventItems paidWith;
    if (byVideo)
        paidWith[z5GameEventItem::video] = -1;
    reportItemChange(placement, z5GameAssetType::coin, count, paidWith);

    // A count of 0 is reported above but moves no daily task or counter.
    if (count > 0) {
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID::coinsGained, count);
    } else if (count < 0) {
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID::coinsSpent, count);
        countSpending(placement);
    }
}

void z5CoinAdapter::applicationDidLaunch()
{
    if (coins.checkAndDonate())
        addCoin(coinsOfNewPlayer, z5GameEventPlacement::firstLaunchGift, false);
}

std::optional<Task> z5CoinAdapter::createTaskWhenGameQuit(const z5GamePlayData& playData)
{
    // The play data is captured by copy, as the task may run after the caller's reference is gone.
    return Task::create("主页结算任务链_飞金币动画", lifetime.guard([this, playData](TaskPtr* task) {
        if (playData.isFail || playData.isBreak)
            task->finishCurrentTask("主页结算任务链_金币飞行动画不播放");
        else
            flyInWinCoins(playData.settleCoins, *task);
    }));
}

void z5CoinAdapter::onCoinChange(int oldCoin, int newCoin)
{
    EventBus::getInstance()->trigger(UserDataEvent::CoinChange { oldCoin, newCoin });
}

// The settlement has booked these coins. Only the bar waits for them, so a kill during the flight loses nothing.
void z5CoinAdapter::flyInWinCoins(int count, TaskPtr task)
{
    // Held back before the flight starts: with a balance of 150 and a count of 50, the bar shows
    // 100 until they land. The plain main tab calls done inside flyCoin, so the order matters.
    addCoinsInFlight(count);
    feature<IMainTabFeature>().flyCoin({
        .start = feature<IGamePlayFeature>().getStartGameButtonWorldPos(),
        .count = count,
        .done = lifetime.guard([this, count, task] {
            addCoinsInFlight(-count);
            task.finishCurrentTask("主页结算任务链_金币飞行动画结束");
        }),
    });
}

}
