// The rules and the strategy configuration, as the ad mediation sees them.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

namespace ad {

std::unique_ptr<AdRules> createAdRules();
std::unique_ptr<AdFloors> createAdFloors();

}
