// How long ago the game was first launched and installed, by the device clock. Engine thread only.
#pragma once

#include "platform/base/clock.h"

#include <cstdint>

namespace tarvik {

int secondsSinceFirstLaunch();
int minutesSinceFirstLaunch();
int dayOfUse(); // blocks of 24 hours since the first launch, from 1
int utcDaysSinceFirstLaunch(int64_t moment = os::clock::wholeSeconds()); // UTC midnights passed
int localDaysSinceFirstLaunch(); // local midnights passed
int utcDaysSinceInstallation();

}
