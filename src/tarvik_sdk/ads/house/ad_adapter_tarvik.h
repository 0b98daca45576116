// Lets house ads take part in the interstitial waterfall. Such a unit is loaded when a complete bundle is on the device.
#pragma once

#include "src/tarvik_sdk/ads/units/ad_adapter.h"

namespace ad {

class AdAdapterTarvik : public AdAdapter {
public:
    AdAdapterTarvik(const std::string& adKey, const std::string& platform);

    bool isHasAd() const;
    bool isReady() override { return ready; }
    void preload(AdPreloadListener* listener) override; // The listener hears of it before this returns.
    void show(AdIntersitialShowListener* listener) override;

    // The player may switch to another game's ad, and each is a display of its own.
    void sdkCallbackOnAdShow() override { reportDisplay(); }
    void failShow(const std::string& reason);

private:
    bool ready = false;
};

}
