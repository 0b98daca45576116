/*
 * Runs rewarded videos, from the readiness check to the reward and close callbacks. A request
 * stores both callbacks, checks the page's conditions and starts the best loaded ad, whose reports
 * are then matched against `currentUnit`. A reward and a close both go through `endShow`, which
 * clears the flags, hands control back, loads again and calls the game last. Requests that find no
 * usable page or no ad use the same listener methods, with a null unit.
 */
#include "src/tarvik_sdk/ads/shows/ad_utils_video.h"

#include "platform/base/completion.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace ad {

bool AdUtilsVideo::hasVideo(const std::string& name)
{
    const AdPage* page = AdUtils::shared()->isInitialized() ? findPage(name) : nullptr;
    if (!page)
        return false;
    if (page->isReady())
        return true;
    // During a video no load is started from here, since `endShow` does that when the video ends.
    if (!_isShowing) {
        _preloader->preloadAllAd();
        AdServerBidPreloader::getInstance()->notifyAdShowFailed(showType);
    }
    return false;
}

void AdUtilsVideo::showVideo(const std::string& name, Callback onReward, Callback onClose)
{
    if (!AdUtils::shared()->isInitialized())
        return os::callIfSet(onClose);
    if (_isShowing)
        return;
    _rewardCallback = std::move(onReward);
    _closeCallback = std::move(onClose);
    // Cleared before the checks, so that the cancel call below, which passes null, matches it and
    // reaches the close callback. An ad left over from the last show would make that call return
    // early.
    currentUnit = nullptr;

    const AdPage* page = findPage(name);
    if (!page || !page->isCheckChainOK()) {
        reportFailure("show_condition_check_fail");
        return onVideoAdRewardCanceled(nullptr);
    }
    setShowing(true);
    _currentPage = page;
    reports().shouldDisplayPlacement(name);
    reports().onAdShouldShow(showType, name);

    const AdBiddable best = page->getMaxPriceBiddable();
    currentUnit = best._adapter;
    if (best._bidder)
        return best._bidder->showVideo(this);
    if (best)
        return best._adapter->showVideo(this);
    reportNoAd();
    // With no ad chosen `currentUnit` is null, so this call passes the unit check and ends the
    // show that was marked as running above.
    onVideoAdClosed(nullptr);
}

void AdUtilsVideo::setShowing(bool on)
{
    _isShowing = on;
    AdUtils::shared()->setAdShowingVideo(on);
}

void AdUtilsVideo::onVideoAdShown(AdAdapter* unit)
{
    if (unit != currentUnit || !_isShowing)
        return;
    AdGlobalData::getInstance()->updateLastVideoAdShowTime();
    bookShown(*unit);
}

void AdUtilsVideo::onVideoAdRewardGot(AdAdapter* unit)
{
    if (unit != currentUnit)
        return;
    AdGlobalData::getInstance()->updateLastVideoAdShowTime();
    endShow(_rewardCallback);
}

void AdUtilsVideo::onVideoAdRewardCanceled(AdAdapter* unit)
{
    if (unit != currentUnit)
        return;
    setShowing(false);
    _closeCallback();
}

void AdUtilsVideo::onVideoAdClosed(AdAdapter* unit)
{
    // `_isShowing` is not tested here, because a reward has already cleared it. The close that
    // follows a reward still has to get through, so that `onClose` runs after `onReward`.
    if (unit != currentUnit)
        return;
    AdConditionGameResume::shared()->_isHouseAdShowing = false;
    endShow(_closeCallback);
}

// The game's callback comes last, because it may start the next show.
void AdUtilsVideo::endShow(vestra::Once<void()> callback)
{
    setShowing(false);
    // Videos add to the same valid-click total as interstitials.
    if (wasClickValid())
        TarvikFile::getInstance()->addTotalInterstitialAdValidClickNum();
    handBackToGame();
    _preloader->preloadAllAd();
    callback();
}

void AdUtilsVideoDisabledProxy::showVideo(const std::string&, Callback, Callback onClose) { os::callIfSet(onClose); }

}
