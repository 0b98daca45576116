#include "src/kiv_core/time/elapsed_time.h"

#include "platform/base/clock.h"

#include <cmath>
#include <ctime>

namespace kivcore {

namespace {

constexpr int64_t nanosecondsInSecond = 1'000'000'000;

// The steady clock stands still while the device sleeps, and the boot clock does not.
int64_t nanosecondsSlept()
{
    timespec boot {}, awake {};
    clock_gettime(CLOCK_BOOTTIME, &boot);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return (boot.tv_sec - awake.tv_sec + ElapsedTime::pretendedSleep) * nanosecondsInSecond + boot.tv_nsec - awake.tv_nsec;
}

}

ElapsedTime::ElapsedTime() : steadyStart(os::clock::steadyNanoseconds()), sleptBefore(nanosecondsSlept()) { }

int64_t ElapsedTime::seconds() const
{
    // The two clocks are read one after the other, so what has been slept is a little off.
    const double slept = static_cast<double>(nanosecondsSlept() - sleptBefore) / nanosecondsInSecond;
    return (os::clock::steadyNanoseconds() - steadyStart) / nanosecondsInSecond + std::llround(slept);
}

}
