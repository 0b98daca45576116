// How many ads the player has seen and what they were worth, in all and for each unit. Engine thread only.
//
// Worth is a sum of eCPM values, so its unit is a thousandth of a US dollar.
#pragma once

#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad {

class AdWorthDataUtils {
public:
    static AdWorthDataUtils* getInstance();
    AdWorthDataUtils();

    void addUserTotalAdWorthForAdType(const std::string& adKey, float price); // Also feeds the counters of the value events.

    float getUserTotalAdWorth() const { return totalWorth; }
    int getUserTotalAdShow() const { return totalDisplays; }
    float getUserTotalAdWorthForAdKey(const std::string& adKey) const { return tarvik::valueOr(worthByUnit, adKey); }
    int getUserTotalAdShowForKey(const std::string& adKey) const { return tarvik::valueOr(displaysByUnit, adKey); }

private:
    float totalWorth;
    PriceTable worthByUnit;
    int totalDisplays;
    std::map<std::string, int> displaysByUnit;
};

}
