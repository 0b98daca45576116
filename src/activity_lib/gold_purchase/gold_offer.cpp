/*
 * Reads the gold offer from a JSON file and works out when it can be bought. windowAt turns the
 * weekly rule into calendar times, and isIntervalSatisfied compares the day of the last purchase
 * with today. The two are independent, so a caller needs both to agree.
 */
#include "src/activity_lib/gold_purchase/gold_offer.h"

#include "platform/base/json.h"
#include "src/kiv_core/json/json_values.h"
#include "src/kiv_core/log.h"
#include "src/kiv_core/text.h"

using actlib::Stamp;
namespace calendar = actlib::calendar;

std::optional<GoldOffer> GoldOffer::load(const std::string& path)
{
    const json11::Json root = kivcore::readJsonFile(path);
    if (!root.is_object()) {
        kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} is missing or damaged", path);
        return {};
    }
    GoldOffer offer;
    // In json11 a missing key or a value of another type reads as 0 or an empty text, so only the
    // root has to be checked.
    offer.activeLv = root["activeLv"].int_value();
    offer.timeLimit = root["timeLimit"].string_value();
    offer.intervalDays = parseIntervalDays(root["interval"].string_value());
    offer.otherIntervalDays = parseIntervalDays(root["otherinterval"].string_value());
    for (const auto& [name, count] : root["rewards"].object_items()) {
        if (count.is_number())
            offer.rewards[name] = count.int_value();
    }
    offer.originalPrice = root["originalPrice"].number_value();
    offer.discountPrice = root["discountPrice"].number_value();
    offer.title = root["title"].string_value();
    return offer;
}

int GoldOffer::parseIntervalDays(const std::string& text)
{
    return text.find('d') == std::string::npos ? 0 : kivcore::leadingInt(text);
}

std::optional<GoldOffer::Window> GoldOffer::windowAt(Stamp now) const
{
    struct Rule {
        const char* name;
        int firstDay, days;
    };
    // Days count from Monday as 1, so "weekend" is Friday to Sunday and "weekday" Monday to
    // Thursday.
    constexpr Rule rules[] { { "week", 1, 7 }, { "weekend", 5, 3 }, { "weekday", 1, 4 } };
    for (const Rule& rule : rules) {
        const int daysIn = calendar::weekday(now) - rule.firstDay;
        // On a Saturday "weekend" has daysIn 1, so the window runs from midnight one day back to
        // midnight two days ahead, when Monday begins.
        if (timeLimit == rule.name && daysIn >= 0 && daysIn < rule.days)
            return Window { calendar::midnight(now, -daysIn), calendar::midnight(now, rule.days - daysIn) };
    }
    return {};
}

// The days are those of the calendar, so that a week with a change of summer time does not delay the next window.
bool GoldOffer::isIntervalSatisfied(Stamp lastPurchase, Stamp now) const
{
    // With an interval of 7 and a last purchase on day 100, day 106 is too early and day 107 is
    // allowed. A stamp below 1 counts as no purchase.
    return lastPurchase < 1 || intervalDays < 1 || calendar::dayNumber(now) - calendar::dayNumber(lastPurchase) >= intervalDays;
}
