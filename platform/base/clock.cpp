/*
 * Reads the system's clocks and adds an offset that can be moved, one for wall time and one for
 * steady time. Wall readings go through one function and steady ones through another, so a shift
 * or freeze reaches every unit alike; processor time stays real.
 */
#include "platform/base/clock.h"

#include <atomic>
#include <chrono>

namespace os::clock {

namespace {

constexpr double nanosecondsPerSecond = 1e9;

std::atomic<int64_t> wallShift { 0 };
std::atomic<int64_t> steadyShift { 0 };
std::atomic<bool> frozen { false };

template <typename Clock> int64_t realNanoseconds()
{
    // While frozen the real part is 0, so a clock shows just its offset.
    return frozen ? 0 : std::chrono::duration_cast<std::chrono::nanoseconds>(Clock::now().time_since_epoch()).count();
}

int64_t wallNanoseconds() { return realNanoseconds<std::chrono::system_clock>() + wallShift; }

}

double seconds() { return static_cast<double>(wallNanoseconds()) / nanosecondsPerSecond; }

int64_t milliseconds() { return wallNanoseconds() / 1'000'000; }

int64_t wholeSeconds() { return wallNanoseconds() / 1'000'000'000; }

int64_t steadyNanoseconds() { return realNanoseconds<std::chrono::steady_clock>() + steadyShift; }

double steadySeconds() { return static_cast<double>(steadyNanoseconds()) / nanosecondsPerSecond; }

int64_t processorMicroseconds()
{
    timespec time {};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return int64_t { time.tv_sec } * 1'000'000 + time.tv_nsec / 1000;
}

std::tm localTime(int64_t secondsSince1970)
{
    std::time_t time = secondsSince1970;
    std::tm fields {};
    tzset(); // localtime_r may go by an old TZ otherwise
    localtime_r(&time, &fields);
    return fields;
}

std::tm utcTime(int64_t secondsSince1970)
{
    std::time_t time = secondsSince1970;
    std::tm fields {};
    gmtime_r(&time, &fields);
    return fields;
}

int64_t fromLocalTime(std::tm fields)
{
    fields.tm_isdst = -1;
    // mktime normalises its argument in place, which touches only this copy.
    return std::mktime(&fields);
}

int64_t fromUtcTime(std::tm fields) { return timegm(&fields); }

void shiftWall(double seconds) { wallShift += static_cast<int64_t>(seconds * nanosecondsPerSecond); }

void shiftSteady(double seconds) { steadyShift += static_cast<int64_t>(seconds * nanosecondsPerSecond); }

void shift(double seconds)
{
    shiftWall(seconds);
    shiftSteady(seconds);
}

void freeze(double secondsSince1970)
{
    frozen = true;
    // The offset is replaced, not added to, because it is now the whole time. A later shift goes
    // on from there: freeze(100) and shift(2.5) show 102.5.
    wallShift = static_cast<int64_t>(secondsSince1970 * nanosecondsPerSecond);
    // Steady time starts at 0 again, so readings from before and after must not be subtracted.
    steadyShift = 0;
}

void reset()
{
    frozen = false;
    wallShift = 0;
    steadyShift = 0;
}

}
