/*
 * Runs one interstitial show at a time, from the game's request to its result. A request first
 * passes a list of refusals; then the page, the callback and the chosen ad are stored, and the ad
 * reports back through the listener methods. Reports of an ad shown or closed count only if they
 * come from the stored ad during a running show. Both endings clear the showing flags and hand the
 * game its result; a close also loads the next ads, and a failure informs the bid server.
 */
#include "src/tarvik_sdk/ads/shows/ad_utils_interstitial.h"

#include "platform/base/completion.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/bridge/free_memory.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace ad {

namespace {

// Clicks on these networks' interstitials are also counted apart.
bool countsAsAdmob(AdType type)
{
    return type == AdType_Interstitial_Admob || type == AdType_Interstitial_Admob_bidding_bind || type == AdType_AppOpenAds_Admob;
}

}

void AdUtilsInterstitial::show(const std::string& page, std::function<void()> onSuccess, std::function<void()> onFail)
{
    // The lambda takes a `Result`, so it matches the virtual overload, which does the work for the
    // other variants.
    show(page, [=](const Result& result) { os::callIfSet(result.isSuccess ? onSuccess : onFail); });
}

void AdUtilsInterstitial::show(const std::string& page, std::function<void(Result)> onResult)
{
    // A refusal touches neither the stored page nor the stored callback, so a request made during
    // a running show leaves that show intact.
    if (const auto refused = refusal(page))
        return os::callIfSet(onResult, *refused);
    setShowing(true);
    _currentPage = findPage(page);
    // Stored before the ad is chosen: with nothing loaded, `_showInterstitial` fails within this
    // same call and already needs the callback.
    _showCallback = std::move(onResult);
    reports().shouldDisplayPlacement(page);
    worth().onAdShouldShow_Interstitial();
    reports().onAdShouldShow(showType, page);
    worth().interShouldShow();
    _showInterstitial(_currentPage->getMaxPriceBiddable());
}

std::vector<std::string> AdUtilsInterstitial::getPageNames() const
{
    std::vector<std::string> names;
    for (const auto& [name, page] : section.pages)
        names.push_back(name);
    return names;
}

// The first check that fails decides the answer: a disabled page asked for during a running show
// yields `PageDisabled`, not `Refused`. An empty return value means that the show may start.
std::optional<InterstitialShowResult> AdUtilsInterstitial::refusal(const std::string& name) const
{
    // Several checks share this text, so `code` is what tells a page disabled by the game from a
    // refused show.
    const Result disabled { false, Result::Refused, "AdPage is disabled" };
    if (!AdUtils::shared()->isInitialized())
        return Result { false, Result::NotInitialized, "AdUtils not initialized" };
    rules().updateGroup();
    if (_disabledPages.contains(name))
        return Result { false, Result::PageDisabled, disabled.message };
    if (_isShowing || AdUtils::shared()->getAdShowing())
        return disabled;
    if (!tarvik::isMemorySafe())
        return Result { false, Result::LowMemory, "Memory not safe" };
    const AdPage* page = findPage(name);
    if (!page)
        return Result { false, Result::PageNotFound, "AdPage not found" };
    if (!page->isCheckChainOK()) {
        reportFailure("show_condition_check_fail");
        return disabled;
    }
    if (rules().adShowTypeStopShow(showType))
        return disabled;
    if (rules().stopsAllPreloads(showType))
        return Result { false, Result::Refused, "Ad is stopped by stopPreload" };
    return {};
}

void AdUtilsInterstitial::_showInterstitial(const AdBiddable& best)
{
    // Set before the ad is asked to show, because the listener methods compare the reporting ad
    // with it.
    currentUnit = best._adapter;
    if (!best) {
        const char* reason = TarvikPlatform::isNetworkAvailable() ? "No loaded" : "No network";
        reportFailure(reason);
        onIntersitialAdShowFailed(reason);
        return _preloader->preloadAllAd();
    }
    if (best._adapter->_adType == AdType_AppOpenAds_Admob)
        AdUtils::shared()->getBannerAdUtils()->_setHide();
    if (best._bidder)
        best._bidder->showAd(this);
    else
        best._adapter->show(this);
    worth().sendWithInterAdShow();
}

// The two flags have to change together: `refusal` tests both, so one left on would block the
// shows that follow.
void AdUtilsInterstitial::setShowing(bool on)
{
    _isShowing = on;
    AdUtils::shared()->setAdShowing(on);
}

void AdUtilsInterstitial::onIntersitialAdShown(AdAdapter* unit)
{
    if (unit != currentUnit || !_isShowing)
        return;
    if (unit->_adType != AdType_Native_Tarvik)
        worth().interShow();
    bookShown(*unit);
    AdGlobalData::getInstance()->updateLastInstersitialAdShowTime();
}

void AdUtilsInterstitial::onIntersitialAdClicked(AdAdapter* unit)
{
    TarvikFile* file = TarvikFile::getInstance();
    // The tap is counted at once, whereas the valid-click counters wait for the close, when the
    // time since the tap is known.
    file->addTotalInterstitialAdClickNum();
    if (countsAsAdmob(unit->_adType))
        file->addTotalInterstitialAdClickNum_admob();
    else if (isAdTypeFacebookAd(unit->_adType))
        file->addTotalInterstitialAdClickNum_facebook();
    bookClick();
}

// In these two the game's callback comes last, because it may start the next show.
void AdUtilsInterstitial::onIntersitialAdShowFailed(const std::string& reason)
{
    setShowing(false);
    AdConditionGameResume::shared()->_isHouseAdShowing = false;
    if (currentUnit && currentUnit->_adType == AdType_AppOpenAds_Admob)
        AdUtils::shared()->getBannerAdUtils()->_setShow();
    AdServerBidPreloader::getInstance()->notifyAdShowFailed(showType);
    _showCallback({ false, Result::Failed, reason });
}

// A repeated close finds `_isShowing` already false and is ignored, so nothing is counted twice.
void AdUtilsInterstitial::onIntersitialAdClosed(AdAdapter* unit)
{
    if (unit != currentUnit || !_isShowing)
        return;
    setShowing(false);
    _preloader->preloadAllAd();
    AdConditionGameResume::shared()->_isHouseAdShowing = false;
    if (wasClickValid()) {
        TarvikFile* file = TarvikFile::getInstance();
        file->addTotalInterstitialAdValidClickNum();
        if (countsAsAdmob(unit->_adType))
            file->addTotalInterstitialAdValidClickNum_admob();
        else if (isAdTypeFacebookAd(unit->_adType))
            file->addTotalInterstitialAdValidClickNum_facebook();
    }
    // Overwrites the time set when the ad came up, so the time recorded for the last interstitial
    // is that of its close.
    AdGlobalData::getInstance()->updateLastInstersitialAdShowTime();
    handBackToGame();
    _showCallback({ true, Result::Shown, "" });
}

void AdUtilsInterstitialDisabledProxy::show(const std::string&, std::function<void(Result)> onResult)
{
    os::callIfSet(onResult, Result { false, Result::SystemDisabled, "AdUtilsDisabledProxy" });
}

}
