/*
 * Spreads incoming worth over the loaded counters and keeps a separate record of the first days.
 * For each counter the worth is weighted, added to the total, cut to the counter's range and then
 * added to the unsent worth, which callers read, change or clear. The maps mirror stored values,
 * so clearing them loses no worth. Weights and ranges exist only in memory and have to be
 * configured again after clearAllKeysWhenRestart.
 */
#include "src/tarvik_sdk/value_events/counters/worth_counters.h"

#include "platform/base/device.h"
#include "platform/store/batch.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/counters/list_text.h"

#include <cmath>
#include <fmt/core.h>

namespace ad::event {

namespace {

constexpr char dailyWorthKey[] = "adwdu_daily_worth";
constexpr int lastDayOfFirstWeek = 6;
// Days count from 0. Day 7 is still recorded, but the weekly sums stop at day 6.
constexpr int lastRecordedDay = 7;

// The total of this counter also goes into the daily user report.
constexpr int watchedCounter = 393;
constexpr int slotOfWatchedCounter = 24;

std::string unsentWorthKey(int number) { return _getRenameIntKey("adwdu_213_oldTotal", number); }

std::string _getTotalSentWorthKey(int number) { return "adwedu_total_send_worth_" + std::to_string(number); }

std::string sentLevelKey(int number) { return "adwedu_sended_worth_level_" + std::to_string(number); }

}

std::string _getRenameIntKey(const std::string& base, int number)
{
    // Counter 6 gets the suffix 7, and no counter gets the suffix 1. Adding 1LL keeps the largest
    // int from overflowing.
    return number == 0 ? base : base + std::to_string(number + 1LL);
}

WorthCounters::WorthCounters()
{
    _copyWorthKeyToNewKeyWorkOnlyOnce(0, 6);
    string2Vector(_dailyWorthVector, userDefaults().getStringForKey(dailyWorthKey), '*');
}

void WorthCounters::initAllWorthKey(const std::set<int>& numbers)
{
    for (const int number : numbers) {
        // The call is made for its side effect: it loads the counter, which from then on takes
        // part in _addUserOldTotalWorth.
        if (number >= 0)
            counter(number);
    }
}

void WorthCounters::clearAllKeysWhenRestart()
{
    clearWorthKey();
    ranges.clear();
    _weights = {};
}

void WorthCounters::_addUserOldTotalWorth(float worth)
{
    for (auto& [number, one] : counters) {
        const float weighted = _weights._weightTheWorth(number, worth);
        // The range needs the total from before and after, so the old one is saved before the next
        // statement raises it. The total grows by the full weighted worth, even where the range
        // lets nothing through to the unsent worth.
        const float oldTotal = one.total;
        userDefaults().setFloatForKey(_getTotalSentWorthKey(number), one.total += weighted);
        if (number == watchedCounter)
            gtuser2::GTUser::getInstance()->setInternalCustomInt(slotOfWatchedCounter, os::toInt(one.total));
        setUnsent(number, one.unsent + _rangeByTotalSentWorth(number, weighted, oldTotal, one.total));
    }
    _updateDailyWorth(worth);
}

void WorthCounters::updataWorthMinusIntervalUSD(int number, float usd)
{
    // This is unsent minus usd times 1000, rounded once: 500 less 0.2 USD leaves 300. There is no
    // floor at zero.
    if (number >= 0)
        setUnsent(number, std::fma(usd, -1000.F, counter(number).unsent));
}

// The level is not part of Counter; it is read from the store at each call, and clearing the
// counters does not touch it.
float WorthCounters::getV3SendedWorthLevel(int number) { return userDefaults().getFloatForKey(sentLevelKey(number)); }

void WorthCounters::setV3SendedWorthLevel(int number, float level) { userDefaults().setFloatForKey(sentLevelKey(number), level); }

float WorthCounters::getSumOfTheDailyValue() const { return sumOfFirstWeek(1); }

float WorthCounters::getSumOfTheDailyValueComponentsUSD() const
{
    // The divisor is 7 on day 0, 3 on day 4, and 1 from day 6 on, so it cannot reach zero. A sum
    // of 9000 on day 4 gives 3 USD.
    return sumOfFirstWeek(7 - std::min(getUserDays(TimeType::UTC), lastDayOfFirstWeek)) / 1000;
}

WorthCounters::Counter& WorthCounters::counter(int number)
{
    // Only a new entry is filled from the store; an existing one keeps its values in memory. The
    // reference stays valid until the map is cleared.
    const auto [entry, isNew] = counters.try_emplace(number);
    if (isNew)
        entry->second = { userDefaults().getFloatForKey(unsentWorthKey(number)),
            userDefaults().getFloatForKey(_getTotalSentWorthKey(number)) };
    return entry->second;
}

void WorthCounters::setUnsent(int number, float worth)
{
    if (number >= 0)
        userDefaults().setFloatForKey(unsentWorthKey(number), counter(number).unsent = worth);
}

// Worth below the range waits, and counts all at once when the total enters it. Worth above the range never counts.
float WorthCounters::_rangeByTotalSentWorth(int number, float worth, float oldTotal, float newTotal) const
{
    const auto range = ranges.find(number);
    if (range == ranges.end())
        return worth;
    const auto [low, high] = range->second;
    if (newTotal < low)
        return 0;
    // Take a range from 10000 to 50000. A total going from 8000 to 13000 yields 13000, including
    // the 8000 that waited; from 48000 to 53000 it yields 2000. Once the old total is above 50000
    // the difference is negative, and the maximum turns it into 0.
    return std::max(0.F, oldTotal < low ? std::min(high, newTotal) : newTotal > high ? high - oldTotal : worth);
}

void WorthCounters::_updateDailyWorth(float worth)
{
    const int day = getUserDays(TimeType::UTC);
    if (day < 0 || day > lastRecordedDay)
        return;
    // Days without worth are filled with zeros, so the position in the list remains the day.
    if (day >= std::ssize(_dailyWorthVector))
        _dailyWorthVector.resize(day + 1);
    _dailyWorthVector[day] += worth;
    userDefaults().setStringForKey(dailyWorthKey, vector2StringNoParen(_dailyWorthVector, '*'));
}

float WorthCounters::sumOfFirstWeek(float divisor) const
{
    const int lastDay = std::min(getUserDays(TimeType::UTC), lastDayOfFirstWeek);
    float sum = 0;
    // The list can be shorter than the week so far when no worth came in lately, hence the second
    // bound.
    for (int day = 0; day <= lastDay && day < std::ssize(_dailyWorthVector); ++day)
        sum += _dailyWorthVector[day] / divisor;
    return sum;
}

void WorthCounters::_copyWorthKeyToNewKeyWorkOnlyOnce(int from, int to)
{
    const std::string doneKey = fmt::format("isHaveCopyWorthKey{}To{}", from, to);
    if (userDefaults().getIntegerForKey(doneKey) == 1)
        return;
    // The batch covers the value and the mark together. A copy stored without its mark would be
    // repeated at a later start and overwrite what the target had gathered since.
    const kv::Batch allOrNothing;
    // Fractions of a thousandth are dropped, so 1234.7 arrives as 1234. The source counter keeps
    // its value.
    setUnsent(to, std::trunc(userDefaults().getFloatForKey(unsentWorthKey(from))));
    userDefaults().setIntegerForKey(doneKey, 1);
}

}
