/*
 * Turns the entries of a "bounds" array into closures that each answer a price, and picks the
 * closure that fits an ad. An entry's type selects a factory from boundPriceMethods. The factory
 * reads and checks the settings once, while the display figures are asked for at each call of the
 * closure. Numbers that depend on active days live in a ByActiveDays, which a timer keeps up to
 * date for as long as a closure holds it.
 */
#include "src/tarvik_sdk/rules/bound_price.h"

#include "src/tarvik_sdk/core/timer.h"
#include "src/tarvik_sdk/rules/rule_reader.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/valuation/ad_statistics.h"

namespace ad {

namespace {

using json11::Json;

// A number that depends on how many days the player has been active, and follows them while the game runs.
class ByActiveDays {
public:
    ByActiveDays(const Json& steps, const char* valueKey, const char* owner)
    {
        // A day that is listed twice keeps its last value.
        for (const Json& step : steps.array_items()) {
            const RuleReader reader(step, owner);
            const int day = reader.number("activeDay").int_value();
            table[day] = reader.number(valueKey).number_value();
        }
        // The table must be full by now. This first update gives value() a figure without waiting
        // for the timer.
        _updateBoundPrice();
        // The callback holds `this`, so the object must keep its address. The factories therefore
        // create it in a shared_ptr and copy only the pointer.
        updates.every(30, [this] { _updateBoundPrice(); });
    }

    float value() const { return current; }

private:
    void _updateBoundPrice()
    {
        current = tarvik::stepAt(table, GameTimeDataMonitor::getInstance()->getActiveLoginDays(false), current);
    }

    std::map<int, float> table;
    float current = 0;
    // Declared last and so destroyed first, before the table and the figure that its callback
    // uses.
    tarvik::Timer updates { "bound price" };
};

// No display has the unknown show type, so a method with an unknown name answers 0.
AdShowType watchedShowType(const RuleReader& reader)
{
    return reader.lookUp(kStringAdShowTypeMap, reader.text("ad_show_type"), "ad_show_type").value_or(AdShowType::Unknown);
}

AdBoundPriceMethod activeDayFix(const Json& settings)
{
    // Copies of the returned std::function share this one table and timer.
    const auto bound = std::make_shared<ByActiveDays>(settings["value"], "bound", "AdActiveDayFixBoundPrice");
    return [=] { return bound->value(); };
}

AdBoundPriceMethod firstMaxRatio(const Json& settings)
{
    const RuleReader reader(settings, "AdPreMaxShowPriceFixBoundPrice");
    const AdShowType showType = watchedShowType(reader);
    const int count = reader.number("show_count").int_value();
    const float ratio = reader.number("ratio").number_value();
    // With a ratio of 0.8 and a highest price of 5 the bound is 4.
    return [=] { return ratio * displays().getMaxPriceOfBeginAdShow(showType, count); };
}

AdBoundPriceMethod activeDayRatio(const Json& settings)
{
    constexpr const char* owner = "AdActiveDayRatioBoundPrice";
    const RuleReader reader(settings, owner);
    const AdShowType showType = watchedShowType(reader);
    const int count = reader.number("show_count").int_value();
    const auto ratio = std::make_shared<ByActiveDays>(settings["value"], "ratio", owner);
    return [=] { return ratio->value() * displays().getAvgPriceOfTodayBeginAdSHow(showType, count); };
}

const std::map<std::string, AdBoundPriceMethod (*)(const Json&)> boundPriceMethods {
    { "ActiveDayFix", activeDayFix },
    { "first_max_ratio", firstMaxRatio },
    { "active_day_ratio", activeDayRatio },
};

constexpr char boundPriceOwner[] = "AdBoundPriceAction";

}

AdBoundPriceMethod generateBoundPriceMethod(const std::string& type, const Json& settings)
{
    if (const auto create = RuleReader(settings, boundPriceOwner).lookUp(boundPriceMethods, type, "type"))
        return (*create)(settings);
    return [] { return 0.F; };
}

AdBoundPriceAction::AdBoundPriceAction(const Json& bounds)
{
    const RuleReader reader(bounds, boundPriceOwner);
    // This only reports. A value that is not an array has no items, so no entry is made and every
    // bound is 0.
    reader.expect(bounds.is_array(), "bounds is not array");
    for (const Json& entry : bounds.array_items()) {
        // Made before the target is known, so the settings of an entry without a usable target are
        // still checked. Its method is then dropped.
        AdBoundPriceMethod method = generateBoundPriceMethod(entry["type"].string_value(), entry);
        const Json& named = entry["target"];
        std::optional<AdBoundPriceTarget> target;
        // The first key present decides. An unknown adType drops the entry, even if it also has a
        // valid adShowType.
        if (tarvik::hasKey(named, "adId"))
            target = named["adId"].string_value();
        else if (tarvik::hasKey(named, "adType"))
            target = reader.lookUp(kStringAdTypeMap, named["adType"].string_value(), "adType");
        else if (tarvik::hasKey(named, "adShowType"))
            target = reader.lookUp(kStringAdShowTypeMap, named["adShowType"].string_value(), "adShowType");
        // A later entry for the same target replaces the earlier one.
        if (target)
            methods[*target] = std::move(method);
    }
}

float AdBoundPriceAction::getBoundPrice(AdShowType showType, AdType adType, const std::string& adId) const
{
    // The variant also compares which alternative it holds, so an ad type and a show type of equal
    // numeric value remain different keys.
    for (const AdBoundPriceTarget& target : std::initializer_list<AdBoundPriceTarget> { adId, adType, showType }) {
        if (const auto found = methods.find(target); found != methods.end())
            return found->second();
    }
    return 0;
}

}
