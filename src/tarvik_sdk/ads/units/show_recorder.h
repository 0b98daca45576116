// Books each display of one unit with the valuation, once, at the best price that is known.
#pragma once

#include "src/tarvik_sdk/ads/ad_types.h"
#include "src/tarvik_sdk/core/timer.h"

namespace ad {

class AdAdapterOnAdShowEvent {
public:
    AdAdapterOnAdShowEvent(std::string adId, AdType adType) : adId(std::move(adId)), adType(adType) { }

    void sdkCallbackOnAdShow(); // Where the network tells the revenue a moment later, the booking waits for it.
    void sdkCallbackOnAdmobPaidEvent(float price);

private:
    void _recordTheAdShow(float price);

    std::string adId;
    AdType adType;
    float earlyPrice = 0; // Of a paid event that came before the first display was reported.
    bool hasBeenShown = false;
    tarvik::Timer awaitedPrice;
};

}
