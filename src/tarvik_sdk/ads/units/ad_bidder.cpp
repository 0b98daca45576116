/*
 * Carries a bidder from price request to show through _state. requestPrice asks, the native
 * callbacks answer, the auction settles the price, preloadAd loads the unit, and a show call sends
 * the win notice before the unit shows. A network that misses a deadline goes to HANG_UP for up to
 * 100 seconds; an answer arriving in that time still sets the state, but wakes no waiting caller.
 * During a show the unit reports to this object, which returns to INIT and forwards the event to
 * the stored listener.
 */
#include "src/tarvik_sdk/ads/units/ad_bidder.h"

#include "platform/base/clock.h"
#include "platform/base/completion.h"
#include "src/tarvik_sdk/ads/loading/ad_preloader.h"
#include "src/tarvik_sdk/ads/units/preload_limiter.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"

#include <fmt/core.h>

namespace ad {

namespace {

constexpr float secondsForPrice = 40, secondsForWonLoad = 40, secondsHungUp = 100;

}

std::string AdBidder::getStateString() const
{
    // Indexed by the enum value, which starts at 1, hence the empty first slot: PRICE_READY is 3
    // and reads names[3]. A new state must take the same place in both lists.
    static constexpr const char* names[] = { "", "INIT", "REQUETING_PRICE", "PRICE_READY", "AUCTION_WIN", "AUCTION_LOSS",
        "PRELOADING_AD", "AD_READY", "PRELOAD_ERROR", "REQUEST_PRICE_ERROR", "HANG_UP" };
    return names[static_cast<size_t>(_state)];
}

bool AdBidder::isIdle() const
{
    // A price in hand, a win, a running load or a loaded ad keeps the default isCanRequestPrice
    // false, so none of them is overwritten by a new request. A loss or a failure leaves the way
    // open.
    return _state == INIT || _state == AUCTION_LOSS || _state == PRELOAD_ERROR || _state == REQUEST_PRICE_ERROR;
}

// --- The price --------------------------------------------------------------------------------------------------------

void AdBidder::requestPrice(std::function<void()> callback)
{
    if (!isCanRequestPrice())
        return;
    _auctionPrice = _statisticPrice = 0;
    _requestPriceTime = os::clock::wholeSeconds();
    _requestPriceCallback = std::move(callback);
    _state = REQUETING_PRICE;
    // The 40 seconds start here and not when the limiter runs the query, so time spent in its
    // queue counts too.
    priceTimeout.after(secondsForPrice, [this] {
        // Cleared before the callback runs, so that the waiting code finds no price from an
        // earlier round.
        _price = 0;
        hangUp(AdFlowLogState::PriceTimeout);
        logPriceRequestTime(false);
        os::callIfSet(_requestPriceCallback);
    });
    _adapter.logFlow(AdFlowLogState::PriceRequested);
    // The key is copied into the task, which therefore needs nothing from this object when its
    // turn comes.
    PreloadLimiter::getInstance()->addTask([key = _adapter._adKey] { AdPlatformUtils::callNativeBidQueryPrice(key); });
}

// Sorts the answer into three cases. With a default ecpm of 2, a price of 3 is accepted and gives
// PRICE_READY; 1 is refused, so _price is 0 and the state INIT; 0 gives REQUEST_PRICE_ERROR.
// _lastPrice keeps the answer as it came, even when refused.
void AdBidder::nativeCallbackOnPriceReady(float price)
{
    const bool isPositive = price > 0;
    const bool isAccepted = isPositive && price >= worth().getBidderDefaultEcpm(_adapter._adKey);
    _price = isAccepted ? price : 0;
    _adapter.logFlow(isAccepted ? AdFlowLogState::PriceReady : isPositive ? AdFlowLogState::Idle : AdFlowLogState::PriceError);
    if (!isAccepted)
        auctionLoss(0);
    _lastPrice = price;
    logPriceRequestTime(true);
    setStatisticPrice(price);
    // Comes last because it may run the callback, and the waiting code must find the prices
    // already set.
    finishPriceRequest(isAccepted ? PRICE_READY : isPositive ? INIT : REQUEST_PRICE_ERROR);
}

void AdBidder::nativeCallbackOnPriceError(const std::string&)
{
    _adapter.logFlow(AdFlowLogState::PriceError);
    _price = _lastPrice = 0;
    logPriceRequestTime(false);
    finishPriceRequest(REQUEST_PRICE_ERROR);
}

void AdBidder::nativeCallbackOnGotEncryptCPM(const std::string& encodedPrice)
{
    _encryptCpm = encodedPrice;
    // Once decoded, the price takes the same path as a plain one, with the same minimum.
    nativeCallbackOnPriceReady(worth().getAmazonPrice(encodedPrice));
}

void AdBidder::setStatisticPrice(float price)
{
    _statisticPrice = isAdTypeFacebookAd(_adapter._adType) ? AdAuction::getStatisticPrice(price) : price;
}

void AdBidder::logPriceRequestTime(bool hasPrice) const
{
    const int seconds = static_cast<int>(os::clock::wholeSeconds() - _requestPriceTime);
    reports().addRequestPriceRequestTime(getAdShowType(), getPlatform(), _adapter._adKey, seconds, hasPrice);
}

void AdBidder::finishPriceRequest(AdBidderState result)
{
    priceTimeout.cancel();
    // After a timeout the callback has already run, so a late answer must not run it again.
    if (takeAnswer(result, AdFlowLogState::LatePrice))
        os::callIfSet(_requestPriceCallback);
}

// --- Networks that do not answer in time ------------------------------------------------------------------------------

void AdBidder::hangUp(AdFlowLogState code)
{
    _state = HANG_UP;
    _adapter.logFlow(code);
    // Ends the pause if no answer comes: the bidder is idle again and may be asked for a new
    // price.
    release.after(secondsHungUp, [this] {
        _price = 0;
        _state = INIT;
        _adapter.logFlow(AdFlowLogState::Idle);
        AdPlatformUtils::destructCallback(_adapter._adKey);
    });
}

// False for a late answer: whoever waited for it has gone on already.
bool AdBidder::takeAnswer(AdBidderState result, AdFlowLogState codeWhenLate)
{
    // Without this, the pending release would later reset the state to INIT and wipe the price
    // that has just arrived.
    release.cancel();
    // Stores the new state and yields the old one in one step. If a price comes 20 seconds after
    // the timeout, the state still becomes PRICE_READY, so the bid can enter a later auction.
    const bool isLate = std::exchange(_state, result) == HANG_UP;
    if (isLate)
        _adapter.logFlow(codeWhenLate);
    return !isLate;
}

// --- The auction ------------------------------------------------------------------------------------------------------

void AdBidder::auctionLoss(float winningPrice)
{
    // Set before the state check because sendLossNotice reports it. Without a ready price there is
    // no bid to lose, so no notice goes out.
    _auctionPrice = winningPrice;
    if (_state != PRICE_READY)
        return;
    _state = AUCTION_LOSS;
    sendLossNotice();
}

// Runs from the show methods and not from auctionWin, so a won bid that is never shown sends no
// win notice.
void AdBidder::notifyWin()
{
    _state = AUCTION_WIN;
    sendWinNotice();
}

void AdBidder::sendWinNotice() { AdPlatformUtils::bidNotifyWin(_adapter._adKey, _auctionPrice); }
void AdBidder::sendLossNotice() { AdPlatformUtils::bidNotifyLoss(_adapter._adKey, _auctionPrice); }

// The argument is evaluated first, so the state, the listener and the timeout are in place before
// the unit starts to load.
void AdBidder::preloadAd(AdPreloadListener* listener) { _adapter.preload(beginPreload(listener, secondsForWonLoad)); }

AdPreloadListener* AdBidder::beginPreload(AdPreloadListener* listener, float seconds)
{
    _state = PRELOADING_AD;
    _preloadListener = listener;
    preloadTimeout.after(seconds, [this] {
        hangUp(AdFlowLogState::LoadTimeout);
        _sendRequestTime(false);
        if (_preloadListener)
            _preloadListener->onAdBidderPreloadFinish();
    });
    // The unit gets the bidder itself as its listener; its results come back through
    // handleLoadCallBack, and the caller's listener hears only that the preload has finished.
    return this;
}

void AdBidder::handleLoadCallBack(AdBidderState result)
{
    _sendRequestTime(result == AD_READY);
    if (getPlatform() == "admob")
        sendTestEvent(result == AD_READY ? "ABLoadingSuccess" : "ABLoadingFailure");
    // Must be read before the cancel. Once the timeout has fired, the listener has already been
    // told, so a late load changes the state without telling it twice.
    const bool isAwaited = preloadTimeout.isPending();
    preloadTimeout.cancel();
    takeAnswer(result, AdFlowLogState::LateLoad);
    if (isAwaited && _preloadListener)
        _preloadListener->onAdBidderPreloadFinish();
}

void AdBidder::_sendRequestTime(bool success) const
{
    const AdPreloader* preloader = AdPreloader::shared(getAdShowType());
    reports().customEvent("RequestTime",
        {
            { "type", "bid_preload" },
            { "adShowType", getAdshowTypeString(getAdShowType()) },
            { "time_req_start", std::to_string(_adapter.getRequestStart()) },
            { getPlatform(),
                fmt::format("{}:{}_{:d};", worth().getPriority(_adapter._adKey), _adapter.getRequestTime(), success) },
            { "other_idx", preloader ? preloader->getOtherIdx() : "" },
        });
}

void AdBidder::sendTestEvent(const std::string& name) const
{
    reports().customEvent(
        name, { { "ad_id", _adapter._adKey }, { "ad_type", static_cast<int>(_adapter._adType) }, { "price", _statisticPrice } });
}

// --- Showing ----------------------------------------------------------------------------------------------------------

void AdBidder::showAd(AdIntersitialShowListener* listener)
{
    // Must come before the show: the notice sends _auctionPrice, which the report of the display
    // sets to 0.
    notifyWin();
    _interstitialListener = listener;
    _adapter.show(this);
}

void AdBidder::showVideo(AdVideoShowListener* listener)
{
    notifyWin();
    _videoListener = listener;
    _adapter.showVideo(this);
}

void AdBidder::showBanner(AdBannerShowListener* listener)
{
    notifyWin();
    _bannerListener = listener;
    _adapter.showBanner(this);
}

void AdBidder::onIntersitialAdShown(AdAdapter* unit)
{
    // The display has used the bid up, so neither its price nor the price it was set against may
    // be read for the next one.
    _lastPrice = _auctionPrice = 0;
    passOn(_interstitialListener, &AdIntersitialShowListener::onIntersitialAdShown, unit);
}

void AdBidder::onIntersitialAdShowFailed(const std::string& reason)
{
    // _lastPrice stays, unlike after a display, because the bid was not used.
    _auctionPrice = 0;
    passOn(_interstitialListener, &AdIntersitialShowListener::onIntersitialAdShowFailed, reason);
}

void AdBidder::onIntersitialAdClosed(AdAdapter* unit)
{
    passOn(_interstitialListener, &AdIntersitialShowListener::onIntersitialAdClosed, unit);
}

void AdBidder::onIntersitialAdClicked(AdAdapter* unit)
{
    passOn(_interstitialListener, &AdIntersitialShowListener::onIntersitialAdClicked, unit);
}

void AdBidder::onVideoAdShown(AdAdapter* unit)
{
    _lastPrice = _auctionPrice = 0;
    passOn(_videoListener, &AdVideoShowListener::onVideoAdShown, unit);
}

void AdBidder::onVideoAdRewardGot(AdAdapter* unit) { passOn(_videoListener, &AdVideoShowListener::onVideoAdRewardGot, unit); }
void AdBidder::onVideoAdRewardCanceled(AdAdapter* unit)
{
    passOn(_videoListener, &AdVideoShowListener::onVideoAdRewardCanceled, unit);
}
void AdBidder::onVideoAdClosed(AdAdapter* unit) { passOn(_videoListener, &AdVideoShowListener::onVideoAdClosed, unit); }
void AdBidder::onVideoAdClicked(AdAdapter* unit) { passOn(_videoListener, &AdVideoShowListener::onVideoAdClicked, unit); }

void AdBidder::onBannerAdShown(AdAdapter* unit)
{
    _lastPrice = 0;
    passOn(_bannerListener, &AdBannerShowListener::onBannerAdShown, unit);
}

}
