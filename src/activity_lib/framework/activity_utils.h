// The clock of all activities, the texts of times, and the local calendar.
#pragma once

#include "platform/base/clock.h"
#include "platform/base/completion.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace vestra {
class Node;
}

namespace actlib {

using Done = std::function<void()>;
using os::callIfSet;
using Stamp = int64_t; // Seconds since 1970.

inline constexpr int secondsPerMinute = 60, secondsPerHour = 3600;
using os::clock::secondsPerDay;
inline constexpr int longestAbsence = 28 * secondsPerDay; // After a longer one, the clock rather seems to be ahead.

struct ActivityTimeInfo {
    Stamp stamps[4] {};
};

class ActivityUtils {
public:
    static Stamp getUTC(); // The device clock, moved by the debug offset.
    static Stamp getServerTime();

    // --- Texts --------------------------------------------------------------------------------------------------------
    // 3700 seconds are "1h 1m". With `keepParts` leading zero parts fill up to `maxParts`.
    static std::string formatTimeAsString(int seconds, int maxParts = 2, bool keepParts = false, bool skipZero = false);
    static void showTimingInLable(vestra::Node* label, const std::function<std::string()>& text); // An empty text is skipped.
    static void setTimeUnits(const std::vector<std::string>& units); // Seconds first; fewer than four are ignored.
    static int parseDuration(const std::string& text); // A number with at most one unit: "30m". Anything else is 0.

    // --- Conversions --------------------------------------------------------------------------------------------------
    static Stamp utcToLocal(Stamp stamp);
    static void toLocalTime(ActivityTimeInfo& info);
    static Stamp my_timegm(std::tm fields);

    // The next such time in UTC. One that passed at most `margin` seconds ago still counts. Sunday is weekday 0.
    static Stamp get_target_time_today(Stamp now, int64_t margin, int hour, int minute);
    static Stamp get_target_weekday_timestamp(Stamp now, int64_t margin, int weekday, int hour, int minute);
};

// All in local time, and right across changes of summer time.
namespace calendar {
Stamp midnight(Stamp moment, int daysLater = 0); // At the start of the moment's day, or of a later or earlier one.
Stamp startOfMonth(Stamp moment, int monthsLater = 0);
int weekday(Stamp moment); // Monday is 1, Sunday is 7.
int dayOfYear(Stamp moment); // From 0.
int dayNumber(Stamp moment); // Days since 1900-01-01.
}

// What activities ask of the phone. The application installs the answers; until then there is no network.
struct ActivityPlatform {
    static ActivityPlatform& get();
    ActivityPlatform();

    // Whether a stored moment was made while the clock was ahead: it lies more than a day beyond the latest possible one. A clock
    // that is behind sees every true moment ahead, so this is never said without a confirmed date.
    bool isTooFarAhead(double moment, double latest) const { return moment > latest + secondsPerDay && isDateConfirmed(); }

    std::function<bool()> isNetworkAvailable;
    std::function<Stamp()> networkTime; // 0 while it is unknown.
    // Whether a time server has confirmed the device's date. Without that, a stored moment that lies ahead may be right and the
    // clock behind, and the end of a season may be the clock's fault.
    std::function<bool()> isDateConfirmed;
    std::function<bool()> isDateRefuted; // The time server tells another date. Without a network neither is known.
    std::function<int()> firstVersionCode; // Of the application, when it was installed.
};

}
