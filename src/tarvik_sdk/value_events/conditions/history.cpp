// Conditions on the value events themselves: what has been sent, when, and how often.
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/valuation/stored_values.h"
#include "src/tarvik_sdk/value_events/conditions/kinds.h"
#include "src/tarvik_sdk/value_events/event_utils.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad::event {

namespace {

AWECondition otherEvent(const Parameters& parameters)
{
    return holdsIf([indexes = parameters.list("value")] {
        return std::ranges::any_of(indexes, [](const json11::Json& index) { return engine().getEventResult(index.int_value()); });
    });
}

// Asks about the event with "idx", or else about the one with "name", or else about its own.
AWECondition hasBeenSent(const Parameters& parameters)
{
    const int index = parameters.integer("idx", -1, Parameters::Optional);
    const std::string name = parameters.text("name", "", Parameters::Optional);
    return [=, expected = parameters.flag("value", false)](const AdWorthEvent& event) {
        if (index != -1)
            return engine().getEventHasBeSent(index) == expected;
        return (name.empty() ? event.isEventHasBeenSent() : userDefaults().getIntegerForKey(name) > 0) == expected;
    };
}

AWECondition onlyOnceADay(const Parameters&)
{
    return [](const AdWorthEvent& event) {
        return getUserDays(TimeType::UTC) > tarvik::utcDaysSinceFirstLaunch(event.lastSendTimeStamp());
    };
}

// On a listed day, the sends are counted from the first time that the condition is asked.
AWECondition daySendLimit(const Parameters& parameters)
{
    SDK_ASSERT(parameters.has("timeType"), "【AWE】配置文件缺少字段");
    const std::map<int, int> limits = numberedTable<int>(parameters["daySendTimesLimit"]);
    SDK_ASSERT(limits.size() == parameters["daySendTimesLimit"].object_items().size(), "【AWE】重复的日期");
    SDK_ASSERT(!limits.empty(), "【AWE】AWECDaySendLimit 限制为空");
    return [=, type = parameters.timeType()](const AdWorthEvent& event) {
        const int day = getUserDays(type);
        if (!limits.contains(day))
            return true;
        const std::string key = fmt::format("awe_event_{}_day_{}_first_send_idx", event.index(), day);
        const int first = userDefaults().getIntegerForKey(key, event.sendCount());
        if (first >= event.sendCount())
            userDefaults().setIntegerForKey(key, event.sendCount());
        return event.sendCount() - first < limits.at(day);
    };
}

}

ConditionKinds historyConditions()
{
    return {
        { "otherEvent", otherEvent },
        { "hasBeenSent", hasBeenSent },
        { "onlyOnceADay", onlyOnceADay },
        { "daySendLimit", daySendLimit },
    };
}

}
