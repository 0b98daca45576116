// How far the player has come, and where from.
#include "platform/base/clock.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/statistics/level_action_statistics.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/value_events/conditions/kinds.h"

namespace ad::event {

namespace {

const LevelActionStatistics& attempts() { return *LevelActionStatistics::getInstance(); }

// Once the player has passed the last of the levels, the answer stays.
AWECondition totalLevelPlayTime(const Parameters& parameters)
{
    const int first = parameters.integer("startLevel", -1);
    const int last = parameters.integer("endLevel", -1);
    // A missing bound reads as -1, so a bound configured as -1 also counts as not set.
    SDK_ASSERT(first != -1 && last != -1, "参数非法! 开始等级和结束等级未设置.");
    const AWECondition now = comparison(
        parameters, parameters.integer("value", -999), [=] { return attempts().getTotalLevelPlayTime(first, last); });
    // The closure carries its own memory: until settled has a value, each check evaluates now;
    // after that the kept answer is repeated without asking the statistics. A newly built
    // condition starts unsettled.
    return [=, settled = std::optional<bool>()](const AdWorthEvent& event) mutable {
        const bool holds = settled ? *settled : now(event);
        // This comes after holds is computed, so the first check past the last level still uses
        // the current play time. With endLevel 10, a maximum level of 11 settles the answer, and
        // replays of those levels no longer change it.
        if (TarvikUserData::getMaxLevel() > last)
            settled = holds;
        return holds;
    };
}

AWECondition customInt(const Parameters& parameters)
{
    // The slot is fixed when the condition is built, but its number is fetched at each comparison.
    return comparison(parameters, parameters.integer("value", -1),
        [slot = parameters.integer("pos", -1)] { return gtuser2::GTUser::getInstance()->getCustomInt(slot); });
}

AWECondition userGroup(const Parameters& parameters)
{
    return holdsIf([group = parameters.integer("value", -1)] { return TarvikSdk::getInstance()->getUserGroup() == group; });
}

AWECondition storedFlag(const Parameters& parameters)
{
    // An empty key is turned down before the store is asked, and the condition does not hold.
    return holdsIf([key = parameters.text("key")] { return !key.empty() && userDefaults().getBoolForKey(key); });
}

// The outer function prepares the matcher once per configured condition. The inner one reads the
// field at each check, so a channel that changes later is noticed.
ConditionKind matchesSource(std::string (adsource::AdSourceUtils::*field)() const)
{
    return [=](const Parameters& parameters) {
        return holdsIf([=, matches = fullMatchOf(parameters.text("regex"))] {
            return matches((adsource::AdSourceUtils::getInstance()->*field)());
        });
    };
}

// Names must be equal as a whole, including case. With an empty list the condition holds for
// nobody.
ConditionKind isListed(const char* key, Parameters::Need need, std::string (*attribute)())
{
    return [=](const Parameters& parameters) {
        std::set<std::string> listed;
        for (const json11::Json& name : parameters.list(key, need))
            listed.insert(name.string_value());
        return holdsIf([=] { return listed.contains(attribute()); });
    };
}

}

ConditionKinds playerConditions()
{
    // For "maxLevel" a stored maximum of 11 counts as 10. The two totals reach from time 0 to the
    // present second, so they are not limited to today.
    return {
        { "maxLevel", comparesWhole(-999, [] { return TarvikUserData::getMaxLevel() - 1; }) },
        { "totalLevelPlayTime", totalLevelPlayTime },
        { "totalOpenLevelNum", comparesWhole(-1, [] { return attempts().getTotalLevelOpenNum(0, os::clock::wholeSeconds()); }) },
        { "totalFinishDistinctNum",
            comparesWhole(-1, [] { return attempts().getTotalLevelFinishDistinctNum(0, os::clock::wholeSeconds()); }) },
        { "customInt", customInt },
        { "userGroup", userGroup },
        { "channelName", matchesSource(&adsource::AdSourceUtils::getCurrentChannel) },
        { "subChannelName", matchesSource(&adsource::AdSourceUtils::getCurrentSubChannelFrom) },
        { "appType", isListed("types", Parameters::Required, [] { return TarvikAppConfig::getInstance()->getAppType(); }) },
        { "countrys", isListed("include", Parameters::Optional, playerCountry) },
        { "custom", storedFlag },
    };
}

}
