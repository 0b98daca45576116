// How long, and on which days, the player has played. Day 0 is that of the first launch.
#include "platform/base/clock.h"
#include "platform/base/device.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/daily_report/local_event_log.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/conditions/kinds.h"
#include "src/tarvik_sdk/value_events/event_data.h"

#include <algorithm>
#include <cmath>

namespace ad::event {

namespace {

const GameTimeDataMonitor& monitor() { return *GameTimeDataMonitor::getInstance(); }

const gtuser2::GTUser& dailyReport() { return *gtuser2::GTUser::getInstance(); }

int secondsPlayed() { return data().common().totalPlaySeconds; }

// The days from "start" to "end", both included.
struct DayRange {
    // A missing "end" becomes -1, so a range that starts on day 0 or later is then empty.
    DayRange(const Parameters& parameters, int missingStart, const char* complaint = "参数非法! 开始日期不可以大于结束日期.")
        : start(parameters.integer("start", missingStart))
        , end(parameters.integer("end", -1))
    {
        SDK_ASSERT(start <= end, complaint);
    }

    bool isSound() const { return start >= 0 && start <= end; }
    // Days 2 to 5 give 4. The sum is made in 64 bits, since a range from 0 to the largest int has
    // one day more than an int can hold.
    int64_t length() const { return std::max<int64_t>(0, int64_t { end } - start + 1); }

    // The file may name a huge range. All days that no history can reach give the same answer, so only one of them is tested.
    int64_t count(const std::function<bool(int day)>& test) const
    {
        constexpr int latestDay = 9999;
        // `outside` starts as the whole length and loses one for each day tested, which leaves the
        // days below 0 or above latestDay. For 9998 to 10003 the loop tests two days and leaves 4.
        int64_t passed = 0, outside = length();
        for (int day = std::max(start, 0); day <= std::min(end, latestDay); ++day, --outside)
            passed += test(day);
        // Day -1 answers for all the days left over, so they pass together or not at all. A test
        // given to count() must therefore accept -1.
        return passed + (outside > 0 && test(-1) ? outside : 0);
    }

    int start, end;
};

double scaledSeconds(const Parameters& parameters, int missingMinutes)
{
    // The scaled minutes are cut to whole ones before they become seconds: a "coef" of 0.5 and a
    // "value" of 25 give 12.5, then 12, then 720.
    return std::trunc(parameters.number("coef", 1, Parameters::Optional) * parameters.integer("value", missingMinutes)) * 60.0;
}

template <typename Table>
std::optional<Table> usedTable(const Parameters& parameters, const std::map<std::string, Table>& tables, const char* kind)
{
    // Without the name the result is an empty optional, which makes the callers' conditions fail.
    // An empty table is different, because all_of() over it holds. The table is copied when the
    // condition is built.
    const std::string name = parameters.text("usedConfig");
    if (!parameters.has("usedConfig"))
        return {};
    SDK_ASSERT(tables.contains(name), std::string("不存在的 ") + kind + " key!");
    return tarvik::valueOr(tables, name);
}

AWECondition firstDayPlayTimeOver20(const Parameters&)
{
    // The stored record is read once, and if it is set, the play time is no longer asked for.
    // Otherwise day 0 needs 1200 seconds.
    const bool wasRecorded = userDefaults().getIntegerForKey("isHaveEventRecordForFirstDay20Mins") > 0;
    return holdsIf([=] { return wasRecorded || monitor().getPlayTimeInDaySec(0, false) >= 20 * 60; });
}

AWECondition playTimeMins(const Parameters& parameters)
{
    return comparison(parameters, scaledSeconds(parameters, -999), secondsPlayed);
}

AWECondition averageDailyTime(const Parameters& parameters)
{
    return comparisonUnlessNegative(parameters, scaledSeconds(parameters, -1), [] {
        // Avoids a division by zero before any login day is counted. The average is in whole
        // seconds: 3700 over 3 days gives 1233.
        const int days = monitor().getTotalLoginDays(true);
        return days > 0 ? secondsPlayed() / days : 0;
    });
}

// Holds when the figure of at least so many days passes the comparison.
AWECondition onSomeDays(const Parameters& parameters, DayRange days, int least, std::function<int(int day)> figure)
{
    // Operator and value are read once, the figure of each day at every question. A `least` of 0
    // or below holds even for an empty range.
    return holdsIf([=, relation = parameters.relation(), value = parameters.integer("value", 999)] {
        return days.count([&](int day) { return compare(relation, figure(day), value); }) >= least;
    });
}

AWECondition anyDayPlayTime(const Parameters& parameters)
{
    const bool isUtc = parameters.flag("isUTC", true, Parameters::Optional);
    // The figure is in whole minutes, so 119 seconds count as 1. The flag chooses the source too:
    // the monitor for UTC days, the daily report for the others.
    return onSomeDays(parameters, DayRange(parameters, 999, "开始日期不可以大于结束日期"),
        parameters.integer("count", 1, Parameters::Optional),
        [=](int day) { return (isUtc ? monitor().getPlayTimeInDaySec(day, true) : dailyReport().getSomeDayGameTime(day)) / 60; });
}

AWECondition anyDayGTUseCount(const Parameters& parameters)
{
    return onSomeDays(parameters, DayRange(parameters, 999), parameters.integer("day_count", 1),
        [](int day) { return dailyReport().getSomeDayUseCount(day); });
}

AWECondition specificDayMinPlayMinutes(const Parameters& parameters)
{
    const auto minutesByDay = usedTable(parameters, data()._specificDayMinPlayMinutesConfigs, "specificDayMinPlayMinutes");
    // Every day in the table must reach its own minutes; one that falls short fails the condition.
    const auto isReached
        = [](const auto& entry) { return monitor().getPlayTimeInDaySec(entry.first, true) / 60 >= entry.second; };
    return holdsIf([=] { return minutesByDay && std::ranges::all_of(*minutesByDay, isReached); });
}

AWECondition playTimeRatioOfDay1(const Parameters& parameters)
{
    const auto shareByDay = usedTable(parameters, data()._playTimeRatioOfDay1Configs, "playTimeRatioOfDay1");
    return holdsIf([=] { return shareByDay && reachesShareOfPlayTime(*shareByDay, monitor().getPlayTimeInDaySec(1, false)); });
}

AWECondition timeInterval(const Parameters& parameters)
{
    // A missing "key" reads as -1, and the condition then never holds.
    const int key = parameters.integer("key", -1);
    _checkKeyisExist(parameters.named.conditionTimeKeys, key);
    if (key < 0)
        return neverHolds();
    // Compares seconds of play, not of the clock. A "value" of 5 becomes 300, and with 1500
    // seconds played and a stored stamp of 1100 the figure is 400. A negative "value" stays
    // negative after the scaling and so still switches the condition off.
    return comparisonUnlessNegative(parameters, parameters.integer("value", -1) * 60.0,
        [=] { return static_cast<double>(secondsPlayed()) - data().getLastTimeStampSec(key); });
}

AWECondition timeLimit(const Parameters& parameters)
{
    // Without a "unit" the value is in minutes; 2 with "hour" becomes 120.
    const int minutesOfUnit
        = parameters.choice<int>("unit", { { "hour", 60 } }, "【AWE】无法识别的单位", Parameters::Optional).value_or(1);
    // Every other time type counts from the first launch.
    const bool isSinceInstall = parameters.timeType() == TimeType::UTC_INSTALL;
    return comparison(parameters, static_cast<double>(parameters.integer("value", -1)) * minutesOfUnit, [=] {
        TarvikFile* file = TarvikFile::getInstance();
        return (os::clock::wholeSeconds() - (isSinceInstall ? file->getFirstInstallTime() : file->getFirstLaunchSec())) / 60;
    });
}

AWECondition loginAndPlayOnce(const Parameters& parameters)
{
    return holdsIf([days = DayRange(parameters, -1)] {
        // The range must be checked first: a reversed one has length 0, and 0 passed days would
        // equal it. Days 0 to 2 hold only if all three pass.
        return days.isSound() && days.count([](int day) { return dailyReport().isOneDayUserLoginAndPlay(day); }) == days.length();
    });
}

AWECondition loginInRange(const Parameters& parameters)
{
    const DayRange days(parameters, -1);
    // Refused here, since a count of 0 from a bad range could still pass some comparisons.
    if (!days.isSound())
        return neverHolds();
    return comparison(parameters, parameters.integer("count", -1),
        [=] { return days.count([](int day) { return monitor().isLoginDayUTC(day); }); });
}

AWECondition todayInRange(const Parameters& parameters)
{
    return holdsIf([days = DayRange(parameters, -1), type = parameters.timeType()] {
        // Worked out at each question, so the answer can change when a new day begins during a
        // run. Both ends count: 3 to 5 holds on days 3, 4 and 5.
        const int today = getUserDays(type);
        return days.isSound() && today >= days.start && today <= days.end;
    });
}

AWECondition totalLoginDay(const Parameters& parameters)
{
    return comparisonUnlessNegative(
        parameters, parameters.integer("value", -1), [] { return monitor().getTotalLoginDays(true); });
}

float loginDayRate()
{
    // A float, so that the division keeps its fraction: 3 login days on day 4 give 0.75. Day 0
    // would divide by zero and counts as a full rate.
    const float days = getUserDays(TimeType::LOCAL);
    return days == 0 ? 1 : monitor().getTotalLoginDays(false) / days;
}

AWECondition gtLoginCount(const Parameters& parameters)
{
    return comparison(parameters, parameters.integer("value", -1), [hours = parameters.integer("hour", -1)] {
        // The limit is a moment after the first launch: 24 hours add 86400 seconds. The product is
        // a double, so a large "hour" does not overflow an int before toInt().
        const int until = os::toInt(TarvikFile::getInstance()->getFirstLaunchSec() + hours * 3600.0);
        return db::LocalEventLogDB::getInstance()->countGTLogin(until);
    });
}

}

ConditionKinds playTimeConditions()
{
    // Entries made with comparesWhole() or comparesFraction() need only a "value" and an operator;
    // the others read further fields themselves.
    return {
        { "firstDayPlayTime", comparesWhole(-999, [] { return monitor().getPlayTimeInDaySec(0, false) / 60; }) },
        { "firstDayPlayTimeOver20", firstDayPlayTimeOver20 },
        { "todayPlayTime", comparesWhole(999, [] { return monitor().getTodayPlayTimeSecUTC() / 60; }) },
        { "playTimeMins", playTimeMins },
        { "averageDailyTime", averageDailyTime },
        { "anyDayPlayTime", anyDayPlayTime },
        { "specificDayMinPlayMinutes", specificDayMinPlayMinutes },
        { "playTimeRatioOfDay1", playTimeRatioOfDay1 },
        { "timeInterval", timeInterval },
        { "timeLimit", timeLimit },
        { "loginAndPlayOnce", loginAndPlayOnce },
        { "loginInRange", loginInRange },
        { "todayInRange", todayInRange },
        { "totalLoginDay", totalLoginDay },
        { "loginDayRate", comparesFraction(-1, loginDayRate) },
        { "gtLoginCount", gtLoginCount },
        { "anyDayGTUseCount", anyDayGTUseCount },
    };
}

}
