/*
 * Converts between clock stamps, calendar fields, day and week numbers, and texts. A LibTime
 * serves both as a moment and as a duration, and its fields are plain numbers that arithmetic does
 * not carry over. Moments pass through stampToTime and getUTC, which use local time; day and week
 * numbers are counted from 1 January 1900. The current moment can be shifted by an offset shared
 * by the whole program, which is kept in the user defaults and read back in debug mode.
 */
#include "src/zaroz/tools/lib_time.h"

#include "platform/base/clock.h"
#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/json/json_values.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

namespace zaroz {

namespace {

constexpr const char* offsetKey = "2025_06_09_16_26_LibTime_offsetForDebug";

struct Field {
    LibTime::Unit unit;
    int LibTime::*value;
    const char* savedKey;
};
// Sums, validity checks, texts and saving all run over this table, so a unit missing here is
// missing in each of them. The keys are part of saved offsets; renaming one would make its old
// value unreadable.
constexpr Field fields[] = {
    { LibTime::Year, &LibTime::year, "y" },
    { LibTime::Month, &LibTime::month, "mon" },
    { LibTime::Day, &LibTime::day, "d" },
    { LibTime::Hour, &LibTime::hour, "h" },
    { LibTime::Minute, &LibTime::minute, "min" },
    { LibTime::Second, &LibTime::second, "s" },
};

constexpr const char* monthNames[] = { "January", "February", "March", "April", "May", "June", "July", "August", "September",
    "October", "November", "December" };

bool isDebug = false;
LibTime timeOffset;

LibTime fromFields(const std::tm& time)
{
    return { time.tm_year + 1900, time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec };
}

std::tm toFields(const LibTime& time)
{
    // Zeroed, so tm_isdst is 0 as well, which mktime takes as standard time.
    std::tm result {};
    result.tm_year = time.year - 1900;
    result.tm_mon = time.month - 1;
    result.tm_mday = time.day;
    result.tm_hour = time.hour;
    result.tm_min = time.minute;
    result.tm_sec = time.second;
    return result;
}

// Years up to 1900 give 0, as the loop does not run for them.
int daysBeforeYear(int year)
{
    int days = 0;
    for (int y = 1900; y < year; ++y)
        days += LibTime::daysInYear(y);
    return days;
}

}

// The order in these lists is the order in which toStr writes the units.
const std::vector<LibTime::Unit> LibTime::MD { Month, Day };
const std::vector<LibTime::Unit> LibTime::MY { Month, Year };
const std::vector<LibTime::Unit> LibTime::YM { Year, Month };
const std::vector<LibTime::Unit> LibTime::HMS { Hour, Minute, Second };
const std::vector<LibTime::Unit> LibTime::MDY { Month, Day, Year };
const std::vector<LibTime::Unit> LibTime::YMD { Year, Month, Day };
const std::vector<LibTime::Unit> LibTime::YMDHMS { Year, Month, Day, Hour, Minute, Second };
const std::vector<LibTime::Unit> LibTime::DH { Day, Hour };

// --- Moments ----------------------------------------------------------------------------------------------------------

LibTime LibTime::current() { return stampToTime(currentUTC()); }

int64_t LibTime::currentUTC()
{
    // The saved offset is read only in debug mode and while none is set. An offset already in
    // memory is added in either mode.
    if (isDebug && timeOffset.isZero())
        timeOffset.initByStr(vestra::UserDefaults::getInstance()->getStringForKey(offsetKey));
    // Only days and smaller units shift the clock; months and years in the offset have no effect,
    // since their length varies.
    const int offset
        = timeOffset.day * os::clock::secondsPerDay + timeOffset.hour * 3600 + timeOffset.minute * 60 + timeOffset.second;
    return os::clock::wholeSeconds() + offset;
}

LibTime LibTime::stampToTime(int64_t seconds) { return fromFields(os::clock::localTime(seconds)); }

int64_t LibTime::getUTC() const { return os::clock::fromLocalTime(toFields(*this)); }

void LibTime::localFormat() { *this = stampToTime(getUTC()); }

// Minutes and seconds are left out, so all moments within one hour give the same number.
int LibTime::getHourID() const
{
    std::tm time = toFields({ year, month, day, hour });
    return static_cast<int>(std::mktime(&time) / 3600); // reads the hour as winter time, always
}

// --- Days -------------------------------------------------------------------------------------------------------------

int LibTime::daysTo19000101() const { return daysTo19000101(year, month) + day; }

// Counts the days before the month begins. With the day added, 1 January 1900 is 1.
int LibTime::daysTo19000101(int year, int month)
{
    int days = daysBeforeYear(year);
    for (int m = 1; m < month; ++m)
        days += daysInMonth(year, m);
    return days;
}

// Takes the real clock, without the offset that current adds.
int LibTime::todayTo19000101() { return todayTo19000101(os::clock::wholeSeconds()); }

// Counts from 0, since tm_yday does: 1 January 1900 is 0, one less than daysTo19000101 gives.
// dayToTime expects this count.
int LibTime::todayTo19000101(int64_t seconds)
{
    const std::tm time = os::clock::localTime(seconds);
    return daysBeforeYear(time.tm_year + 1900) + time.tm_yday;
}

LibTime LibTime::dayToTime(int index)
{
    // The result keeps the present time of day; only the date is replaced. A negative index leaves
    // the date at zero.
    LibTime time = current();
    time.year = time.month = time.day = 0;
    if (index < 0)
        return time;
    // Whole years and then whole months are taken off: index 31 stays in 1900, loses the 31 days
    // of January and ends as 1 February.
    for (time.year = 1900; index >= daysInYear(time.year); ++time.year)
        index -= daysInYear(time.year);
    for (time.month = 1; index >= daysInMonth(time.year, time.month); ++time.month)
        index -= daysInMonth(time.year, time.month);
    time.day = index + 1;
    return time;
}

int64_t LibTime::secondsTo19000101() { return os::clock::wholeSeconds(); }

// --- Weeks ------------------------------------------------------------------------------------------------------------

int LibTime::weekDayIn_1_7() const
{
    const int weekday = os::clock::localTime(getUTC()).tm_wday;
    return weekday == 0 ? 7 : weekday;
}

// 1 January 1900 was a Monday, so first is the weekday that begins a week, 1 for Monday. With 1,
// days 1 to 7 are week 1 and day 8 begins week 2.
int LibTime::weekIDTo19000101(int first) const { return (daysTo19000101() - first) / 7 + 1; }

void LibTime::weekID2Time(int week, LibTime& start, LibTime& end, int first)
{
    // The reverse of weekIDTo19000101, less one because dayToTime counts from 0: week 1 with first
    // 1 gives indexes 0 and 6, the 1st and 7th of January 1900.
    start = dayToTime(week * 7 + first - 8);
    end = dayToTime(week * 7 + first - 2);
}

// --- Months -----------------------------------------------------------------------------------------------------------

int LibTime::daysInYear(int year) { return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0 ? 366 : 365; }

int LibTime::daysInMonth(int year, int month)
{
    switch (month) {
    case 1:
    case 3:
    case 5:
    case 7:
    case 8:
    case 10:
    case 12: return 31;
    // The other eleven months have 337 days together, which leaves 28 or 29.
    case 2: return daysInYear(year) - 337;
    default: return 30;
    }
}

// The id is year * 12 + month. 2024 * 12 + 2 = 24290 splits back into 2024 and 2, so 29 days; a
// December leaves no remainder and would be read as month 0 of the next year.
int LibTime::daysInMonth(int monthID) { return monthID % 12 == 0 ? 31 : daysInMonth(monthID / 12, monthID % 12); }

// --- Durations --------------------------------------------------------------------------------------------------------

LibTime LibTime::delta(const LibTime& other) const
{
    const int64_t seconds = getUTC() - other.getUTC();
    // Takes the rest within the larger unit and divides it by the smaller. 93784 seconds are 1
    // day, 2 hours, 3 minutes and 4 seconds. If other is later, division truncates towards zero,
    // so no part is positive.
    const auto part = [seconds](int64_t whole, int64_t unit) { return static_cast<int>(seconds % whole / unit); };
    return { 0, 0, static_cast<int>(seconds / os::clock::secondsPerDay), part(os::clock::secondsPerDay, 3600), part(3600, 60),
        part(60, 1) };
}

LibTime LibTime::remainInDay()
{
    const LibTime time = current();
    // Counts up to midnight: at 22:30:15 it gives 1:29:45. On a full minute the seconds are 60,
    // not 0 with one more minute.
    return { 0, 0, 0, 23 - time.hour, 59 - time.minute, 60 - time.second };
}

LibTime LibTime::remainInWeek(int first) const
{
    // Whole days left after this one: with weeks from Monday, a Wednesday gives 6 - (3 - 1 + 7) %
    // 7 = 4.
    return { 0, 0, 6 - (weekDayIn_1_7() - first + 7) % 7, 23 - hour, 59 - minute, 60 - second };
}

LibTime& LibTime::operator+=(const LibTime& other)
{
    // Nothing is carried: 50 minutes plus 20 are 70 minutes.
    for (const Field& field : fields)
        this->*field.value += other.*field.value;
    return *this;
}

LibTime& LibTime::operator-=(const LibTime& other)
{
    for (const Field& field : fields)
        this->*field.value -= other.*field.value;
    return *this;
}

bool LibTime::isValid() const
{
    // Tells a duration that has run out, since delta and subtraction can leave negative fields;
    // upper limits are not checked.
    return std::all_of(std::begin(fields), std::end(fields), [this](const Field& field) { return this->*field.value >= 0; });
}

// --- Texts ------------------------------------------------------------------------------------------------------------

std::string LibTime::toStr(const std::vector<Unit>& units, const std::string& separator, bool withMonthNames) const
{
    std::string text;
    for (size_t i = 0; i < units.size(); ++i) {
        const auto* field
            = std::find_if(std::begin(fields), std::end(fields), [&](const Field& f) { return f.unit == units[i]; });
        if (field == std::end(fields))
            continue;
        const int value = this->*field->value;
        // A month outside 1 to 12, as durations have, is written as a number.
        if (withMonthNames && field->unit == Month && value >= 1 && value <= 12)
            text += monthNames[value - 1];
        else
            text += (std::abs(value) < 10 ? "0" : "") + std::to_string(value);
        if (i + 1 < units.size())
            text += separator;
    }
    return text;
}

std::string LibTime::toSaveStr() const
{
    json11::Json::object members;
    for (const Field& field : fields)
        members[field.savedKey] = this->*field.value;
    return json11::Json(members).dump();
}

void LibTime::initByStr(const std::string& text)
{
    const json11::Json saved = kivcore::parseJson(text);
    for (const Field& field : fields) {
        // A field missing from the text keeps its present value.
        if (saved.object_items().contains(field.savedKey))
            this->*field.value = saved[field.savedKey].int_value();
    }
}

// --- For trying things out ----------------------------------------------------------------------------------------------

void LibTime::setDebugEnable(bool on) { isDebug = on; }

void LibTime::offsetForDebug(const LibTime& delta)
{
    // Offsets add up: two calls with one hour shift the clock by two.
    timeOffset += delta;
    vestra::UserDefaults::getInstance()->setStringForKey(offsetKey, timeOffset.toSaveStr());
    vestra::UserDefaults::getInstance()->flush();
}

}
