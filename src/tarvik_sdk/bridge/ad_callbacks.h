// What the ad networks report about one ad unit. Always called on the engine thread, in the order of the reports.
#pragma once

#include <string>

namespace ad {

class AdAdapterCallbacks {
public:
    virtual ~AdAdapterCallbacks() = default;

    virtual void sdkCallbackOnAdStartLoading() = 0;
    virtual void sdkCallbackOnAdLoaded() = 0;
    virtual void sdkCallbackOnAdLoadError(bool flag, const std::string& error) = 0;
    virtual void sdkCallbackOnSdkAdContinue() = 0; // the load ended without a result
    virtual void sdkCallbackChangeLoadedState2Failed() = 0; // a loaded ad is no longer good
    virtual void sdkCallbackOnAdShow() = 0;
    virtual void sdkCallbackOnAdmobPaidEvent(float value) = 0;
    virtual void sdkCallbackOnAdClicked() = 0;
    virtual void sdkCallbackOnAdVideoAdRewardGot() = 0;
    virtual void sdkCallbackOnAdClosed() = 0;
};

class AdBidderCallbacks {
public:
    virtual ~AdBidderCallbacks() = default;

    virtual void nativeCallbackOnPriceReady(float price) = 0;
    virtual void nativeCallbackOnPriceError(const std::string& error) = 0;
    virtual void nativeCallbackOnGotEncryptCPM(const std::string& encodedPrice) = 0;
};

}
