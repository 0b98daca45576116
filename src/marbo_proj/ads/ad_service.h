// The ads as the game asks for them: each show ends in exactly one of its two outcomes. A test may register its own.
#pragma once

#include "src/marbo_proj/features/feature_locator.h"

#include <string>

namespace z5 {

class IAdService : public IFeature {
public:
    using Outcome = std::function<void()>; // Never empty.

    // The page whose interstitial belongs to a return from the background. The SDK does not show it by itself.
    virtual void setOnResumePage(const std::string& page);
    virtual void setBannerVisible(bool visible);
    virtual void showInterstitial(const std::string& page, Outcome shown, Outcome notShown);
    virtual bool isHouseAdShowing(); // Unlike other ads it does not pause the game, which goes on behind it.
    virtual bool hasVideo(const std::string& page);
    virtual void showVideo(const std::string& page, Outcome rewarded, Outcome failed);
};

}
