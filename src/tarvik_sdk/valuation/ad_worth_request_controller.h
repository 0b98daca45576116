// At level starts, and at most every few minutes and levels, fetches the prices that the server publishes for one platform
// and for single units, and hands them to the valuation. Engine thread only.
#pragma once

#include "src/tarvik_sdk/valuation/stored_values.h"

namespace ad {

class AdWorthRequestController {
public:
    using Text = const std::string&;

    static AdWorthRequestController* getInstance();
    AdWorthRequestController();

    void onLevelStart(int level);
    bool isCanRequest(int level) const;
    void sendRequestForEcpm(Text platform);

private:
    static constexpr int secondsBetweenRequests = 180;

    void takeAnswer(Text platform, Text answer);
    void _setDataFromServer(Text platform, const json11::Json& answer);
    void _parseAdFloor(const json11::Json& floorPrices);
    void _checkPlatformAdIsExist();

    int64_t lastRequestTime = -secondsBetweenRequests;
    int lastRequestLevel = 0;
    PriceTable received; // By platform and show type, or by ad key.
};

}
