/*
 * Reads the settings that steer the preload strategies: a fixed list of ad ids, the player's user
 * group, and the steps of the combination strategy. The user group takes the most work. The
 * constructor finds the method by its key, loads the groups and sorts them if that method needs
 * it. getUserGroupResult() then runs the method against the current display statistics, so the
 * answer can change while the game runs.
 */
#include "src/tarvik_sdk/rules/strategy_actions.h"

#include "src/tarvik_sdk/rules/rule_reader.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"

#include <algorithm>
#include <limits>

namespace ad {

namespace {

using json11::Json;

constexpr float worthOfDynamicGroup = 300;

std::vector<std::string> readAdIds(const Json::array& values)
{
    // The number 3 and the string "3" give the same id. Values of other types are left out, so the
    // result can be shorter than the input.
    std::vector<std::string> adIds;
    for (const Json& value : values) {
        if (value.is_number())
            adIds.push_back(std::to_string(value.int_value()));
        else if (value.is_string())
            adIds.push_back(value.string_value());
    }
    return adIds;
}

float firstWorth() { return displays().getMaxPriceOfBeginAdShow(AdShowType::Interstitial, 3); }

SubStrategyConfig readSubStrategy(const Json& settings)
{
    const RuleReader reader(settings, "SubStrategyConfig");
    reader.expect(settings.is_object(), "not object");
    SubStrategyConfig step { .type = reader.text("subStrategy") };
    // Only the settings of the named type are read. With any other type the step keeps its
    // defaults.
    if (step.type == "binary") {
        step.bottom = settings["bottom"].string_value();
        step.top = settings["top"].string_value();
    } else if (step.type == "reduce") {
        step.startLayer = settings["start_layer"].string_value();
        if (settings["step_reduce"].is_number())
            step.stepReduce = std::max(1, settings["step_reduce"].int_value()); // A step of 0 would never leave its layer.
        const Json& adjustment = settings["layer_adjustment"];
        if (adjustment["operation"].is_string())
            step.layerAdjustment.operation = adjustment["operation"].string_value();
        step.layerAdjustment.value = adjustment["value"].number_value();
    }
    return step;
}

}

AdSetPieceAction::AdSetPieceAction(const Json& settings)
{
    const RuleReader reader(settings, "AdSetPieceStandardMethod");
    reader.expect(settings.is_object(), "not object");
    const Json::array& values = reader.list("value");
    adIds = readAdIds(values);
    // For [1, "2", true] two ids come from three values. That is reported, and the two are kept.
    reader.expect(adIds.size() == values.size(), "invalid value type");
}

const AdUserGroupAction::Method AdUserGroupAction::methods[] = {
    { "SetUserGroup", "AdSetUserGroupMethod", &AdUserGroupAction::byFirstWorth },
    { "DynamicSetUserGroup", "AdDynamicSetUserGroupMethod", &AdUserGroupAction::byHighestWorth },
    { "SetUserGroupDayHour", "AdSetUserGroupDayHourMethod", &AdUserGroupAction::byFirstWorthAndDay },
    { "DynamicSetUserGroupDayHour", "AdDynamicSetUserGroupDayHourMethod", &AdUserGroupAction::byDay },
};

AdUserGroupAction::AdUserGroupAction(const Json& ruleSet)
{
    // The order of `methods` decides, not the order of the keys in the file.
    const Method* found = std::ranges::find_if(methods, [&](const Method& one) { return tarvik::hasKey(ruleSet, one.key); });
    // Leaves `method` null and the groups empty. getUserGroupResult() then answers null.
    if (!RuleReader(ruleSet, "AdUserGroupAction").expect(found != std::end(methods), "unknown user group type"))
        return;
    // Must be set before initGroups(), which takes the owner for its reports from it.
    method = found;
    const RuleReader reader(ruleSet[method->key], method->owner);
    reader.expect(ruleSet[method->key].is_object(), "not object");
    showTypes = reader.lookUpAll(kStringAdShowTypeMap, reader.list("adShowType"), "adShowType");
    initGroups(reader.list("groups"));
    // From the highest threshold down, so that the first one reached is the best. The other
    // methods depend on the order in the file: they take the first group, or the first that fits.
    if (method->choose == &AdUserGroupAction::byFirstWorth)
        std::ranges::stable_sort(groups, std::greater(), &UserGroupConfig::threshold);
}

void AdUserGroupAction::initGroups(const Json::array& list)
{
    for (const Json& settings : list) {
        const RuleReader reader(settings, method->owner);
        reader.expect(settings.is_object(), "group is not object");
        UserGroupConfig config {
            .threshold = reader.number("ecpm", "group ecpm").number_value(),
            .group = { reader.text("group", "group name"), readAdIds(reader.list("value", "group value")) },
            .day = settings["day"].is_number() ? settings["day"].int_value() : UserGroupConfig::any,
        };
        // Values that are not numbers are skipped, which can leave fewer than two and so no limit
        // on the count.
        for (const Json& bound : settings["count"].array_items()) {
            if (bound.is_number())
                config.countRange.push_back(bound.int_value());
        }
        // Keeps the highest day of each group name: days 1, 3 and 2 under one name leave 3. This
        // has to come before the move below, which empties `config`.
        int& maxDay = maxDayInGroup.try_emplace(config.group.name, config.day).first->second;
        maxDay = std::max(maxDay, config.day);
        groups.push_back(std::move(config));
    }
}

const UserGroupConfig* AdUserGroupAction::getUserGroupResult(AdShowType showType) const
{
    // The test for groups also guards `method`, since groups exist only once it is set. The result
    // points into `groups`, so it must not outlive this action.
    return showTypes.contains(showType) && !groups.empty() ? (this->*method->choose)(showType) : nullptr;
}

const UserGroupConfig* AdUserGroupAction::byFirstWorth(AdShowType) const
{
    const double worth = firstWorth();
    // With thresholds 50, 20 and 5, a worth of 30 gives the group of 20. A worth of 2 reaches none
    // and gets the last group, that of 5.
    const auto reached = std::ranges::find_if(groups, [&](const UserGroupConfig& config) { return config.threshold <= worth; });
    return reached == groups.end() ? &groups.back() : &*reached;
}

const UserGroupConfig* AdUserGroupAction::byHighestWorth(AdShowType) const
{
    // The thresholds of the groups play no part here. At exactly 300 there is no group yet.
    return displays().getHistoryMaxPriceOfAdShow(AdShowType::Interstitial) > worthOfDynamicGroup ? &groups.front() : nullptr;
}

const UserGroupConfig* AdUserGroupAction::byFirstWorthAndDay(AdShowType showType) const
{
    return determineUserGroupByDayAndCount(firstWorth(), showType);
}

const UserGroupConfig* AdUserGroupAction::byDay(AdShowType showType) const
{
    // An infinite worth reaches every threshold, so only the day and the count decide.
    return determineUserGroupByDayAndCount(std::numeric_limits<double>::infinity(), showType);
}

// Groups of one name form a ladder over the days, and its last step holds for all later days too.
const UserGroupConfig* AdUserGroupAction::determineUserGroupByDayAndCount(double worth, AdShowType showType) const
{
    const int days = displays().queryAdShowDays();
    const int count = displays().queryAdShowCountInDay(showType);
    for (const UserGroupConfig& config : groups) {
        // at() finds every name, because initGroups() records one for each group it adds.
        const bool isLastStep = config.day == maxDayInGroup.at(config.group.name);
        // With steps for days 1, 2 and 3, day 2 fits only the second step and day 5 only the
        // third.
        const bool dayFits = config.day == UserGroupConfig::any || (isLastStep ? days >= config.day : days == config.day);
        const std::vector<int>& range = config.countRange;
        // Both ends are included: [2, 5] takes 2 to 5 displays, and [2, -1] takes 2 or more.
        const bool countFits = range.size() < 2 || (count >= range[0] && (range[1] == UserGroupConfig::any || count <= range[1]));
        if (config.threshold <= worth && dayFits && countFits)
            return &config;
    }
    // Unlike byFirstWorth(), there is no fallback group when nothing fits.
    return nullptr;
}

AdCombinationStrategyAction::AdCombinationStrategyAction(const Json& steps)
{
    // The steps keep their order. A value that is not an array gives none, without a report.
    for (const Json& settings : steps.array_items())
        subStrategies.push_back(readSubStrategy(settings));
}

}
