#include "src/guild/data/main_data.h"

#include "platform/base/clock.h"
#include "src/guild/network/net_work_center.h"

#include <cmath>

namespace guild {

namespace {

constexpr double nanosecondsInSecond = 1e9;

// The steady clock stands still while the device sleeps, and the boot clock does not. The player can set neither.
int64_t nanosecondsSlept()
{
    timespec boot {}, awake {};
    clock_gettime(CLOCK_BOOTTIME, &boot);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return (boot.tv_sec - awake.tv_sec) * 1'000'000'000LL + boot.tv_nsec - awake.tv_nsec;
}

}

void MainData::setServerTime(uint64_t seconds)
{
    if (timeSet)
        return;
    timeSet = seconds;
    steadyWhenSet = os::clock::steadyNanoseconds();
    sleptWhenSet = nanosecondsSlept();
}

uint64_t MainData::getServerTime() const
{
    if (!timeSet) {
        NetWorkCenter::getInstance()->verificationServerTime();
        return 0;
    }
    const auto awake
        = static_cast<int64_t>(static_cast<double>(os::clock::steadyNanoseconds() - steadyWhenSet) / nanosecondsInSecond);
    return *timeSet + awake + std::llround(static_cast<double>(nanosecondsSlept() - sleptWhenSet) / nanosecondsInSecond);
}

}
