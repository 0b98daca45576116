// A bidder whose price comes from our bid server. It gets a token from its network and wraps it into a "point"; the
// server-bid preloader sends the points of all such bidders in one request and hands each its result.
#pragma once

#include "src/tarvik_sdk/ads/units/ad_bidder.h"

namespace ad {

enum class RequestTiming { InterstitialShown = 3, InterstitialFailed = 4, Start = 9, Tick = 10 };

class AdServerBidder : public AdBidder {
public:
    using Point = json11::Json::object;
    using TokenCallback = std::function<void(const std::string& platform, const Point&)>; // The point is empty after a failure.

    static std::unique_ptr<AdServerBidder> create(const std::string& network, AdAdapter& unit); // Null for other networks.
    using AdBidder::AdBidder;

    void generateBidToken(RequestTiming timing, TokenCallback callback); // Ignored while it has a token, a price or an ad.
    void gotServerBidToken(const std::string& token);
    void getServerBidTokenFailed() { deliver({}); }
    bool isRequestingToken() const { return tokenTimeout.isPending(); }
    void forgetToken() { _hasToken = false; }

    bool onGotResponseResult(const json11::Json& result); // True for a win.

    bool isCanRequestPrice() const override { return false; }
    void auctionWin(float secondPrice) override;
    void preloadAd(AdPreloadListener* listener) override;

protected:
    virtual void requestToken();
    virtual Point _packagingPoint(const std::string& token) = 0;
    virtual bool _handleServerAuctionWin(const json11::Json& result) = 0; // False when the result is of no use.

    bool takeMarkup(const json11::Json& result);
    bool isRepeatedRequest() const;
    static void _notifySendHttp(std::string url, const std::vector<std::pair<std::string, std::string>>& macros);

    RequestTiming _requestTiming = RequestTiming::Start;
    std::string _bidAdm, _bidNurl, _bidLurl; // The ad's markup, and the addresses of the win and loss notices.

private:
    void deliver(const Point& point);

    bool _hasToken = false; // Its point has not been sent yet.
    TokenCallback _tokenCallback;
    tarvik::Timer tokenTimeout;
};

}
