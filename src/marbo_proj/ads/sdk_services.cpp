/*
 * Gives the analytics and statistics interfaces default bodies that forward to the SDK. Game
 * events go to GAGameCustom, counters and item changes to the daily report of GTUser, and level
 * starts and ends to TarvikLevelStatistics. Nothing is kept between calls. A subclass may override
 * a part of the methods, and whatever it leaves alone still reaches the SDK.
 */
#include "src/marbo_proj/ads/sdk_services.h"

#include "src/tarvik_sdk/analytics/ga_game_custom.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/statistics/level_statistics.h"

namespace z5 {

using ga_game::GAGameCustom;
using gtuser2::GTUser;

void IAnalyticsService::onRVReward(int level, int price, const std::string& productId)
{
    GAGameCustom::onRVReward(level, price, productId);
}

void IAnalyticsService::onIAP(int level, const std::string& productId, float dollars)
{
    GAGameCustom::onIAP(level, productId, dollars);
}

void IAnalyticsService::onRoomTaskEnd(const std::string& taskId, int level, int roomId, int dayId, int haveStar)
{
    GAGameCustom::onRoomTaskEnd(taskId, level, roomId, dayId, haveStar);
}

void IAnalyticsService::onGotSkin(int level, int coins, int price, int item)
{
    GAGameCustom::onGotSkin(level, coins, price, item);
}

void IAnalyticsService::onRelive(int level, int byType, int reliveType) { GAGameCustom::onRelive(level, byType, reliveType); }

// --- The daily user report --------------------------------------------------------------------------------------------

void IStatisticsService::customInt(int index, int value) { GTUser::getInstance()->customInt(index, value); }

// Separate from customInt(), as the daily report has a call for each. The counters of z5TarvikTool
// go through customInt().
void IStatisticsService::setCustomInt(int index, int value) { GTUser::getInstance()->setCustomInt(index, value); }

void IStatisticsService::userAlterGem(int coins) { GTUser::getInstance()->userAlterGem(coins); }

// `linked` holds counts by item number, so callers with enum items convert them first, as
// z5TarvikTool does.
void IStatisticsService::updatePropNum(int placement, int item, int count, int level, const Items& linked)
{
    GTUser::getInstance()->updatePropNum(placement, item, count, level, linked, 0, 0);
}

void IStatisticsService::purchase(int placement, int serial, float dollars, int level, const Items& linked)
{
    GTUser::getInstance()->purchase(placement, serial, dollars, level, linked, 0, 0);
}

// Pausing affects the daily report alone, and the level statistics are not told.
void IStatisticsService::pauseDailyReport() { GTUser::getInstance()->onPause(); }

void IStatisticsService::resumeDailyReport() { GTUser::getInstance()->onResume(); }

// --- Levels -----------------------------------------------------------------------------------------------------------

void IStatisticsService::levelStart(int group, int level)
{
    TarvikLevelStatistics::getInstance()->levelStart_statistics(group, level, true);
}

// The level event goes first, then the replay entry, both built from the same report. If a player
// quits with the numbers 8 and 2, the event carries the state Quit and the counter 0, while the
// replay carries 8 and 2.
void IStatisticsService::levelEnd(const LevelEndReport& report)
{
    // In the order of LevelEndReport::Kind.
    constexpr LEVEL_STATE states[] = { LEVEL_STATE::Fail, LEVEL_STATE::Finish, LEVEL_STATE::Quit, LEVEL_STATE::Replay };
    TarvikLevelStatistics::getInstance()->levelEvent({
        .levelType = report.group,
        .level = report.level,
        .state = states[static_cast<size_t>(report.kind)],
        .counters = { report.kind == LevelEndReport::Kind::finish ? report.first : 0 },
        .record = report.text,
        .values = report.properties,
        .tellsMediation = true,
    });
    // The number of `kind` is passed on unchanged, so reordering LevelEndReport::Kind would alter
    // what is uploaded as well as the lookup in `states`.
    TarvikLevelStatistics::statistics_uploadReplay(
        report.group, report.level, static_cast<REPLAY_STATE>(report.kind), report.text, { report.first, report.second });
}

}
