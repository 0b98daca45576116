// The server's time, told once by the application layer and moved on by the device's uptime; and calendar questions in
// local time. Engine thread only.
#pragma once

#include "platform/engine/object/ref.h"

#include <cstdint>

namespace kivutils {

class NetTime : public vestra::Ref {
public:
    static NetTime* getInstance(); // records the time zone on first use

    void initNetTime() { recordUserTimeZoneOffset(); }
    void enterForeground() { }

    int64_t getCurrentTime(); // 0 while the server's time is unknown
    int getCurrentTimeWithTimeZone();
    int getUserDeviceTime();

    // The offset from UTC in seconds at the first start after installation; it does not follow the player's journeys.
    int getUserTimeZoneOffset();
    void recordUserTimeZoneOffset();
    int convertToUserTimezone(int time, int offset) { return time + offset; }

    // At hour:00:00.
    int64_t getTimeInThisWeek(int time, int weekday, int hour); // 0 = Sunday; the same day or within the next six
    int64_t getTimeInTheMonth(int time, int day, int hour);
    int64_t getTimeInCurDay(int time, int hour);
    int getTimeInNextDay(int time, int hour);
    int getMonthlySecond(int64_t time); // until the same date and time of the next month

private:
    int uptimeAtFetch = 0;
    int serverTimeAtFetch = 0;
};

int getLocalToday(); // days from 1970-01-01 to the local date

}
