/*
 * Puts the best loaded banner on screen and swaps it on a timer. Setup reads the configuration,
 * looks up the one page and tries a first show; until a show goes through, the timer runs at 50
 * seconds, afterwards at the configured interval. Two flags, the game's wish and the ad system's
 * permission, decide visibility, and `_currentBanner` is the ad that the show and hide calls act
 * on. Pausing sets that ad aside and stops the timer until a resume or a level start. A shown
 * banner triggers the loading of the next.
 */
#include "src/tarvik_sdk/ads/shows/ad_utils_banner.h"

#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"

#include <algorithm>

namespace ad {

void AdUtilsBanner::init(const json11::Json& configuration, int refreshSeconds)
{
    // An interval of 0 or less becomes 1 second.
    _bannerRefreshTime = std::max(refreshSeconds, 1);
    // Has to run before the next two steps: it fills `section`, from which the page is looked up
    // and whose bidders take the Facebook flag. A flag set earlier could not reach those bidders,
    // so it is applied again.
    ShowPart::init(configuration);
    _page = findPage(pageName);
    setRefreshFacebook(_isRefreshFacebook);
    onBannerAdReadyToShow();
}

void AdUtilsBanner::setRefreshFacebook(bool refresh)
{
    _isRefreshFacebook = refresh;
    if (!section.bidders.contains("facebook"))
        return;
    for (AdBidder* bidder : section.bidders["facebook"])
        bidder->_isNotRefreshing = !refresh;
}

// --- Visibility -------------------------------------------------------------------------------------------------------

void AdUtilsBanner::visibleShow()
{
    _isWantVisible = true;
    if (_currentBanner && _isShowAllowed && !isStoppedByRules())
        _currentBanner->visibleShow();
}

void AdUtilsBanner::visibleHide()
{
    _isWantVisible = false;
    _hideLastBanner();
}

void AdUtilsBanner::_setShow()
{
    _isShowAllowed = true;
    if (_currentBanner && _isWantVisible)
        _currentBanner->visibleShow();
}

void AdUtilsBanner::_setHide()
{
    _isShowAllowed = false;
    _hideLastBanner();
}

void AdUtilsBanner::_hideLastBanner() const
{
    if (_currentBanner)
        _currentBanner->visibleHide();
}

// --- Showing and replacing --------------------------------------------------------------------------------------------

void AdUtilsBanner::onBannerAdReadyToShow()
{
    constexpr int secondsBeforeFirstBanner = 50;
    if (!_preloader)
        return;
    if (_isFirstShowPending && isBannerVisible() && areGatesOpen())
        showFirstBanner();
    // A first banner shown above has already set the timer. The 50-second one is for the case that
    // none went through; its `refresh` can then put up the first banner.
    if (!refreshTimer.isPending())
        _scheduleAutoRefresh(secondsBeforeFirstBanner);
}

bool AdUtilsBanner::areGatesOpen() const
{
    const bool areOpen = _page && _page->isCheckChainOK();
    if (!areOpen)
        reportFailure("show_condition_check_fail");
    return areOpen;
}

void AdUtilsBanner::_sendOnAdShouldShow() const
{
    worth().onAdShouldShow_Banner();
    reports().onAdShouldShow(showType, pageName);
}

void AdUtilsBanner::showFirstBanner()
{
    _sendOnAdShouldShow();
    const AdBiddable best = _page->getMaxPriceBiddable();
    if (!best)
        return reportFailure("no_loaded");
    _showBanner(best);
    // The flag is still set if the rules stopped `_showBanner`, and then the game is not told.
    if (TarvikDelegate* game = TarvikSdk::getInstance()->getTarvikDelegate(); game && !_isFirstShowPending)
        game->bannerFirstShowCallback();
}

void AdUtilsBanner::_showBanner(const AdBiddable& best)
{
    if (isStoppedByRules())
        return;
    _currentBanner = best._adapter;
    if (!best)
        return reportNoAd();
    if (TarvikPlatform::isNetworkAvailable())
        reports().onInternetOKShouldShowAd(pageName);
    if (best._bidder)
        best._bidder->showBanner(this);
    else
        best._adapter->showBanner(this);
    // Reads and clears the flag in one step, so the change from the 50-second timer to the
    // configured interval happens once.
    if (std::exchange(_isFirstShowPending, false))
        _scheduleAutoRefresh(_bannerRefreshTime);
}

void AdUtilsBanner::_scheduleAutoRefresh(int seconds)
{
    refreshTimer.every(static_cast<float>(seconds), [this] { refresh(); });
}

void AdUtilsBanner::refresh()
{
    rules().updateGroup();
    if (!_page || !areGatesOpen())
        return;
    if (!isBannerVisible())
        return reportFailure("banner_set_hide");
    _sendOnAdShouldShow();
    const AdBiddable best = _page->getMaxPriceBiddable();
    if (!best) { // The banner on screen stays.
        reportFailure("no_loaded");
        AdServerBidPreloader::getInstance()->notifyAdShowFailed(showType);
        return _preloader->preloadAllAd();
    }
    // The same ad may win again and then stays on screen. Another one needs the old ad hidden
    // here, before `_showBanner` overwrites the pointer to it.
    if (best._adapter != _currentBanner)
        _hideLastBanner();
    _showBanner(best);
}

void AdUtilsBanner::onBannerAdShown(AdAdapter*)
{
    _preloader->preloadAllAd();
    AdServerBidPreloader::getInstance()->notifyAdShow(showType);
}

// --- Pausing ----------------------------------------------------------------------------------------------------------

void AdUtilsBanner::_pauseBanner()
{
    if (!_currentBanner)
        return;
    _pausedBanner = _currentBanner;
    _pausedBanner->pauseBanner();
    refreshTimer.setPaused(true);
}

void AdUtilsBanner::_resumeBanner()
{
    refreshTimer.setPaused(false);
    // Has to come before `_currentBanner` changes, or the ad now on screen could no longer be
    // reached.
    _hideLastBanner();
    if (!_pausedBanner)
        return;
    _currentBanner = std::exchange(_pausedBanner, nullptr);
    _currentBanner->resumeBanner();
}

void AdUtilsBanner::onLevelStartCheckIsShowOnlyInLevelReady()
{
    if (!_page)
        return;
    if (!isBannerVisible())
        areGatesOpen(); // Closed gates are reported.
    else if (refreshTimer.isPaused())
        _levelChangeToSchedule();
}

void AdUtilsBanner::_levelChangeToSchedule()
{
    refreshTimer.setPaused(false);
    AdTimeCountUtils::getInstance()->setFacebookShowTime(false);
    if (_pausedBanner && !_pausedBanner->isExpired())
        return _resumeBanner();
    // An expired ad is dropped rather than resumed, and a new load starts; the best ad loaded so
    // far takes its place.
    if (std::exchange(_pausedBanner, nullptr))
        _preloader->preloadAllAd();
    _showBanner(_page->getMaxPriceBiddable());
}

}
