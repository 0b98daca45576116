/*
 * Computes the factors by which a counter's incoming worth is multiplied. addWeightKey finds the
 * rule for a mode name, lets it read its table from the configured definition, and attaches the
 * resulting function to the counter. _weightTheWorth calls the attached functions whenever worth
 * arrives, so the factors follow the player's current days, play time, ad rate and channel. The
 * definitions must be in place before addWeightKey, whereas the time type is looked up only when
 * worth is weighed.
 */
#include "src/tarvik_sdk/value_events/counters/worth_weights.h"

#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/value_events/event_data.h"

#include <algorithm>
#include <cmath>

namespace ad::event {

namespace {

using Table = std::map<int, float>;
using Coefficient = WorthWeights::Coefficient;

// Days count from 0, so ranking starts on the eighth day.
constexpr int firstRankedDay = 7;
constexpr int activeDaysForARank = 4;

const GameTimeDataMonitor& playDays() { return *GameTimeDataMonitor::getInstance(); }

// Any type other than LOCAL is treated as UTC.
bool countsUtcDays(TimeType type) { return type != TimeType::LOCAL; }

int todaySeconds(TimeType type)
{
    return countsUtcDays(type) ? playDays().getTodayPlayTimeSecUTC() : gtuser2::GTUser::getInstance()->getTodayGameTime();
}

float step(const Table& table, int figure) { return tarvik::stepAt(table, figure, 1); }

// Yesterday's place among the active days, from 0 for the longest to 100. Nothing while there are too few days.
std::optional<int> rankOfYesterday(TimeType type)
{
    if (getUserDays(type) < firstRankedDay || playDays().getActiveLoginDays(countsUtcDays(type)) < activeDaysForARank)
        return {};
    // The percentage is cut to a whole number, so 37.9 becomes 37.
    return static_cast<int>(playDays().getRankPercentForLastDay(countsUtcDays(type)));
}

float _getCoefLoginDayMax(const Table& table, TimeType type) { return step(table, getUserDays(type)); }

float _getCoefLoginDay(const Table& table, TimeType type)
{
    // Past the last key the factor is neutral, whereas _getCoefLoginDayMax goes on asking the
    // table. The test for an empty table must come first, because rbegin() would have no element
    // to point to.
    return table.empty() || getUserDays(type) > table.rbegin()->first ? 1 : _getCoefLoginDayMax(table, type);
}

// Table keys are whole minutes: 119 seconds count as 1.
float _getCoefDayTime(const Table& table, TimeType type) { return step(table, todaySeconds(type) / 60); }

float _getCoefDayTimeExceptDay0(const Table& table, TimeType type)
{
    // On day 0 the factor is 0.5 up to 1799 seconds, whatever the table says; from 1800 seconds
    // the table decides, with 30 minutes as the figure.
    return todaySeconds(type) < 1800 && getUserDays(type) == 0 ? 0.5F : _getCoefDayTime(table, type);
}

// endDay itself is excluded: 14 covers days 7 to 13, and 30 covers days 7 to 29. Outside those
// days, or without a rank, the worth is unchanged.
template <int endDay> float _getCoefDayTimeRank8_n(const Table& table, TimeType type)
{
    const std::optional<int> rank = rankOfYesterday(type);
    return rank && getUserDays(type) < endDay ? step(table, *rank) : 1;
}

// The keys from 0 to 100 serve the second week, and those from 101 to 201 all later days.
float _getCoefDayTimeRank1_60(const Table& table, TimeType type)
{
    const std::optional<int> rank = rankOfYesterday(type);
    // Rank 40 looks up 40 on day 10 but 141 on day 14, and rank 100 then reaches 201. Without a
    // rank, as in the whole first week, the worth is cut to a fifth.
    return rank ? step(table, *rank + (getUserDays(type) >= 14 ? 101 : 0)) : 0.2F;
}

float _getCoefPlayTimeRatioOfDay1(const Table& table, TimeType)
{
    // This is a switch rather than a scale: below the share, the factor 0 wipes out the worth for
    // this counter.
    return reachesShareOfPlayTime(table, playDays().getPlayTimeInDaySec(1, true)) ? 1 : 0;
}

float _getCoefTotalLoginDay(const Table& table, TimeType type)
{
    // The number of days is looked up as an exact key, not as a step; a number without an entry
    // leaves the worth unchanged.
    return tarvik::valueOr(table, playDays().getTotalLoginDays(countsUtcDays(type)), 1);
}

float _getCoefInterShowRate(const Table& table, TimeType)
{
    const float rate = data().getInterShowRate();
    // A negative rate is neutral, while a rate of exactly 0 removes the worth. Otherwise the
    // percentage less one is the figure: 0.25 looks up 24, and 1 looks up 99.
    return rate < 0 ? 1 : rate == 0 ? 0 : step(table, static_cast<int>(rate * 100) - 1);
}

float _getCoefInterShowRateSquare(const Table&, TimeType)
{
    // The table plays no part. A rate of 0.4 gives 0.5 squared, or 0.25; a zero or negative rate
    // gives 0.01, and rates from 0.9 up give 1.
    const float root = std::min(std::max(data().getInterShowRate(), 0.F) + 0.1, 1.0);
    return root * root;
}

template <int minutes> float _getCoefDaysOverMin_n(const Table& table, TimeType)
{
    return step(table, playDays().getDaysOverMinutes(minutes, false));
}

float _getCoefTodayLoginCount(const Table& table, TimeType) { return step(table, data().getTodayLoginCount()); }

// Turns a rule into a function that reads the table once, when the weight is attached, and applies
// the rule at each weighing. With the rule as a template argument, every instance has the same
// plain signature and fits into worthWeightModes.
template <float (*rule)(const Table&, TimeType)> Coefficient numbered(const json11::Json& definition)
{
    return [table = numberedTable<float>(definition)](TimeType type) { return rule(table, type); };
}

// Here the keys are regular expressions, and the first that matches counts.
Coefficient _getCoefSubChannelWeight(const json11::Json& definition)
{
    std::vector<std::pair<std::function<bool(const std::string&)>, float>> weights;
    // json11 keeps object members sorted by key, so the first match follows the order of the
    // expressions' text, not their order in the configuration. For a sub-channel that fits both,
    // "a.*" is tried before "ab.*".
    for (const auto& [expression, weight] : definition.object_items())
        weights.emplace_back(fullMatchOf(expression), weight.number_value());
    return [weights](TimeType) {
        const std::string subChannel = adsource::AdSourceUtils::getInstance()->getCurrentSubChannelFrom();
        const auto found = std::ranges::find_if(weights, [&](const auto& entry) { return entry.first(subChannel); });
        // A sub-channel that matches no expression keeps its worth unchanged.
        return found == weights.end() ? 1 : found->second;
    };
}

// Maps the mode names used in the configuration to functions that build a coefficient. "dayTime"
// and "dayTimeMax" share one rule.
const std::map<std::string, Coefficient (*)(const json11::Json&)> worthWeightModes {
    { "loginDay", numbered<_getCoefLoginDay> },
    { "loginDayMax", numbered<_getCoefLoginDayMax> },
    { "totalLoginDay", numbered<_getCoefTotalLoginDay> },
    { "todayLoginCount", numbered<_getCoefTodayLoginCount> },
    { "dayTime", numbered<_getCoefDayTime> },
    { "dayTimeMax", numbered<_getCoefDayTime> },
    { "dayTimeExcDay0", numbered<_getCoefDayTimeExceptDay0> },
    { "dayTimeRank8_14", numbered<_getCoefDayTimeRank8_n<14>> },
    { "dayTimeRank8_30", numbered<_getCoefDayTimeRank8_n<30>> },
    { "dayTimeRank1_60", numbered<_getCoefDayTimeRank1_60> },
    { "playTimeRatioOfDay1", numbered<_getCoefPlayTimeRatioOfDay1> },
    { "days30Min", numbered<_getCoefDaysOverMin_n<30>> },
    { "days40Min", numbered<_getCoefDaysOverMin_n<40>> },
    { "days50Min_right50", numbered<_getCoefDaysOverMin_n<50>> },
    { "days50Min", numbered<_getCoefDaysOverMin_n<60>> }, // 60, in spite of the name: running campaigns rely on it.
    { "interShowRate", numbered<_getCoefInterShowRate> },
    { "interShowRateSquare", numbered<_getCoefInterShowRateSquare> },
    { "subChannelWeight", _getCoefSubChannelWeight },
};

}

void WorthWeights::addWeightKey(int counter, Text definition, Text modeName)
{
    SDK_ASSERT(definitions.contains(definition), "没有这种名称的加权! 检查配置文件的extra字段是否配置了此加权名");
    const auto create = tarvik::valueOr(worthWeightModes, modeName);
    if (!create)
        return SDK_ASSERT(false, "不存在的加权方式");
    // Attaching the same definition to a counter again replaces the earlier coefficient, so it is
    // not multiplied in twice; the assertion below reports the repetition.
    const bool isNew = attached[counter].insert_or_assign(definition, create(definitions[definition])).second;
    SDK_ASSERT(isNew, "【AWE】key值重复！");
}

float WorthWeights::_weightTheWorth(int counter, float worth) const
{
    // All attached factors multiply: 1000 with 0.5 and 1.2 becomes 600. A counter without weights
    // gets the worth as it is, and one without a time type uses UTC.
    if (const auto coefficients = attached.find(counter); coefficients != attached.end()) {
        for (const auto& [definition, coefficient] : coefficients->second)
            worth *= coefficient(tarvik::valueOr(weightedWorthTimeType, counter, TimeType::UTC));
    }
    return worth;
}

}
