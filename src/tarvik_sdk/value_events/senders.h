// One sender for each service that takes value events.
#pragma once

#include "src/tarvik_sdk/value_events/send_platform.h"

namespace ad::event {

// Event names that depend on the highest bid for an interstitial: a base name, and a suffix for each threshold.
class DynamicEventNames {
public:
    explicit DynamicEventNames(const Parameters& record);

    std::vector<std::string> passed() const; // One for each threshold that the bid is above.
    std::string lastReached() const; // That of the last threshold that the bid has reached, or else the base name.

private:
    double ecpm() const;

    std::string baseName;
    bool followsBids;
    std::vector<std::pair<double, std::string>> thresholds;
};

std::vector<AWESendPlatform::Sender> readSenders(const Parameters& platformRecord); // In the order in which they send.

}
