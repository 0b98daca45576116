#include "src/activity_lib/framework/clock_verdict.h"

namespace actlib {

bool ClockVerdict::isBelieved(bool isShown) const
{
    constexpr int secondsOfDoubt = 4 * secondsPerDay;
    const ActivityPlatform& platform = ActivityPlatform::get();
    const Stamp now = ActivityUtils::getUTC(), since = firstShown;
    if (!isShown || platform.isDateConfirmed() || platform.isDateRefuted()) {
        if (since != 0)
            firstShown.reset();
        return isShown && platform.isDateConfirmed();
    }
    if (since == 0 || since > now)
        firstShown.set(now);
    return since != 0 && now - since >= secondsOfDoubt;
}

}
