// The ad system as the SDK's core and the application layer's callbacks see it.
#pragma once

#include "src/tarvik_sdk/services.h"

namespace ad {

std::unique_ptr<tarvik::AdService> createMediationService();

}
