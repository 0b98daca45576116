// The clock that everything reads, so that tests can move it.
#pragma once

#include <cstdint>
#include <ctime>

namespace os::clock {

inline constexpr int secondsPerDay = 24 * 60 * 60;

double seconds(); // since 1970 UTC
int64_t milliseconds(); // since 1970 UTC
int64_t wholeSeconds(); // since 1970 UTC
int64_t steadyNanoseconds(); // Monotonic; use it to measure durations.
double steadySeconds();
int64_t processorMicroseconds(); // processor time of the whole process

std::tm localTime(int64_t secondsSince1970);
std::tm utcTime(int64_t secondsSince1970);

// Out-of-range fields are normalised and daylight saving is found out; -1 when there is no such time.
int64_t fromLocalTime(std::tm fields);
int64_t fromUtcTime(std::tm fields);

// For tests. The offsets are added to everything that the two clocks read from then on.
void shiftWall(double seconds);
void shiftSteady(double seconds);
void shift(double seconds); // Moves both clocks.

// For repeatable runs. The wall clock shows this moment, and both clocks move only when they are shifted.
void freeze(double secondsSince1970);
void reset(); // real time again

}
