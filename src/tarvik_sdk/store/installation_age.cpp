#include "src/tarvik_sdk/store/installation_age.h"

#include "src/tarvik_sdk/store/tarvik_file.h"
#include "src/zaroz/tools/lib_time.h"

using os::clock::wholeSeconds;
using zaroz::LibTime;

namespace tarvik {

namespace {

constexpr int minutesInADay = 1440;

int utcDaysBetween(int64_t earlier, int64_t later)
{
    return static_cast<int>(later / os::clock::secondsPerDay - earlier / os::clock::secondsPerDay);
}

}

int secondsSinceFirstLaunch()
{
    const int first = TarvikFile::getInstance()->getFirstLaunchSec();
    return static_cast<int>(wholeSeconds() - first);
}

int minutesSinceFirstLaunch()
{
    const int first = TarvikFile::getInstance()->getFirstLaunchMin();
    return static_cast<int>(wholeSeconds() / 60 - first);
}

int dayOfUse() { return minutesSinceFirstLaunch() / minutesInADay + 1; }

int utcDaysSinceFirstLaunch(int64_t moment) { return utcDaysBetween(TarvikFile::getInstance()->getFirstLaunchSec(), moment); }

int localDaysSinceFirstLaunch()
{
    const int first = LibTime::todayTo19000101(TarvikFile::getInstance()->getFirstLaunchSec());
    return LibTime::todayTo19000101() - first;
}

int utcDaysSinceInstallation() { return utcDaysBetween(TarvikFile::getInstance()->getFirstInstallTime(), wholeSeconds()); }

}
