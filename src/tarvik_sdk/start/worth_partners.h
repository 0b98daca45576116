// The valuation and the value events, as the ad mediation and the SDK's core see them.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/services.h"

namespace ad {

std::unique_ptr<AdWorth> createAdWorth();
std::unique_ptr<tarvik::ValuationService> createValuationService();

}
