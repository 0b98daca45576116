/*
 * Starts the daily task system from its config tables, asks it whether a finished level would earn
 * a reward, and passes claimed rewards on to the host.
 */
#include "src/marbo_proj/activities/adapters/daily_task_adapter.h"

#include "src/marbo_game/ab_test/kiv_ab_test.h"
#include "src/marbo_game/phases/succeed/succeed_rules.h"

namespace z5 {

bool DailyTaskNewAdapter::setUp()
{
    // The task pool is chosen once, here: version 2 takes table 2, and every other version takes
    // table 1.
    return tasks().setUp({
        .taskPoolFile = getDailyTaskVersion() == 2 ? "任务池子-表格 2.csv" : "任务池子-表格 1.csv",
        .dailyRewardFile = "每日奖励-表格 1.csv",
        .displayNameFile = "显示名称-表格 1.csv",
        .taskIconFile = "任务图标-表格 1.csv",
        .baseConfigFile = "每日任务活动配置.json",
        .delegate = this,
    });
}

bool DailyTaskNewAdapter::hasRewardUnlock(const ActivitySettleParam& result)
{
    // Only an answer of exactly 1 counts as an unlock.
    return tasks().hasRewardUnlock(baseCoins(z5GameHardType { result.hardType }), result.stars) == 1;
}

int DailyTaskNewAdapter::getDailyTaskVersion() { return KivABTest::getInstance()->getDailyTaskVersion(); }

void DailyTaskNewAdapter::onCollectSubTaskReward(const zq_daily::Rewards& rewards, vestra::Vec2 position, Done done)
{
    giveWithFlyingCoins(rewards, position, std::move(done));
}

void DailyTaskNewAdapter::onCollectBigReward(const std::map<std::string, int>& rewards, Done claimed, Done done)
{
    // The box page reports a bool that is dropped here, so `claimed` runs for true and false
    // alike.
    host().openBoxRewardCollect({ row.type, rewards, { [claimed](bool) { claimed(); }, std::move(done), {} } });
}

}
