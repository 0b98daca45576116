// Conditions on the worth that has not been reported yet. They also set up its counters, and some of them move it.
#include "platform/base/device.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"
#include "src/tarvik_sdk/valuation/ad_worth_utils.h"
#include "src/tarvik_sdk/value_events/conditions/kinds.h"
#include "src/tarvik_sdk/value_events/event_data.h"
#include "src/tarvik_sdk/value_events/event_utils.h"

#include <algorithm>

namespace ad::event {

namespace {

WorthCounters& counters() { return data().worth(); }

int backUpKeyOf(int key) { return os::toInt(key * 1000.0); }

int registeredKey(const Parameters& parameters)
{
    const int key = parameters.integer("key", -1);
    _checkKeyisExist(parameters.named.conditionWorthKeys, key);
    return key;
}

AWECondition unsentWorth(const Parameters& parameters, int key)
{
    if (key < 0)
        return neverHolds();
    return comparisonUnlessNegative(
        parameters, parameters.number("value", -1), [=] { return counters().getUnsendWorthUSD(key); });
}

AWECondition worthInterval(const Parameters& parameters) { return unsentWorth(parameters, registeredKey(parameters)); }

AWECondition weightWorth(const Parameters& parameters)
{
    SDK_ASSERT(parameters.has("type"), "配置文件版本过时,请升级配置文件");
    const int key = parameters.has("type") ? registeredKey(parameters) : parameters.integer("key", -1);
    counters().weights().setTimeType(key, parameters.timeType());
    for (const auto& [definition, mode] : parameters["type"].object_items())
        counters().weights().addWeightKey(key, definition, mode.string_value());
    return unsentWorth(parameters, key);
}

AWECondition eventTotalWorthRange(const Parameters& parameters)
{
    counters().addTotalSentRange(parameters.integer("key", -1), parameters.number("lower", -1), parameters.number("upper", -1));
    return holdsIf([] { return true; });
}

// Each time that it holds, it takes the next worth level, beginning with the base of the player's country.
AWECondition worthLevel(const Parameters& parameters)
{
    return holdsIf([key = registeredKey(parameters), baseByCountry = numbersOf<int>(parameters["base"])] {
        const std::string country = playerCountry();
        const std::vector<float>& levels = data()._worthLevels;
        if (country.empty() || !baseByCountry.contains(country) || levels.empty())
            return false;
        const float base = baseByCountry.at(country);
        const float cents = counters().getUnsendWorthUSD(key) * 100;
        const float sent = counters().getV3SendedWorthLevel(key);
        if (cents <= sent || cents < base || sent >= levels.back())
            return false;
        const auto next = std::ranges::find_if(levels, [&](float level) { return level >= base && level > sent; });
        if (next != levels.end())
            counters().setV3SendedWorthLevel(key, *next);
        return true;
    });
}

// The UTC days from "s" to "e".
struct DisplayWindow {
    explicit DisplayWindow(const Parameters& parameters)
        : start(parameters.integer("s", -1))
        , end(parameters.integer("e", -1)) { }

    static int64_t _getTimeStamp(int64_t day)
    {
        const int64_t firstLaunch = TarvikUserData::getFirstLaunchSec();
        return day == 0 ? firstLaunch : firstLaunch - firstLaunch % tarvik::secondsPerDay + day * tarvik::secondsPerDay;
    }

    bool includes(int day) const { return day >= start && day <= end; }
    int count() const { return displays().queryInterVideoShowCount(_getTimeStamp(start), _getTimeStamp(end + 1)); }

    int64_t start, end;
};

// Tests the unsent worth. When the test holds on a day of the window "c2", the worth of a back-up counter is added to it,
// provided that the player saw enough ads in the window "c1", both in number and in relation to "c2".
AWECondition special0(const Parameters& parameters)
{
    const int key = registeredKey(parameters);
    const int backUp = backUpKeyOf(key);
    _checkKeyisExist(parameters.named.conditionWorthKeys, backUp);
    if (isFirstLoginOfToday())
        counters().updataWorthClear(backUp);
    SDK_ASSERT(parameters.has("c1"), "没有条件C1");
    SDK_ASSERT(parameters.has("c2"), "没有条件C2");
    if (!parameters.has("c1") || !parameters.has("c2"))
        return neverHolds();

    const Parameters c1 = parameters.inner("c1"), c2 = parameters.inner("c2");
    const auto deservesBackUp = [first = DisplayWindow(c1), second = DisplayWindow(c2), relation = c1.relation(),
                                    limit = c1.integer("v", -1), leastRatio = c2.number("v", -1)] {
        if (!second.includes(getUserDays(TimeType::UTC)))
            return false;
        const float early = first.count(), late = second.count();
        return compare(relation, early, limit) && (late == 0 ? early > 0 : early / late >= leastRatio);
    };
    return [=, hasWorth = unsentWorth(parameters, key)](const AdWorthEvent& event) {
        if (!hasWorth(event))
            return false;
        if (deservesBackUp()) {
            counters().updataUnsendWorthUSD(key, counters().getUnsendWorthUSD(key) + counters().getUnsendWorthUSD(backUp));
            counters().updataWorthClear(backUp);
        }
        return true;
    };
}

// A back-up counter gathers worth beside the event's own. Until "active" holds, the worth that is about to be sent
// is subtracted from the back-up. Once "active" holds, the worth of the back-up is sent in place of the event's own.
AWECondition replenishWorth(const Parameters& parameters)
{
    const int key = parameters.integer("key", -1);
    const int backUp = backUpKeyOf(key);
    if (!parameters.has("condition") || !parameters.has("active")) {
        SDK_ASSERT(false, "【AWE】 配置文件缺少字段");
        return neverHolds();
    }
    counters().initAllWorthKey({ key, backUp }); // The back-up must not miss the worth that comes before the first send.
    const AWECondition condition = allOf(parameters.inner("condition"));
    return [=, active = allOf(parameters.inner("active"))](const AdWorthEvent& event) {
        if (!condition(event))
            return false;
        const float unsent = counters().getUnsendWorthUSD(key), backedUp = counters().getUnsendWorthUSD(backUp);
        if (active(event)) {
            counters().updataUnsendWorthUSD(key, backedUp);
            counters().updataWorthClear(backUp);
        } else {
            counters().updataWorthMinusIntervalUSD(backUp, unsent);
        }
        return true;
    };
}

}

ConditionKinds worthConditions()
{
    return {
        { "worthInterval", worthInterval },
        { "weightWorth", weightWorth },
        { "eventTotalWorthRange", eventTotalWorthRange },
        { "worthLevel", worthLevel },
        { "special0", special0 },
        { "replenishWorth", replenishWorth },
    };
}

}
