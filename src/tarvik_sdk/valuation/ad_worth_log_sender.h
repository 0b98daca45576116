// No server takes a log of ad events, so none is kept. All that the log remembers is the country that it was last told.
#pragma once

#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad {

struct AdWorthLogSender {
    static void onAdWorthCountryGot(const std::string& country) { userDefaults().setStringForKey("adwls_w12", country); }
};

}
