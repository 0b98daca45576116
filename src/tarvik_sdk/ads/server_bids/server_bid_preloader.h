// Collects the points of all server bidders, posts them to the bid server, and starts the auctions that its answer allows.
// That happens at the start, every 20 seconds, and after each interstitial.
#pragma once

#include "src/tarvik_sdk/ads/server_bids/server_bidder.h"

#include <set>

namespace ad {

class AdServerBidPreloader {
public:
    static AdServerBidPreloader* getInstance();

    void addAdServerBidder(AdServerBidder* bidder) { bidders[bidder->_adapter._adKey] = bidder; }
    void startRequest() { _setRequestScheduler(RequestTiming::Start); }

    void notifyAdShow(AdShowType showType) { restartCount(showType, RequestTiming::InterstitialShown); }
    void notifyAdShowFailed(AdShowType showType) { restartCount(showType, RequestTiming::InterstitialFailed); }
    bool isFirstSendAfterShowAd(AdShowType showType) const;

    void nativeOnGotQueryInfo(const std::string& adKey, const std::string& token);
    void nativeOnGotQueryInfoFailed(const std::string& adKey);

    // The digest that the server checks: of the pattern, with the user's id for "%s" and the time for "%d".
    static std::string validation(std::string pattern, const std::string& userId, int64_t timestamp);

    std::string metaBuyerId;

private:
    void restartCount(AdShowType showType, RequestTiming timing);
    void _setRequestScheduler(RequestTiming timing);
    void _resetRequestScheduler();
    void _generateBidToken(RequestTiming timing);
    void addPointToArray(const std::string& platform, const AdServerBidder::Point& point);

    void _request();
    json11::Json::object _packagingKivServerRequestParams(int index);
    void addPoints(json11::Json::object& request);
    void _postRequest(const std::string& body, float retryDelay);
    void finishRequest();
    void _biddingResponseSuccess(int64_t elapsed, const std::string& body);
    std::set<AdShowType> _parseKivServerResponse(const json11::Json::array& results);

    std::map<std::string, AdServerBidder*> bidders; // By ad key.
    std::map<std::string, json11::Json::array> points; // By network, since the last request.
    std::map<AdShowType, int> requestsSinceShow { { AdShowType::Banner, 0 }, { AdShowType::Interstitial, 0 },
        { AdShowType::Video, 0 } };
    int requestsInRun = 0;
    bool isRequesting = false; // A request is on its way, or waits to be sent again.
    tarvik::Timer tick, retry { "Kiv_ServerBidRetryRequestScheduler" };
    vestra::Lifetime lifetime;
};

}
