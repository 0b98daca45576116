/*
 * Books a display at once, or waits up to 3 seconds for its price under AdMob mediation. A pending
 * awaitedPrice means that a display is still unbooked; _recordTheAdShow cancels it, so that
 * display is booked once.
 */
#include "src/tarvik_sdk/ads/units/show_recorder.h"

#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/partners.h"

namespace ad {

void AdAdapterOnAdShowEvent::sdkCallbackOnAdShow()
{
    constexpr float secondsForPrice = 3;
    if (awaitedPrice.isPending()) // The display before this one never got its price.
        _recordTheAdShow(0);
    hasBeenShown = true;
    // Taken and reset together, so an early price counts for one display only.
    const float price = std::exchange(earlyPrice, 0);
    if (price <= 0 && isAdTypeAdmobAd(adType) && AdConfig::getInstance()->isAdmobMediation())
        awaitedPrice.after(secondsForPrice, [this] { _recordTheAdShow(0); });
    else
        _recordTheAdShow(price);
}

void AdAdapterOnAdShowEvent::sdkCallbackOnAdmobPaidEvent(float price)
{
    if (awaitedPrice.isPending())
        _recordTheAdShow(price);
    else if (!hasBeenShown)
        earlyPrice = price;
}

void AdAdapterOnAdShowEvent::_recordTheAdShow(float price)
{
    awaitedPrice.cancel();
    if (price > 0)
        worth().hasDisplayPlacementWithPrice(adId, adType, getAdTypeName(adType), price);
    else
        worth().hasDisplayPlacement(adId, adType, getAdTypeName(adType));
}

}
