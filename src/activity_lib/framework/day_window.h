// The days on which a cycle may open. They turn at 08:00 local time.
#pragma once

#include "src/activity_lib/framework/activity_utils.h"

#include <optional>

namespace actlib {

// `timeLimit` lists windows with commas: "Fri", "Sat", "Sun", "weekly", "weekend", "workday", or "Remainder-N-R" for the days
// whose number leaves R when divided by N. The answer is the seconds since the first open one began, or nothing when all are
// closed. Early on a Monday it may be negative. An empty list is always open, and begins now.
std::optional<int> secondsIntoDayWindow(const std::string& timeLimit, Stamp now);

}
