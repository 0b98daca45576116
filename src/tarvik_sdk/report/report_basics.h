// The constants and small functions that all reports share.
#pragma once

#include "platform/base/clock.h"
#include "platform/base/device.h"
#include "platform/base/json.h"
#include "platform/engine/file/user_defaults.h"

namespace tarvik {

using os::clock::secondsPerDay;
inline constexpr int statusOk = 200;

inline vestra::UserDefaults& userDefaults() { return *vestra::UserDefaults::getInstance(); }

// Prices and worths travel as whole thousandths, multiplied in single precision.
inline int thousandths(float amount) { return os::toInt(amount * 1000.0F); }

int64_t localMidnight(); // of today, in seconds since 1970
std::string localTimeText(); // "2024-01-31 23:59:59"
std::string urlEncodedData(const json11::Json& payload); // "&data=[…]&test=1"

}
