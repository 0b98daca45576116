// Passes the ad mediation's reports on to the analytics, the flow log, the attribution and the daily user report.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

namespace ad {

std::unique_ptr<AdReports> createAdReports();

}
