/*
 * Implements the analytics and statistics interfaces on top of the SDK and registers the two
 * services with the FeatureLocator. Both classes override every method of their interface, so the
 * interfaces' own bodies do not run for them. They hold no data: each call goes on to the SDK at
 * once.
 */
#include "src/marbo_proj/ads/sdk_reports.h"

#include "platform/base/singleton.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/tarvik_sdk/analytics/ga_game_custom.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/statistics/level_statistics.h"

namespace z5 {

namespace {

// The overrides are private, so they can be reached only through IAnalyticsService.
class SdkAnalytics final : public IAnalyticsService {
    using Events = ga_game::GAGameCustom;

    void onRVReward(int level, int price, const std::string& productId) override { Events::onRVReward(level, price, productId); }
    void onIAP(int level, const std::string& productId, float dollars) override { Events::onIAP(level, productId, dollars); }
    void onRoomTaskEnd(const std::string& taskId, int level, int roomId, int dayId, int haveStar) override
    {
        Events::onRoomTaskEnd(taskId, level, roomId, dayId, haveStar);
    }
    void onGotSkin(int level, int coins, int price, int item) override { Events::onGotSkin(level, coins, price, item); }
    void onRelive(int level, int byType, int reliveType) override { Events::onRelive(level, byType, reliveType); }
};

class SdkStatistics final : public IStatisticsService {
    // Asked for anew by each call, so creating or registering this service does not touch the
    // daily report.
    static gtuser2::GTUser& daily() { return *gtuser2::GTUser::getInstance(); }

    void customInt(int index, int value) override { daily().customInt(index, value); }
    void setCustomInt(int index, int value) override { daily().setCustomInt(index, value); }
    void userAlterGem(int coins) override { daily().userAlterGem(coins); }
    void updatePropNum(int placement, int item, int count, int level, const Items& linked) override
    {
        daily().updatePropNum(placement, item, count, level, linked, 0, 0);
    }
    void purchase(int placement, int serial, float dollars, int level, const Items& linked) override
    {
        daily().purchase(placement, serial, dollars, level, linked, 0, 0);
    }
    void pauseDailyReport() override { daily().onPause(); }
    void resumeDailyReport() override { daily().onResume(); }

    void levelStart(int group, int level) override
    {
        TarvikLevelStatistics::getInstance()->levelStart_statistics(group, level, true);
    }

    // Sends one result to two places, the level statistics and the replay upload. With `first` 12
    // and `second` 3, a finished level has the counter 12 and the replay numbers 12 and 3. A
    // failed one has the counter 0, yet the same replay numbers.
    void levelEnd(const LevelEndReport& report) override
    {
        // In the order of LevelEndReport::Kind.
        constexpr LEVEL_STATE states[] = { LEVEL_STATE::Fail, LEVEL_STATE::Finish, LEVEL_STATE::Quit, LEVEL_STATE::Replay };
        // `kind` serves as the index into `states`, so a new kind needs its state at the same
        // position, or the lookup picks a wrong one or runs past the end.
        TarvikLevelStatistics::getInstance()->levelEvent({
            .levelType = report.group,
            .level = report.level,
            .state = states[static_cast<size_t>(report.kind)],
            .counters = { report.kind == LevelEndReport::Kind::finish ? report.first : 0 },
            .record = report.text,
            .values = report.properties,
            .tellsMediation = true,
        });
        TarvikLevelStatistics::statistics_uploadReplay(
            report.group, report.level, static_cast<REPLAY_STATE>(report.kind), report.text, { report.first, report.second });
    }
};

// The lookup goes by interface, not by class, so a different implementation also counts as
// present. The singleton is asked for only when the place is free.
template <typename Interface, typename Service> void registerUnlessPresent()
{
    if (!FeatureLocator::getInstance()->getFeature<Interface>())
        FeatureLocator::getInstance()->addFeature<Interface>(os::singleton<Service>());
}

}

// The two interfaces are checked separately. A test that registers just its own statistics still
// gets the SDK's analytics.
void registerSdkReports()
{
    registerUnlessPresent<IAnalyticsService, SdkAnalytics>();
    registerUnlessPresent<IStatisticsService, SdkStatistics>();
}

}
