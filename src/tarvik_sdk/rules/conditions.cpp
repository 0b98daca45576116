/*
 * Builds callable conditions from JSON. parseConfig() walks the tree, joins the children of "and"
 * and "or", and hands each leaf to the creator that kConditionCreatorMap has for its type. Work
 * happens at two times: a creator reads and checks the settings once, and the Condition it returns
 * fetches the live figure at every call. Most leaves come from counting(), countingOfType() or
 * pricing(), which differ in the kind of figure they compare.
 */
#include "src/tarvik_sdk/rules/conditions.h"

#include "src/tarvik_sdk/config/comparison.h"
#include "src/tarvik_sdk/config/country_utils.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/rules/rule_reader.h"
#include "src/tarvik_sdk/rules/stop_actions.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/statistics/level_action_statistics.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/value_events/event_data.h"

#include <algorithm>

namespace ad {

namespace {

using json11::Json;
using TarvikSDK::Condition, TarvikSDK::OperatorType;
using ConditionCreator = std::function<Condition(const Json&)>;

// --- The shapes of the conditions ---------------------------------------------------------------------------------------

std::optional<OperatorType> readOperator(const RuleReader& reader)
{
    // An operator that is not found is reported here and gives nothing. The callers then fall back
    // to EQ.
    return reader.lookUp(TarvikSDK::operatorNames, reader.text("operator"), "operator");
}

// Compares a whole number. While there is no figure, the condition does not hold.
ConditionCreator counting(const char* owner, std::function<std::optional<int>()> figure)
{
    // The outer lambda runs when the rules are read, the inner one whenever the condition is
    // asked. Both capture by value, because they outlive the call that made them.
    return [=](const Json& json) -> Condition {
        const RuleReader reader(json, owner);
        const int value = reader.number("value").int_value();
        const OperatorType type = readOperator(reader).value_or(OperatorType::EQ);
        return [=] {
            const std::optional<int> live = figure();
            // The test for a figure comes first, so without one even a "not equal" or "less than"
            // comparison is false.
            return live && compare(type, *live, value);
        };
    };
}

// Compares a whole number of one show type. After an unknown operator the show type is not looked up,
// and the figure is that of interstitials.
ConditionCreator countingOfType(const char* owner, const char* showTypeKey, int (*figure)(AdShowType))
{
    return [=](const Json& json) -> Condition {
        const RuleReader reader(json, owner);
        const int value = reader.number("value").int_value();
        const std::optional<OperatorType> type = readOperator(reader);
        // Read even after an unknown operator, so a show type that is not a string is reported in
        // either case.
        const std::string& name = reader.text(showTypeKey);
        const auto showType = type ? reader.lookUp(kStringAdShowTypeMap, name, showTypeKey) : std::nullopt;
        // An unknown show type after a valid operator also ends up with the figure of
        // interstitials, but keeps its operator.
        return
            [=] { return compare(type.value_or(OperatorType::EQ), figure(showType.value_or(AdShowType::Interstitial)), value); };
    };
}

ConditionCreator pricing(const char* owner, std::function<float()> figure)
{
    return [=](const Json& json) -> Condition {
        const RuleReader reader(json, owner);
        // Kept as a double, so a limit of 2.5 stays 2.5. counting() would cut it to 2.
        const double value = reader.number("value").number_value();
        const OperatorType type = readOperator(reader).value_or(OperatorType::EQ);
        return [=] { return compare(type, figure(), value); };
    };
}

Condition isNewUser(const Json& json)
{
    // A value that is not a bool is reported and reads as false, which makes the condition hold
    // for players who are not on their first installed version.
    const bool value = RuleReader(json, "AdRuleConditionIsNewUser").flag("value");
    return [=] { return TarvikUserData::getIsFirstInstallVersion() == value; };
}

Condition highestOfFirstInterstitials(const Json& json)
{
    constexpr const char* owner = "AdRuleConditionInterShowMaxValue";
    const int count = RuleReader(json, owner).number("showCount").int_value();
    // The count becomes part of the figure. pricing() then reads the value and the operator from
    // the same object, which is why its creator is called at once with `json`.
    return pricing(owner, [=] { return displays().getMaxPriceOfBeginAdShow(AdShowType::Interstitial, count); })(json);
}

// Unlike countingOfType(), this reads the show type first, and the operator only when the show type is known.
Condition showCount(const Json& json)
{
    const RuleReader reader(json, "ConditionShowCount");
    const int value = reader.number("value").int_value();
    // This lookup is silent. The expect() below makes the report, with its own wording.
    const AdShowType named = tarvik::valueOr(kStringAdShowTypeMap, reader.text("show_type"), AdShowType::Unknown);
    const bool isKnown = reader.expect(named != AdShowType::Unknown, "invalid show_type");
    const AdShowType showType = isKnown ? named : AdShowType::Interstitial;
    // With an unknown show type the operator is neither read nor reported, and the condition asks
    // whether the count of interstitials equals the value.
    const OperatorType type = isKnown ? readOperator(reader).value_or(OperatorType::EQ) : OperatorType::EQ;
    return [=] { return compare(type, displays().queryAdShowCount(showType), value); };
}

// --- The figures --------------------------------------------------------------------------------------------------------

GameTimeDataMonitor& dayHistory() { return *GameTimeDataMonitor::getInstance(); }

const LevelActionStatistics& levelAttempts() { return *LevelActionStatistics::getInstance(); }

int secondsOfTimer(const char* name) { return tarvik::Stopwatches::getInstance()->seconds(name); }

// An empty result passes through to counting(), so a gap condition does not hold before the first
// display.
std::optional<int> secondsSinceLast(AdShowType showType)
{
    const std::optional<int64_t> milliseconds = millisecondsSinceLastShow(showType);
    // Whole seconds, cut and not rounded: 1999 ms gives 1.
    return milliseconds ? std::optional(static_cast<int>(*milliseconds / 1000)) : std::nullopt;
}

}

// The table is built while the program starts, before main(). Its figures are therefore lambdas or
// function pointers, so that no singleton is touched until a condition is asked. A new entry
// should keep to that and not call a source while the table is built. Some keys share a figure,
// such as "total_login_count" and "launch_count", and differ only in the owner named in reports.
// "last_success" raises a negative status to 0 before comparing.
const std::map<std::string, ConditionCreator> kConditionCreatorMap {
    // The player
    { "is_new_user", isNewUser },
    { "is_developed_countries",
        counting("ConditionIsDevelopedCountries",
            [] { return CountryUtils::getInstance()->isDevelopedCountry(playerCountry()) ? 1 : 0; }) },

    // Levels
    { "max_level_id", counting("ConditionMaxLevelId", TarvikUserData::getMaxLevel) },
    { "active_day_count", counting("ConditionActiveDayCount", [] { return levelAttempts().getLevelFinishedDays(); }) },
    { "today_level_complete_count",
        counting("ConditionTodayLevelCompleteCount", [] { return levelAttempts().getLevelCountInDay(); }) },
    { "session_complete_level_count",
        counting("ConditionSessionCompleteLevelCount", [] { return levelAttempts().getSessionLevelCount(); }) },
    { "session_level_complete_count",
        counting("ConditionSessionLevelCompleteCount", [] { return levelAttempts().getSessionLevelCount(); }) },

    // Time, launches and sessions
    { "login_day", counting("ConditionLoginDay", [] { return dayHistory().getCurrentDayIndex(); }) },
    { "time_limit", counting("ConditionTimeLimit", tarvik::secondsSinceFirstLaunch) },
    { "launch_time_interval", counting("ConditionLaunchTimeInterval", [] { return secondsOfTimer("LaunchTime"); }) },
    { "play_time_sec", counting("ConditionPlayTimeSec", event::totalPlaySeconds) },
    { "total_login_count", counting("ConditionTotalLoginDay", TarvikUserData::getLoginGameNum) },
    { "launch_count", counting("ConditionLaunchCount", TarvikUserData::getLoginGameNum) },
    { "today_launch_count", counting("ConditionTodayLaunchCount", [] { return event::data().getTodayLoginCount(); }) },
    { "session_count", counting("ConditionSessionCount", [] { return dayHistory().getTotalSessionCount(); }) },
    { "today_session_count",
        counting("ConditionTodaySessionCount", [] { return dayHistory().getTodaySessionCountByRealDate(); }) },
    { "last_session_day_interval",
        counting("ConditionLastSessionDayInterval", [] { return dayHistory().getIntervalDayForLastSession(); }) },
    { "last_foreground_seconds",
        counting("ConditionLastForegroundSeconds", [] { return dayHistory().getLastForegroundSeconds(); }) },

    // Requests and displays
    { "show_count", showCount },
    { "inter_show_count",
        counting("AdRuleConditionInterShowCount", [] { return displays().queryAdShowCount(AdShowType::Interstitial); }) },
    { "video_show_count",
        counting("AdRuleConditionVideoShowCount", [] { return displays().queryAdShowCount(AdShowType::Video); }) },
    { "inter_show_gap", counting("ConditionInterShowGap", [] { return secondsSinceLast(AdShowType::Interstitial); }) },
    { "video_show_gap", counting("ConditionVideoShowGap", [] { return secondsSinceLast(AdShowType::Video); }) },
    { "today_ad_show_count",
        countingOfType(
            "ConditionTodayAdShowCount", "adShowType", [](AdShowType type) { return displays().queryAdShowCountInDay(type); }) },
    { "last_success",
        countingOfType("ConditionLastSuccess", "show_type",
            [](AdShowType type) { return std::max(0, TarvikUserData::getLastAdRequestStatus(static_cast<int>(type))); }) },
    { "launch_request_count",
        countingOfType("ConditionLaunchRequestCount", "show_type",
            [](AdShowType type) { return TarvikUserData::getInstance()->getLaunchAdRequestCount(static_cast<int>(type)); }) },
    { "launch_show_count",
        countingOfType("ConditionLaunchShowCount", "show_type",
            [](AdShowType type) { return TarvikUserData::getInstance()->getLaunchAdShowCount(static_cast<int>(type)); }) },

    // Prices of interstitials
    { "inter_first_max", highestOfFirstInterstitials },
    { "ecpm", pricing("ConditionEcpm", [] { return displays().getMaxPriceOfBeginAdShow(AdShowType::Interstitial, 3); }) },
    { "one_of_ecpm",
        pricing("ConditionOneOfEcpm", [] { return displays().getHistoryMaxPriceOfAdShow(AdShowType::Interstitial); }) },
};

Condition parseConfig(const Json& condition)
{
    const RuleReader reader(condition, "AdRuleGroupCondition");
    // Only a report: a value that is not an object has no items either, so it goes on to count as
    // an empty condition and always holds.
    reader.expect(condition.is_object(), "not object");
    if (condition.object_items().empty())
        return [] { return true; };

    // This refers to a string inside the reader's JSON, so the closures below must not keep the
    // reference.
    const std::string& type = reader.text("type");
    if (type == "and" || type == "or") {
        std::vector<Condition> children;
        // A child of unknown type stays in the list as one that is never true. It makes an "and"
        // fail and leaves an "or" to the other children. If "conditions" is missing or not an
        // array, there are no children.
        for (const Json& child : condition["conditions"].array_items())
            children.push_back(parseConfig(child));
        // The comparison is settled here and captured as a bool, so the closure needs neither
        // `type` nor the JSON.
        return [children = std::move(children), needsAll = type == "and"] {
            const auto holds = [](const Condition& child) { return child(); };
            // any_of() over nothing is false, so an "or" without children is sent to all_of(),
            // which is true for an empty list. Both stop at the first child that decides, so later
            // children may not be asked.
            return needsAll || children.empty() ? std::ranges::all_of(children, holds) : std::ranges::any_of(children, holds);
        };
    }
    // The creator gets the whole object, since the value and the operator stand beside the type.
    if (const auto create = reader.lookUp(kConditionCreatorMap, type, "type"))
        return (*create)(condition);
    return [] { return false; };
}

}
