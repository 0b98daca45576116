// How long ago it was made. The time in which the device slept counts too, and nobody can set it.
#pragma once

#include <atomic>
#include <cstdint>

namespace kivcore {

class ElapsedTime {
public:
    ElapsedTime();
    int64_t seconds() const; // whole ones

    static inline std::atomic<int64_t> pretendedSleep { 0 }; // seconds; for tests

private:
    int64_t steadyStart;
    int64_t sleptBefore;
};

}
