// One sender for each service that takes value events.
#pragma once

#include "src/tarvik_sdk/value_events/send_platform.h"

namespace ad::event {

std::vector<AWESendPlatform::Sender> readSenders(const Parameters& platformRecord); // In the order in which they send.

}
