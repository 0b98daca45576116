// A local date and time, or a duration, as six plain numbers; and the numbering of days and weeks since 1900-01-01, which
// was a Monday. Fields may leave their ranges until localFormat() carries them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace zaroz {

class LibTime {
public:
    enum Unit { Year = 1, Month = 2, Day = 4, Hour = 8, Minute = 16, Second = 32 };
    static const std::vector<Unit> MD, MY, YM, HMS, MDY, YMD, YMDHMS, DH;

    int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0;

    // --- Moments --------------------------------------------------------------------------------------------------------
    static LibTime current(); // Includes the debug offset.
    static int64_t currentUTC(); // The same as seconds since 1970. It stays exact in the repeated hour when summer time ends.
    static LibTime stampToTime(int64_t seconds); // since 1970
    int64_t getUTC() const; // seconds since 1970
    void localFormat(); // carries fields that are out of range
    int getHourID() const; // hours since 1970

    // --- Days since 1900-01-01: its number is 1, its index 0 ---------------------------------------------------------------
    int daysTo19000101() const; // the number
    static int daysTo19000101(int year, int month); // the index of the month's first day
    static int todayTo19000101(); // Returns today's index by the real clock, without the debug offset.
    static int todayTo19000101(int64_t seconds);
    static LibTime dayToTime(int index); // at the present time of day
    static int64_t secondsTo19000101(); // Despite its name, it counts seconds since 1970 by the real clock.

    // --- Weeks, beginning with the weekday `first`: Monday 1 to Sunday 7 ----------------------------------------------------
    int weekDayIn_1_7() const;
    int weekIDTo19000101(int first = 1) const;
    static void weekID2Time(int week, LibTime& start, LibTime& end, int first); // first and last day, at the present time of day
    bool equalWeek(const LibTime& other) const { return weekIDTo19000101() == other.weekIDTo19000101(); }

    // --- Months -----------------------------------------------------------------------------------------------------------
    static int getMonthID(int year, int month) { return year * 12 + month; }
    int getMonthID() const { return getMonthID(year, month); }
    int YMID() const { return year * 10000 + month * 100; }
    int YMDID() const { return YMID() + day; }
    static int daysInYear(int year);
    static int daysInMonth(int year, int month);
    static int daysInMonth(int monthID);
    static int dayEnough(int year, int month, int day) { return day - daysInMonth(year, month); } // 0 on the last day
    static bool dayExist(int year, int month, int day) { return day <= daysInMonth(year, month); }

    // --- Durations: days, hours, minutes and seconds ------------------------------------------------------------------------
    LibTime delta(const LibTime& other) const; // Returns this minus the other; all fields have the same sign.
    LibTime deltaByUTC(const LibTime& other) const { return delta(other); }
    static LibTime remainInDay(); // up to 60 seconds in its last minute
    LibTime remainInWeek(int first) const;
    static float sec2Min(int seconds) { return static_cast<float>(seconds / 60.0); }
    LibTime& operator+=(const LibTime& other);
    LibTime& operator-=(const LibTime& other);
    bool isValid() const; // True if no field is negative.
    bool isZero() const { return *this == LibTime(); }
    bool operator==(const LibTime&) const = default;

    // --- Texts ------------------------------------------------------------------------------------------------------------
    std::string toStr(const std::vector<Unit>& units, const std::string& separator, bool monthNames) const;
    std::string toSaveStr() const;
    void initByStr(const std::string& text); // takes what it finds

    // --- For trying things out ----------------------------------------------------------------------------------------------
    static void setDebugEnable(bool on); // Enabling also applies the offset stored by earlier runs.
    static void offsetForDebug(const LibTime& delta);
};

}
