#include "src/activity_lib/framework/clock_verdict.h"

namespace actlib {

namespace {

const Stored<int64_t> lastLook { "clock.last.look" }; // Seconds since 1970; 0 for never.
const Stored<int> timesCorrected { "clock.times.corrected" };

}

// A clock that was less than a day ahead has done no harm when it is believed some days later. Doubts from before the first look
// may have begun in the wrong time too.
void ClockVerdict::look()
{
    const Stamp now = ActivityUtils::getUTC(), last = lastLook;
    if (now == last)
        return;
    if (last == 0 || now + secondsPerDay < last || ActivityPlatform::get().isDateRefuted())
        timesCorrected.add(1);
    lastLook.set(now);
}

bool ClockVerdict::isBelieved(bool isShown) const
{
    constexpr int secondsOfDoubt = 4 * secondsPerDay;
    look();
    const ActivityPlatform& platform = ActivityPlatform::get();
    const Stamp now = ActivityUtils::getUTC(), since = firstShown;
    if (!isShown || platform.isDateConfirmed() || platform.isDateRefuted()) {
        if (since != 0)
            firstShown.reset();
        return isShown && platform.isDateConfirmed();
    }
    if (since == 0 || since > now || correctionsThen != timesCorrected) {
        firstShown.set(now);
        correctionsThen.set(timesCorrected);
        return false;
    }
    return now - since >= secondsOfDoubt;
}

}
