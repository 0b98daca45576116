/*
 * Settles finished levels and frees resources when the main tabs are left. Both level handlers
 * check the outcome flags and meet in onGameOver, which reports to the daily tasks, books the
 * coins and then saves.
 */
#include "src/marbo_proj/activity/activity_adapter.h"

#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/services/res_tool.h"

namespace z5 {

void z5ActvityAdapter::onTabChange(z5NavTabType, z5NavTabType to)
{
    // `none` means that no tab is showing any more; a change between tabs releases nothing.
    if (to == z5NavTabType::none)
        z5ResTool::getInstance()->releaseRes(z5ResPlace::all);
}

void z5ActvityAdapter::onGameFailOrBreak(const z5GamePlayData& playData)
{
    if (playData.isFail || playData.isBreak)
        onGameOver(playData);
}

void z5ActvityAdapter::onGameSucceed(const z5GamePlayData& playData)
{
    if (playData.isSucceed)
        onGameOver(playData);
}

void z5ActvityAdapter::onGameOver(const z5GamePlayData& playData)
{
    sendEventForDailyTask(z5GameTaskEventID::winStreak, playData.winStreakCount);
    if (playData.isSucceed) {
        sendEventForDailyTask(z5GameTaskEventID::levelWon, 1);
        sendEventForDailyTask(z5GameTaskEventID::starsCollected, playData.collected(StashElemType::star));
    }
    // Coins are added for every outcome, and before the save so that it includes them.
    feature<ICoinFeature>().addCoin(playData.settleCoins, playData.coinPlacement(), false);
    z5DataCenter::getInstance()->saveDataNoDelay(); // What the player has taken survives a kill in this very frame.
}

}
