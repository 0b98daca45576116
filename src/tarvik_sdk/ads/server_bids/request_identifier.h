// Names a request to the bid server, so that the next load of the same network's pool can refer to it.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"

namespace ad {

class GBidRequestIdentifierGenerator {
public:
    static std::string generateIdentifier(AdShowType showType);
    static std::string getPoolIDentifier(AdShowType showType); // The latest one, only once; then "".

private:
    std::map<AdShowType, std::string> latest;
};

}
