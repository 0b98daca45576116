// The displays since the last report of them, by ad type.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"

namespace ad::event {

class ReportingWindow {
public:
    ReportingWindow(); // Goes on from what was last saved.

    void addAdShowInfoInMins(AdType adType, float price);
    int count() const;
    void _saveAdShowInfoMap() const;

    std::map<std::string, std::string> getAdShowInfoInMins(); // The parameters of the report. A new window begins.

private:
    struct Shown {
        int count = 0;
        float worth = 0;
    };

    std::map<int, Shown> _adShowInfoMap;
};

}
