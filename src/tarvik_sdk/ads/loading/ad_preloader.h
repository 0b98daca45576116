// Fills one show type with ads. A pass starts the pools, asks the bidders for prices and then runs the auction.
//
// The kinds of preloader differ in which of these steps wait for each other. Serial and Parallel keep the "admob" pool in
// reserve, and load it only when that network's bidder has no price.
#pragma once

#include "src/tarvik_sdk/ads/loading/ad_auction.h"

namespace ad {

enum class PreloaderType {
    Serial, // The bidders are asked when all pools have finished.
    Parallel, // The auction waits for the bidders only.
    AuctionByAdmob, // The auction waits for the "admob" pool and bidders only, or for all if there are none.
};

class AdPreloader {
public:
    static AdPreloader* shared(AdShowType showType); // Null before the ad system has started.
    static std::unique_ptr<AdPreloader> create(PreloaderType, AdShowType, AdAuction&, const AdPools&, const AdBidders&);
    AdPreloader(AdShowType showType, AdAuction& auction, AdPools pools, AdBidders bidders);
    virtual ~AdPreloader() = default;

    void firstPreloadAllPool();
    void preloadAllAd();
    AdAuction::BestPrice getNowMaxPriceAd() const { return auction.getCurrentMaxLoadedAdPrice(); }

    // --- Reports (preloader_events.cpp) -------------------------------------------------------------------------------
    std::string getOtherIdx() const; // "37_3_12": passes ever, passes in this run, and the session.
    void sendBeforeLevelEndAdRequest() const { sendFlowEvent("BeforeLevelEndAdRequest"); }
    void sendOnPauseEvent() const { sendFlowEvent("OnPause"); }

protected:
    virtual void _preloadAll();
    virtual void _cbPoolPreloadFinished(const std::string& pool);
    virtual void _cbBidderRequestFinished(const AdBidder& bidder);
    virtual void _prepareAuction();

    void _updatePreloadIdx();
    void preloadPools(const std::string& except);
    void _preloadPool(const std::string& name);
    void _requestPriceAll();
    bool isPoolPreloadFinished(const std::string& name) const;
    bool _isAllPoolPreloadFinish() const;
    bool _isHasAdmobBid() const { return bidders.contains("admob"); }
    std::string reservePool() const { return _isHasAdmobBid() ? "admob" : ""; }
    bool isAnyBidder(const std::function<bool(const AdBidder&)>& holds) const;
    bool isAwaitingPrices() const;

    void _sendRequestStart() const;
    void sendPoolEvents() const;
    void sendBidRequestTime() const;

    AdAuction& auction;
    const AdPools pools;
    const AdBidders bidders;

private:
    std::string countKey() const;
    void _sendRequestEnd() const;
    void _sendRequestTime(AdReports::Texts times, int64_t start) const;
    void _sendCurrentPoolInfo() const;
    void sendFlowEvent(const std::string& name) const;

    const AdShowType showType;
    int passesEver;
    int passesInRun = 0;
    int64_t poolRequestStart = 0, bidRequestStart = 0;
    tarvik::Timer laterPass { "ad_net_err_repreload" };
    vestra::Lifetime lifetime;
};

}
