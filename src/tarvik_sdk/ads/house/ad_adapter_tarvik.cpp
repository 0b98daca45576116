/*
 * Answers the waterfall from what is already on the device: preload checks and reports at once,
 * and show hands the ad list to KivAdLayerController. That controller opens the layer later and
 * calls back for displays, clicks, closing and failure, so this object must still exist then.
 */
#include "src/tarvik_sdk/ads/house/ad_adapter_tarvik.h"

#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"

namespace ad {

AdAdapterTarvik::AdAdapterTarvik(const std::string& adKey, const std::string& platform)
    : AdAdapter(AdType_Native_Tarvik, adKey, platform)
{
    TarvikAdController::getInstance()->addAdInit(adKey, adKey);
}

bool AdAdapterTarvik::isHasAd() const
{
    return AdUtils::shared()->isTarvikAdActivate() && TarvikAdController::getInstance()->isHasAd(_adKey);
}

void AdAdapterTarvik::preload(AdPreloadListener* listener)
{
    beginRequest(listener);
    ready = isHasAd();
    if (ready)
        sdkCallbackOnAdLoaded();
    else
        sdkCallbackOnAdLoadError(false, "Tarvik No Fill");
}

void AdAdapterTarvik::show(AdIntersitialShowListener* listener)
{
    _interstitialListener = listener;
    if (!AdUtils::shared()->isTarvikAdActivate())
        return failShow("Tarvik was set not to show");
    // One preload is good for one show.
    ready = false;
    // Set already here, because the layer opens only after a delay.
    AdConditionGameResume::shared()->_isHouseAdShowing = true;
    TarvikInterstitialAd* list = TarvikAdController::getInstance()->getTarvikInterstitialAd(_adKey);
    KivAdLayerController::getInstance()->openInterstitialAdLayer(list, list->getCurShowAdIndex(), this);
}

// KivAdLayerController also calls this, when it cannot build the layer.
void AdAdapterTarvik::failShow(const std::string& reason)
{
    if (_interstitialListener)
        _interstitialListener->onIntersitialAdShowFailed(reason);
}

}
