/*
 * Drives one ad unit through loading, showing and closing. preload and show start a timer and hand
 * the work to the application layer, which knows the unit by its key. The answers come back
 * through the sdkCallback methods, which update the state, the listeners and the bookkeeping in
 * worth(). Where no answer comes, the timers end the load or the show instead.
 */
#include "src/tarvik_sdk/ads/units/ad_adapter.h"

#include "platform/base/clock.h"
#include "platform/base/completion.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/house/ad_adapter_tarvik.h"
#include "src/tarvik_sdk/ads/server_bids/request_identifier.h"
#include "src/tarvik_sdk/ads/units/preload_limiter.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace ad {

namespace {

// The delay has to stay shorter than the load limit: the time-out does not cancel the delay
// notice, and a later notice would replace LoadFailed with LoadingDelayed.
constexpr float secondsForLoad = 45, secondsUntilDelayed = 10, secondsForShow = 10;
constexpr int secondsUntilExpiry = 1200;

}

void NamedCallbacks::fire() const
{
    // Iterates over a copy, because a callback that unregisters itself would otherwise invalidate
    // the iterator. A callback removed during the loop is still called this time, and one added
    // waits for the next fire().
    for (const auto& [name, callback] : std::map(callbacks))
        os::callIfSet(callback);
}

std::unique_ptr<AdAdapter> AdAdapter::create(AdType type, const std::string& adKey, const std::string& platform)
{
    // The house ads return before callNativeInit, so no unit is set up for them in the application
    // layer.
    if (type == AdType_Native_Tarvik)
        return std::make_unique<AdAdapterTarvik>(adKey, platform);
    AdPlatformUtils::callNativeInit(adKey, adKey, type);
    if (isAdTypeBannerAd(type))
        return std::make_unique<AdAdapterBanner>(type, adKey, platform);
    return std::make_unique<AdAdapter>(type, adKey, platform);
}

// _showEvent has to be given the member _adKey, as the parameter has been moved from by then. This
// relies on _adKey being declared before _showEvent.
AdAdapter::AdAdapter(AdType type, std::string adKey, std::string platform)
    : _adType(type)
    , _adKey(std::move(adKey))
    , _platform(std::move(platform))
    , _showEvent(_adKey, type)
{
}

std::string AdAdapter::getStateString() const
{
    // The entries have to follow the order of AdAdapterState, whose value is the index. A new
    // state needs its name at the same place.
    static constexpr const char* names[] = { "Initing", "Inited", "Loading", "LoadingDelayed", "LoadSuccessed", "LoadFailed",
        "Showing", "Expired", "Closed", "Paused", "Hide", "Unavailable" };
    return names[static_cast<size_t>(_state)];
}

// For changes that belong in the flow log. The time-out, the delay, the expiry and releaseRes set
// _state directly and so leave no entry there.
void AdAdapter::enter(State state, AdFlowLogState code)
{
    _state = state;
    logFlow(code);
}

// --- Loading ----------------------------------------------------------------------------------------------------------

bool AdAdapter::isCanLoad() const
{
    // These types may load only once the player's country is known and the unit has a price above
    // 0; other types are not held back.
    const bool needsPrice = _adType == AdType_Banner_Smaato || (isAdTypePangleAd(_adType) && !isAdBidder(_adType));
    return !needsPrice || (!worth().country().empty() && worth().getEcpmForAdKey(_adKey) > 0);
}

void AdAdapter::preload(AdPreloadListener* listener)
{
    // The first load of this pool after a server bid names that bid.
    const char* boundPool = AdConfig::getInstance()->_useSpecialBind ? "admob_bidding_bind" : "admob";
    // Only the pool selected by the configuration asks for an identifier. For other pools it stays
    // empty, which leads to the ordinary load below.
    const std::string identifier
        = _platform == boundPool ? GBidRequestIdentifierGenerator::getPoolIDentifier(getAdShowType()) : "";
    if (!identifier.empty())
        return preload(listener, identifier);
    beginRequest(listener);
    // The task copies the key instead of capturing this, so it does not depend on the adapter
    // still existing. The load time-out is already running, so a wait in the limiter counts
    // towards the 45 seconds.
    PreloadLimiter::getInstance()->addTask([key = _adKey] { AdPlatformUtils::callNativePreload(key); });
}

void AdAdapter::preload(AdPreloadListener* listener, const std::string& identifier)
{
    beginRequest(listener);
    PreloadLimiter::getInstance()->addTask([key = _adKey, identifier] { AdPlatformUtils::callNativePreload(key, identifier); });
}

void AdAdapter::beginRequest(AdPreloadListener* listener)
{
    if (listener)
        _preloadListener = listener;
    _requestTime = os::clock::wholeSeconds();
    requestTimeout.after(secondsForLoad, [this] { requestTimeOutCheckCallback(); });
}

// This comes before the listener is told, which may load the unit again.
void AdAdapter::endRequest()
{
    requestTimeout.cancel();
    requestDelay.cancel();
}

// The network's load goes on, and a late answer is still taken.
void AdAdapter::requestTimeOutCheckCallback()
{
    // A time-out fires onRequestTimeout but neither onAdLoadFailed nor worth().onAdLoadFailed,
    // which are left to an actual report from the network.
    _state = State::LoadFailed;
    onRequestTimeout.fire();
    if (_preloadListener)
        _preloadListener->onLoadTimeout(this);
}

void AdAdapter::scheduleRequestDelayChecker()
{
    // This is only a notice: the request goes on, and its time-out keeps running. preload does not
    // start this timer, so the caller has to ask for it with each load.
    requestDelay.after(secondsUntilDelayed, [this] {
        _state = State::LoadingDelayed;
        onRequestDelayed.fire();
        if (_preloadListener)
            _preloadListener->onLoadDelay(this);
    });
}

int AdAdapter::getRequestTime() const { return static_cast<int>(os::clock::wholeSeconds() - _requestTime); }

// isExpired() has to be asked first, as it may itself change the state. A mere query can therefore
// reach the preload listener.
bool AdAdapter::isReady() { return !isExpired() && _state == State::LoadSuccessed; }

bool AdAdapter::isExpired()
{
    // Zero means that nothing has loaded yet. An ad loaded at second 1000 is still good at 2199
    // and expires at 2200.
    if (_loadedTime != 0 && os::clock::wholeSeconds() - _loadedTime >= secondsUntilExpiry) {
        _state = State::Expired;
        if (_preloadListener)
            _preloadListener->onExpired(this);
    }
    return _state == State::Expired;
}

void AdAdapter::sdkCallbackOnAdStartLoading()
{
    enter(State::Loading, AdFlowLogState::Loading);
    onAdStartLoad.fire();
}

void AdAdapter::sdkCallbackOnAdLoaded()
{
    enter(State::LoadSuccessed, AdFlowLogState::Loaded);
    // Set before the listener is told, so that isReady() already holds inside onLoadSuccess. With
    // the stamp of an earlier ad it could report the new one as expired.
    _loadedTime = os::clock::wholeSeconds();
    endRequest();
    if (_preloadListener)
        _preloadListener->onLoadSuccess(this);
    onAdLoaded.fire();
    worth().onAdLoadSuccessed(_adKey);
}

void AdAdapter::sdkCallbackOnAdLoadError(bool flag, const std::string& error)
{
    enter(State::LoadFailed, AdFlowLogState::LoadFailed);
    endRequest();
    if (_preloadListener)
        _preloadListener->onLoadFail(this);
    onAdLoadFailed.fire();
    worth().onAdLoadFailed(_adKey, flag, error);
}

// The request's time-out keeps running: nothing else would ever tell the listener that this load is over.
void AdAdapter::sdkCallbackOnSdkAdContinue()
{
    requestDelay.cancel();
    onAdLoadFailed.fire();
}

// --- Showing ----------------------------------------------------------------------------------------------------------

void AdAdapter::show(AdIntersitialShowListener* listener)
{
    if (listener)
        _interstitialListener = listener;
    // This has to precede the native call: a display reported from within that call would find
    // isDisplayUnreported false and be dropped.
    beginShow();
    AdPlatformUtils::show(_adKey);
}

void AdAdapter::showVideo(AdVideoShowListener* listener)
{
    if (listener)
        _videoListener = listener;
    beginShow();
    AdPlatformUtils::showVideo(_adKey);
}

void AdAdapter::showVideo(std::function<void()> onReward, std::function<void()> onClose)
{
    // Both callbacks stay in place until this overload is called again. The null listener below
    // keeps an earlier one, which is then told as well.
    _videoRewardCallback = std::move(onReward);
    _videoClosedCallback = std::move(onClose);
    showVideo(nullptr);
}

// The networks have no report for a show that fails, so silence has to stand for it.
void AdAdapter::beginShow()
{
    isDisplayUnreported = true;
    showTimeout.after(secondsForShow, [this] { giveUpShow(); });
}

void AdAdapter::giveUpShow()
{
    // The close callback runs without a reward, so a caller that waits for the end of the video
    // can go on. isDisplayUnreported stays true, so a display reported late is still booked.
    enter(State::LoadFailed, AdFlowLogState::LoadFailed);
    os::callIfSet(_videoClosedCallback);
    if (_interstitialListener)
        _interstitialListener->onIntersitialAdShowFailed("No answer");
    if (_videoListener)
        _videoListener->onVideoAdRewardCanceled(this);
}

void AdAdapter::nativeAdShow() const { AdPlatformUtils::nativeAdShow(_adKey); }
void AdAdapter::nativeAdClicked() const { AdPlatformUtils::nativeAdClicked(_adKey); }
void AdAdapter::nativeAdClosed() const { AdPlatformUtils::nativeAdClosed(_adKey); }
void AdAdapter::nativeAdChoiceClicked() const { AdPlatformUtils::nativeAdChoiceClicked(_adKey); }

// A network that reports one display twice must not have it booked twice.
void AdAdapter::sdkCallbackOnAdShow()
{
    showTimeout.cancel();
    // beginShow sets the flag, so a report without a show before it is ignored, too.
    if (std::exchange(isDisplayUnreported, false))
        reportDisplay();
}

void AdAdapter::reportDisplay()
{
    enter(State::Showing, AdFlowLogState::Showing);
    os::callIfSet(onAdShow);
    worth().onAdShow(_adKey);
    _showEvent.sdkCallbackOnAdShow();
    TarvikPlatform::trackMaxEventIfApplovinUser("ad_view");
    if (_interstitialListener)
        _interstitialListener->onIntersitialAdShown(this);
    if (_videoListener)
        _videoListener->onVideoAdShown(this);
    // Comes last, once the display is booked and the listeners have been told.
    worth().sendEventsAfterAdShow();
}

void AdAdapter::sdkCallbackOnAdClicked()
{
    os::callIfSet(onAdClicked);
    worth().onAdClicked(_adKey);
    reports().onAdClicked(_adKey);
    worth().sendAdVipUser();
    TarvikPlatform::trackMaxEventIfApplovinUser("ad_clicked");
    if (isAdTypeBannerAd(_adType))
        TarvikFile::getInstance()->addTotalBannerAdClickNum();
    if (_interstitialListener)
        _interstitialListener->onIntersitialAdClicked(this);
    if (_videoListener)
        _videoListener->onVideoAdClicked(this);
}

void AdAdapter::sdkCallbackOnAdVideoAdRewardGot()
{
    // A reward also proves that the show took place. Without a display report, the timer would
    // otherwise declare it failed afterwards.
    showTimeout.cancel();
    enter(State::Closed, AdFlowLogState::Closed);
    // If the network reports both a reward and a close, onAdClosed runs for each, so it has to
    // bear two calls for one show. _videoClosedCallback waits for the close itself.
    os::callIfSet(onAdClosed);
    os::callIfSet(_videoRewardCallback);
    if (_videoListener)
        _videoListener->onVideoAdRewardGot(this);
}

void AdAdapter::sdkCallbackOnAdClosed()
{
    showTimeout.cancel();
    enter(State::Closed, AdFlowLogState::Closed);
    os::callIfSet(onAdClosed);
    os::callIfSet(_videoClosedCallback);
    if (_interstitialListener)
        _interstitialListener->onIntersitialAdClosed(this);
    if (_videoListener)
        _videoListener->onVideoAdClosed(this);
    // The closing of any unit, whatever its type, is used to bring back a banner that is not
    // visible.
    if (AdUtilsBanner* banner = AdUtils::shared()->getBannerAdUtils(); !banner->isBannerVisible())
        banner->_setShow();
    if (_adType == AdType_AppOpenAds_Admob)
        AdUtils::shared()->setAppOpenAdsShowing(false);
}

}
