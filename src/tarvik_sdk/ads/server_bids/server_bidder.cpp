/*
 * Takes one bidder from token to price to ad. generateBidToken stores the callback and starts the
 * timeout; a token, a failure and the timeout all end in deliver, which uses the callback once.
 * onGotResponseResult later turns the server's result into a price, and preloadAd loads with the
 * markup kept by takeMarkup.
 */
#include "src/tarvik_sdk/ads/server_bids/server_bidder.h"

#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/report/http_call.h"

namespace ad {

using json11::Json;

void AdServerBidder::generateBidToken(RequestTiming timing, TokenCallback callback)
{
    constexpr float secondsForToken = 30;
    if (!isIdle() || isRequestingToken() || _hasToken)
        return;
    _tokenCallback = std::move(callback);
    _requestTiming = timing;
    // Started before requestToken, so that even an immediate answer finds it running and can
    // cancel it. While it is pending, isRequestingToken is true.
    tokenTimeout.after(secondsForToken, [this] { getServerBidTokenFailed(); });
    requestToken();
}

void AdServerBidder::requestToken()
{
    AdPlatformUtils::callNativeAddRequestTiming(_adapter._adKey, static_cast<int>(getAdShowType()));
}

// A token that nobody waits for is dropped: it would never be sent, and would keep the bidder from asking again.
void AdServerBidder::gotServerBidToken(const std::string& token)
{
    if (_tokenCallback)
        deliver(_packagingPoint(token));
}

void AdServerBidder::deliver(const Point& point)
{
    // Taken out of the member first, so a second answer or a late failure finds nothing to call.
    const TokenCallback callback = std::exchange(_tokenCallback, nullptr);
    if (!callback)
        return;
    // Must precede the callback: addPointToArray waits while any bidder is requesting, and this
    // one would hold up its own request. _hasToken is also set beforehand, because the callback
    // may end in forgetToken.
    tokenTimeout.cancel();
    _hasToken = !point.empty();
    callback(getPlatform(), point);
}

bool AdServerBidder::onGotResponseResult(const Json& result)
{
    // A result without a status counts as a win.
    const std::string status = result.object_items().contains("status") ? result["status"].string_value() : "win";
    const auto price = static_cast<float>(result["bid_price"].number_value());
    if (status == "win" && _handleServerAuctionWin(result)) {
        _price = _lastPrice = price;
        _state = PRICE_READY;
        setStatisticPrice(price);
        _adapter.logFlow(AdFlowLogState::PriceReady);
        return true;
    }
    if (status == "win" || status == "lose" || status == "no_fill")
        _adapter.logFlow(AdFlowLogState::PriceRequested);
    if (status == "lose") {
        // A lost bid only feeds the statistics; _price and _state stay unchanged.
        setStatisticPrice(price);
        _adapter.logFlow(AdFlowLogState::PriceReady);
        reports().addServerBidLossAuctionResult(getAdShowType(), &_adapter, price);
    }
    return false;
}

bool AdServerBidder::takeMarkup(const Json& result)
{
    // On refusal the markup and addresses of the previous bid stay in place.
    if (result["bid_adm"].string_value().empty())
        return false;
    _bidAdm = result["bid_adm"].string_value();
    _bidNurl = result["bid_nurl"].string_value();
    _bidLurl = result["bid_lurl"].string_value();
    return true;
}

void AdServerBidder::auctionWin(float secondPrice)
{
    AdBidder::auctionWin(secondPrice);
    sendTestEvent("ABBiddingSuccess");
}

void AdServerBidder::preloadAd(AdPreloadListener* listener)
{
    constexpr float secondsForLoad = 30;
    _adapter.preload(beginPreload(listener, secondsForLoad), _bidAdm);
}

bool AdServerBidder::isRepeatedRequest() const
{
    return !AdServerBidPreloader::getInstance()->isFirstSendAfterShowAd(getAdShowType());
}

// Only the first occurrence of each macro is replaced.
void AdServerBidder::_notifySendHttp(std::string url, const std::vector<std::pair<std::string, std::string>>& macros)
{
    for (const auto& [macro, value] : macros) {
        if (const size_t place = url.find(macro); place != std::string::npos)
            url.replace(place, macro.size(), value);
    }
    // The notice is sent once, and its answer is ignored.
    if (!url.empty())
        tarvik::HttpCall { .url = url }.send([](int, const std::string&) {});
}

}
