/*
 * Keeps the servers' time apart from the phone's date by remembering how far the date was moved.
 */
#include "app/backend/true_time.h"

#include "platform/base/clock.h"

#include <atomic>

namespace backend {

namespace {

std::atomic<int64_t> phoneIsAhead { 0 }; // seconds

}

int64_t trueSeconds() { return os::clock::wholeSeconds() - phoneIsAhead; }

void setPhoneDate(int64_t secondsSince1970)
{
    const int64_t change = secondsSince1970 - os::clock::wholeSeconds();
    // Setting 1600 at 1000 adds 600 to both, so trueSeconds still gives 1000.
    phoneIsAhead += change;
    os::clock::shiftWall(static_cast<double>(change));
}

}
