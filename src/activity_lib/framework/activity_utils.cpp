/*
 * Answers questions of time for the activities: current stamps, durations as text and back, the
 * next occurrence of a time of day, and local calendar days. The stamps are whole seconds, and the
 * two target methods share nextUtcTime(), which counts in UTC, while the calendar functions go
 * through local date fields. The unit texts and the ActivityPlatform are single shared objects, so
 * a change to either is seen by all later calls.
 */
#include "src/activity_lib/framework/activity_utils.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "src/kiv_core/text.h"
#include "src/kiv_core/time/kiv_time.h"
#include "src/kiv_core/time/net_time.h"
#include "src/kivutils/node_helpers.h"
#include "src/zaroz/tools/lib_time.h"

#include <algorithm>
#include <array>
#include <limits>

namespace actlib {

namespace {

// The order is that of the values in formatTimeAsString(), which uses one index for both.
struct TimeUnits {
    std::vector<std::string> texts { "s", "m", "h", "d" };
};

// Division by whole days finds midnight in UTC. At 10:00 with a margin of 600 seconds, 09:55 still
// counts and is returned although it has passed; 09:45 does not, and moves on by one period.
Stamp nextUtcTime(Stamp now, int64_t margin, int daysLater, int hour, int minute, int periodInDays)
{
    const Stamp target = (now / secondsPerDay + daysLater) * secondsPerDay + hour * secondsPerHour + minute * secondsPerMinute;
    return target + margin >= now ? target : target + periodInDays * secondsPerDay;
}

std::tm localDateOf(Stamp moment)
{
    std::tm fields = os::clock::localTime(moment);
    fields.tm_hour = fields.tm_min = fields.tm_sec = 0;
    return fields;
}

}

Stamp ActivityUtils::getUTC() { return zaroz::LibTime::currentUTC(); }

Stamp ActivityUtils::getServerTime() { return kivcore::KivTime::getInstance()->getTimeInfo().timestamp; }

std::string ActivityUtils::formatTimeAsString(int seconds, int maxParts, bool keepParts, bool skipZero)
{
    const std::array values { seconds % secondsPerMinute, seconds % secondsPerHour / secondsPerMinute,
        seconds % secondsPerDay / secondsPerHour, seconds / secondsPerDay };
    const auto textOf = [&](int unit) { return std::to_string(values[unit]) + os::singleton<TimeUnits>()->texts[unit]; };

    int unit = static_cast<int>(values.size()) - 1;
    // Leading zero units are dropped, but seconds always remain. With `keepParts` and two parts,
    // 40 seconds stop at the minutes and give "0m 40s".
    while (unit > 0 && values[unit] <= 0 && !(keepParts && unit < maxParts))
        unit--;
    std::string text;
    for (; unit >= 0 && maxParts > 0; unit--) {
        // A skipped zero does not use up a part: 3605 seconds give "1h 5s" with `skipZero` and "1h
        // 0m" without.
        if (values[unit] <= 0 && skipZero)
            continue;
        text += (text.empty() ? "" : " ") + textOf(unit);
        maxParts--;
    }
    // When every part was skipped, as for 0 seconds with `skipZero`, the seconds are still shown.
    return text.empty() ? textOf(0) : text;
}

void ActivityUtils::showTimingInLable(vestra::Node* label, const std::function<std::string()>& text)
{
    constexpr const char* key = "SCH_Update_Time";
    if (!label)
        return;
    // The fixed key allows one timing per label, so a new call replaces the former text function.
    label->unschedule(key);
    kivutils::setKivLabelOrLabelString(label, text());
    const auto refresh = [label, text](float) {
        if (const std::string now = text(); !now.empty())
            kivutils::setKivLabelOrLabelString(label, now);
    };
    label->schedule(refresh, 0.2F, key);
}

void ActivityUtils::setTimeUnits(const std::vector<std::string>& units)
{
    // A fresh object tells how many texts are needed, whatever was installed before.
    if (units.size() >= TimeUnits().texts.size())
        os::singleton<TimeUnits>()->texts = units;
}

int ActivityUtils::parseDuration(const std::string& text)
{
    constexpr std::pair<std::string_view, int64_t> units[] { { "", 1 }, { "s", 1 }, { "m", secondsPerMinute },
        { "h", secondsPerHour }, { "d", secondsPerDay } };
    const size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
    // The whole rest after the digits must equal a unit: "30m" gives 1800, while "1h30m" leaves
    // "h30m" and gives 0.
    for (const auto& [unit, length] : units) {
        // The product is taken in 64 bits and then capped, as "30000d" would be 2592000000
        // seconds, more than an int holds.
        if (text.substr(digits) == unit)
            return static_cast<int>(std::min<int64_t>(kivcore::leadingInt(text) * length, std::numeric_limits<int>::max()));
    }
    return 0;
}

Stamp ActivityUtils::utcToLocal(Stamp stamp) { return os::clock::fromLocalTime(os::clock::localTime(stamp)); }

void ActivityUtils::toLocalTime(ActivityTimeInfo& info) { std::ranges::transform(info.stamps, info.stamps, utcToLocal); }

Stamp ActivityUtils::my_timegm(std::tm fields) { return os::clock::fromUtcTime(fields); }

Stamp ActivityUtils::get_target_time_today(Stamp now, int64_t margin, int hour, int minute)
{
    return nextUtcTime(now, margin, 0, hour, minute, 1);
}

Stamp ActivityUtils::get_target_weekday_timestamp(Stamp now, int64_t margin, int weekday, int hour, int minute)
{
    // Adding 7 keeps the difference from going negative: from Friday (5) to Monday (1) it is 3
    // days. On the day itself it is 0, and once the margin has passed, the target is a week later.
    return nextUtcTime(now, margin, (weekday - os::clock::utcTime(now).tm_wday + 7) % 7, hour, minute, 7);
}

Stamp calendar::midnight(Stamp moment, int daysLater)
{
    std::tm fields = localDateOf(moment);
    // The day field is moved instead of adding 86400 seconds, since a day on which summer time
    // changes has 23 or 25 hours.
    fields.tm_mday += daysLater;
    return os::clock::fromLocalTime(fields);
}

Stamp calendar::startOfMonth(Stamp moment, int monthsLater)
{
    std::tm fields = localDateOf(moment);
    // The day is set before the month moves, or January 31 plus one month would name a February
    // 31.
    fields.tm_mday = 1;
    fields.tm_mon += monthsLater;
    return os::clock::fromLocalTime(fields);
}

// The C library counts from Sunday as 0: Sunday becomes 6 % 7 + 1 = 7, and Monday 7 % 7 + 1 = 1.
int calendar::weekday(Stamp moment) { return (os::clock::localTime(moment).tm_wday + 6) % 7 + 1; }

int calendar::dayOfYear(Stamp moment) { return os::clock::localTime(moment).tm_yday; }

int calendar::dayNumber(Stamp moment) { return zaroz::LibTime::todayTo19000101(moment); }

ActivityPlatform& ActivityPlatform::get() { return *os::singleton<ActivityPlatform>(); }

// Every question has an answer from the start, because calling an empty std::function throws. With
// no confirmed date, isTooFarAhead() stays false until the application installs its own answer.
ActivityPlatform::ActivityPlatform()
    : isNetworkAvailable([] { return false; })
    , networkTime([] { return kivutils::NetTime::getInstance()->getCurrentTime(); })
    , isDateConfirmed([] { return false; })
    , isDateRefuted([] { return false; })
    , firstVersionCode([] { return 0; })
{
}

}
