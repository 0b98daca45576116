/*
 * Keeps the server's time as a pair, the server's seconds at the first good fetch and the device's
 * uptime at that moment, and moves it on by the uptime gained since. The calendar functions break
 * a time into a local date, change some fields and turn it back into seconds. The time zone offset
 * is stored once in the user defaults and read from there.
 */
#include "src/kiv_core/time/net_time.h"

#include "platform/base/clock.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/platform.h"

namespace kivutils {

namespace {

constexpr char offsetKey[] = "UserDefaultKey_RUNetTime_TimeZoneOffset";
constexpr char recordedKey[] = "UserDefaultKey_RUNetTime_TimeZoneRecord";

int64_t atHour(std::tm date, int hour)
{
    date.tm_hour = hour;
    date.tm_min = date.tm_sec = 0;
    return os::clock::fromLocalTime(date);
}

int uptime() { return static_cast<int>(Platform::getInstance()->getSystemUpTime()); }

}

NetTime* NetTime::getInstance()
{
    static NetTime* instance = [] {
        auto* clock = new NetTime;
        clock->recordUserTimeZoneOffset();
        return clock;
    }();
    return instance;
}

int64_t NetTime::getCurrentTime()
{
    // Below 1 means not known yet, so each call asks the platform again until it answers. The
    // uptime is taken right after, as the two belong together: 1000 fetched at uptime 50 gives
    // 1030 at uptime 80.
    if (serverTimeAtFetch < 1) {
        serverTimeAtFetch = Platform::getInstance()->getServerTime();
        if (serverTimeAtFetch < 1)
            return 0;
        uptimeAtFetch = uptime();
    }
    return int64_t { uptime() } - uptimeAtFetch + serverTimeAtFetch;
}

int NetTime::getCurrentTimeWithTimeZone() { return serverTimeAtFetch + getUserTimeZoneOffset(); }

int NetTime::getUserDeviceTime() { return static_cast<int>(os::clock::wholeSeconds()); }

int NetTime::getUserTimeZoneOffset() { return vestra::UserDefaults::getInstance()->getIntegerForKey(offsetKey); }

void NetTime::recordUserTimeZoneOffset()
{
    auto* defaults = vestra::UserDefaults::getInstance();
    // A stored offset of 0 is a real one (UTC), so a flag of its own tells whether it was
    // recorded.
    if (defaults->getBoolForKey(recordedKey))
        return;
    defaults->setIntegerForKey(offsetKey, static_cast<int>(os::clock::localTime(getUserDeviceTime()).tm_gmtoff));
    defaults->setBoolForKey(recordedKey, true);
}

int64_t NetTime::getTimeInThisWeek(int time, int weekday, int hour)
{
    std::tm date = os::clock::localTime(time);
    // Counts forward only: from Wednesday (3) to Monday (1) is (1 - 3 + 7) % 7 = 5 days, and the
    // same weekday gives 0 even when the hour has passed.
    date.tm_mday += (weekday - date.tm_wday + 7) % 7;
    return atHour(date, hour);
}

int64_t NetTime::getTimeInTheMonth(int time, int day, int hour)
{
    std::tm date = os::clock::localTime(time);
    date.tm_mday = day;
    return atHour(date, hour);
}

int64_t NetTime::getTimeInCurDay(int time, int hour) { return atHour(os::clock::localTime(time), hour); }

int NetTime::getTimeInNextDay(int time, int hour)
{
    return static_cast<int>(getTimeInCurDay(time, hour)) + os::clock::secondsPerDay;
}

int NetTime::getMonthlySecond(int64_t time)
{
    std::tm date = os::clock::localTime(time);
    ++date.tm_mon;
    return static_cast<int>(os::clock::fromLocalTime(date) - time);
}

int getLocalToday()
{
    std::tm now = os::clock::localTime(os::clock::wholeSeconds());
    // tm_year counts from 1900 and 25550 is 70 * 365. The quarter adds the leap days of finished
    // years: 1 January 1973 gives 0 + 26645 + 1 - 25550 = 1096.
    return now.tm_yday + 365 * now.tm_year + (now.tm_year - 69) / 4 - 25550;
}

}
