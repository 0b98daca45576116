/*
 * Keeps one banner unit in step with the application layer: show, hide, pause and resume calls set
 * _state first and then pass _adKey to AdPlatformUtils. Load callbacks maintain _hasLoadedBanner,
 * which isReady requires. A display uses the load up, so the unit is not ready again until another
 * load is reported.
 */
#include "src/tarvik_sdk/ads/units/ad_adapter.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"

namespace ad {

bool AdAdapterBanner::isReady()
{
    // Called for its side effect: an expired load clears _hasLoadedBanner, which the next line
    // tests.
    isExpired();
    return _hasLoadedBanner && _state != State::Unavailable && isCanLoad();
}

bool AdAdapterBanner::isExpired()
{
    const bool hasExpired = AdAdapter::isExpired();
    if (hasExpired)
        _hasLoadedBanner = false;
    return hasExpired;
}

void AdAdapterBanner::releaseRes()
{
    AdAdapter::releaseRes();
    _hasLoadedBanner = false;
}

void AdAdapterBanner::showBanner(AdBannerShowListener* listener)
{
    _state = State::Showing;
    // Stored before the platform call, so that a display reported during the call finds its
    // listener.
    _bannerListener = listener;
    AdPlatformUtils::showBanner(_adKey);
}

void AdAdapterBanner::visibleShow()
{
    _state = State::Showing;
    AdPlatformUtils::visibleShowBanner(_adKey);
}

void AdAdapterBanner::visibleHide()
{
    _state = State::Hide;
    AdPlatformUtils::visibleHideBanner(_adKey);
}

void AdAdapterBanner::pauseBanner()
{
    // Makes the same platform call as visibleHide, but the state differs and a flow log code goes
    // with it.
    enter(State::Paused, AdFlowLogState::Paused);
    AdPlatformUtils::visibleHideBanner(_adKey);
}

void AdAdapterBanner::resumeBanner()
{
    enter(State::Showing, AdFlowLogState::Showing);
    AdPlatformUtils::visibleShowBanner(_adKey);
}

void AdAdapterBanner::sdkCallbackOnAdLoaded()
{
    // Set before the base class runs, so that whatever it triggers already sees the banner as
    // loaded.
    _hasLoadedBanner = true;
    AdAdapter::sdkCallbackOnAdLoaded();
}

void AdAdapterBanner::sdkCallbackOnAdLoadError(bool flag, const std::string& error)
{
    _hasLoadedBanner = false;
    AdAdapter::sdkCallbackOnAdLoadError(flag, error);
}

void AdAdapterBanner::sdkCallbackChangeLoadedState2Failed()
{
    _hasLoadedBanner = false;
    AdAdapter::sdkCallbackChangeLoadedState2Failed();
}

// Every report counts, because a network may change the banner by itself.
void AdAdapterBanner::sdkCallbackOnAdShow()
{
    _hasLoadedBanner = false;
    reportDisplay();
    if (_bannerListener)
        _bannerListener->onBannerAdShown(this);
}

}
