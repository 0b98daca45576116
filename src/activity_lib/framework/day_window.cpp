/*
 * Tells how long ago the first open window of a comma list began. secondsIntoDayWindow tries the
 * tokens in their order, and secondsIntoToken places the local time in a week that starts on
 * Monday at 08:00. Named windows come from the table, while remainder tokens go to isRemainderDay.
 */
#include "src/activity_lib/framework/day_window.h"

#include "platform/base/clock.h"
#include "src/kiv_core/text.h"

namespace actlib {

namespace {

constexpr int dayTurnsAt = 8 * secondsPerHour, secondsPerWeek = 7 * secondsPerDay;

struct DayWindow {
    std::string_view name;
    int firstDay, days; // Monday is day 0.
};
constexpr DayWindow dayWindows[] { { "Fri", 4, 1 }, { "Sat", 5, 1 }, { "Sun", 6, 1 }, { "weekend", 4, 3 }, { "workday", 0, 4 } };

bool isRemainderDay(const std::string& token, Stamp now)
{
    const std::vector<std::string> parts = kivcore::split(token, "-");
    if (parts.size() != 3)
        return false;
    const int divisor = kivcore::leadingInt(parts[1]);
    // With "Remainder-3-1" day number 100 is open, since 100 % 3 is 1. A divisor of 0 must be
    // caught before the %, and closes the window.
    return divisor != 0 && calendar::dayNumber(now - dayTurnsAt) % divisor == kivcore::leadingInt(parts[2]);
}

std::optional<int> secondsIntoToken(const std::string& token, Stamp now)
{
    const std::tm time = os::clock::localTime(now);
    const int intoWeek = (calendar::weekday(now) - 1) * secondsPerDay + time.tm_hour * secondsPerHour
        + time.tm_min * secondsPerMinute + time.tm_sec - dayTurnsAt;
    if (token == "weekly")
        return intoWeek;
    if (token.find("Remainder") != std::string::npos)
        return isRemainderDay(token, now) ? std::optional(0) : std::nullopt;
    for (const auto& [name, firstDay, days] : dayWindows) {
        const int offset = intoWeek - firstDay * secondsPerDay;
        // The offset stays above minus one week, so adding one week keeps % from giving a
        // negative. On Monday at 07:00 "Sun" has the offset -522000, which wraps to 82800: 23
        // hours in.
        const int wrapped = (offset + secondsPerWeek) % secondsPerWeek;
        // The weekend lasts until the day turns on Monday morning. By then a new week has begun, so the offset is negative.
        if (token == name && wrapped < days * secondsPerDay)
            return name == "weekend" ? offset : wrapped;
    }
    return {};
}

}

std::optional<int> secondsIntoDayWindow(const std::string& timeLimit, Stamp now)
{
    if (timeLimit.empty())
        return 0;
    for (const std::string& token : kivcore::split(timeLimit, ",")) {
        // The order of the list counts: on Saturday at 09:00 "Sat,weekend" gives 3600, but
        // "weekend,Sat" gives 90000.
        if (const std::optional<int> offset = secondsIntoToken(token, now))
            return offset;
    }
    return {};
}

}
