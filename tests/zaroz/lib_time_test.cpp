/*
 * Checks LibTime's day and week numbers, durations and texts while the clock stands still at
 * chosen moments. The parameterised tests run in four time zones, set before each test and taken
 * back after it, so a result that depends on the zone or on summer time fails in one of them.
 * setNow turns a local date into the clock's time, and the static methods that ask for the present
 * are checked against that. The last two tests need no zone.
 */
#include "src/zaroz/tools/lib_time.h"

#include "platform/base/clock.h"

#include <cstdlib>
#include <gtest/gtest.h>

using zaroz::LibTime;

namespace {

// The same calendar wherever the player is.
class LibTimeTest : public testing::TestWithParam<const char*> {
protected:
    void SetUp() override { setenv("TZ", GetParam(), 1); }
    void TearDown() override
    {
        unsetenv("TZ");
        os::clock::reset();
    }
    // The extra 0.9 s checks that fractions are cut off: rounding would give the next second.
    // getUTC depends on the zone, so SetUp must have run.
    static void setNow(const LibTime& time) { os::clock::freeze(static_cast<double>(time.getUTC()) + 0.9); }
};

INSTANTIATE_TEST_SUITE_P(Zones, LibTimeTest, testing::Values("UTC", "Asia/Shanghai", "America/New_York", "Pacific/Auckland"));

TEST_P(LibTimeTest, numbersDaysAndWeeks)
{
    struct {
        LibTime date;
        // Day 1 is Monday, 1 January 1900. With weeks from Monday, 9 June 2025 is day 45816 and
        // 45815 / 7 = 6545, so week 6546 begins there; with weeks from Tuesday it begins a day
        // later.
        int day, mondayWeek, tuesdayWeek, weekday;
    } cases[] = {
        { { 1900, 1, 1 }, 1, 1, 1, 1 },
        { { 2000, 1, 1 }, 36525, 5218, 5218, 6 },
        { { 2024, 2, 29 }, 45350, 6479, 6479, 4 },
        { { 2025, 6, 8 }, 45815, 6545, 6545, 7 },
        { { 2025, 6, 9 }, 45816, 6546, 6545, 1 },
        { { 2025, 6, 10 }, 45817, 6546, 6546, 2 },
    };
    for (const auto& [date, day, mondayWeek, tuesdayWeek, weekday] : cases) {
        SCOPED_TRACE(date.toSaveStr());
        EXPECT_EQ(date.daysTo19000101(), day);
        EXPECT_EQ(date.weekIDTo19000101(), mondayWeek);
        EXPECT_EQ(date.weekIDTo19000101(2), tuesdayWeek);
        EXPECT_EQ(date.weekDayIn_1_7(), weekday);
        // The last second of the day still belongs to it. This count starts at 0, hence day - 1.
        EXPECT_EQ(LibTime::todayTo19000101(date.getUTC() + 86399), day - 1);
        setNow({ date.year, date.month, date.day, 13, 5, 7 });
        EXPECT_EQ(LibTime::dayToTime(day - 1), LibTime::current());
    }
    // The days before March, 31 + 28: 1900 was not a leap year.
    EXPECT_EQ(LibTime::daysTo19000101(1900, 3), 59);

    LibTime first, last;
    LibTime::weekID2Time(6546, first, last, 1);
    EXPECT_EQ(first.YMDID(), 20250609);
    EXPECT_EQ(last.YMDID(), 20250615);
}

TEST_P(LibTimeTest, fridayAfternoonIsTheSameInSummerAndWinter)
{
    for (const LibTime& now : { LibTime { 2025, 1, 29, 9, 30 }, LibTime { 2025, 7, 30, 9, 30 } }) {
        LibTime target = now;
        // From Wednesday 09:30 to Friday 16:00 is +2 days, +7 hours, -30 minutes. 30 July + 2 runs
        // past the month's end, which localFormat turns into 1 August.
        target += { 0, 0, 5 - now.weekDayIn_1_7(), 16 - now.hour, -now.minute };
        target.localFormat();
        EXPECT_EQ(target.toStr(LibTime::HMS, ":", false), "16:00:00");
        EXPECT_EQ(target.weekDayIn_1_7(), 5);
        target += { 0, 0, 30 };
        target.localFormat();
        EXPECT_EQ(target.hour, 16);
        // 30 days after 31 January is 2 March, which skips February, hence the extra month; 30
        // days after 1 August is still in August.
        EXPECT_EQ(target.month, now.month + 1 + (now.month == 1));
    }
}

TEST_P(LibTimeTest, durations)
{
    const LibTime later { 2025, 6, 9, 12, 30, 15 }, earlier { 2025, 6, 8, 11, 29, 14 };
    EXPECT_EQ(later.delta(earlier), (LibTime { 0, 0, 1, 1, 1, 1 }));
    EXPECT_EQ(earlier.delta(later), (LibTime { 0, 0, -1, -1, -1, -1 }));
    EXPECT_FALSE(earlier.delta(later).isValid());
    EXPECT_TRUE(later.delta(later).isZero());
    setNow({ 2025, 6, 9, 10 });
    // The 14 hours left are written as 13:59:60, without carrying the seconds.
    EXPECT_EQ(LibTime::remainInDay(), (LibTime { 0, 0, 0, 13, 59, 60 }));
    // 9 June 2025 is a Monday: six more days in a week from Monday, the last day of one from
    // Tuesday.
    EXPECT_EQ(LibTime::current().remainInWeek(1), (LibTime { 0, 0, 6, 13, 59, 60 }));
    EXPECT_EQ(LibTime::current().remainInWeek(2), (LibTime { 0, 0, 0, 13, 59, 60 }));
}

TEST_P(LibTimeTest, texts)
{
    const LibTime time { 2025, 6, 9, 16, 26, 0 };
    EXPECT_EQ(time.toSaveStr(), R"({"d": 9, "h": 16, "min": 26, "mon": 6, "s": 0, "y": 2025})");
    EXPECT_EQ(time.toStr(LibTime::MDY, " ", true), "June 09 2025");
    EXPECT_EQ(time.toStr(LibTime::YMDHMS, "-", false), "2025-06-09-16-26-00");
    EXPECT_EQ(time.toStr({ LibTime::Hour, LibTime::Minute, LibTime::Unit(3) }, ":", false), "16:26:");

    LibTime read { 1, 2, 3, 4, 5, 6 };
    read.initByStr("kein JSON");
    // The year is replaced, a value that is no number becomes 0, the unknown key is ignored, and
    // fields without a key keep what they had.
    read.initByStr(R"({"y": 2025, "h": "x", "hour": 9})");
    EXPECT_EQ(read, (LibTime { 2025, 2, 3, 0, 5, 6 }));
}

TEST(LibTimeMonthTest, lengths)
{
    EXPECT_EQ(LibTime::daysInMonth(2024, 2), 29);
    EXPECT_EQ(LibTime::daysInMonth(1900, 2), 28);
    EXPECT_EQ(LibTime::daysInMonth(2025, 13), 30);
    EXPECT_EQ(LibTime::daysInMonth(LibTime::getMonthID(2024, 12)), 31);
    EXPECT_EQ(LibTime::daysInMonth(LibTime::getMonthID(2024, 2)), 29);
    EXPECT_EQ(LibTime::dayEnough(2025, 4, 30), 0);
}

TEST(LibTimeDebugTest, offsetIsStoredAndReadInDebugMode)
{
    os::clock::freeze(1749450000);
    const LibTime before = LibTime::current();
    LibTime::offsetForDebug({ 0, 0, 1 });
    EXPECT_EQ(LibTime::current().delta(before), (LibTime { 0, 0, 1 }));
    // Offsets add up, so this takes back the day added before and leaves none behind for later
    // tests.
    LibTime::offsetForDebug({ 0, 0, -1 });
    EXPECT_EQ(LibTime::current(), before);
    os::clock::reset();
}

}
