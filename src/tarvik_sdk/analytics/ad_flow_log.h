// A short trace of what the ad layer did with its units, which the ad events carry. Engine thread only.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

#include <map>
#include <string>
#include <vector>

namespace ad {

std::string formatInfo2String(const RequestInfo& info);

class AdFlowLogHandle {
public:
    using Text = const std::string&;
    using Texts = std::map<std::string, std::string>;

    struct Bid {
        std::string adKey;
        int adType = 0;
        float price = 0;
    };

    static constexpr int mostTexts = 6;

    static AdFlowLogHandle* share(AdShowType showType); // videos share theirs with all unknown show types
    static void setFlowLogMode(bool on);
    static void setAdRequestLogMode(bool on);

    // --- The trace ------------------------------------------------------------------------------------------------
    void addAdStateInfo(Text adKey, int adType, AdFlowLogState state);
    void addAuctionResult(const std::vector<Bid>& bids); // those that have an adapter
    void addServerBidLossAuctionResult(const Bid& lost);
    std::vector<std::string> getAdFlowInfo(bool clear); // at most six texts of at most 99 characters
    void getAdFlowInfo(json11::Json::object& properties, int atMost, bool clear); // as "flow_0", "flow_1" and so on
    void clearInfo() { entries.clear(); }

    // --- The last preload pass of each pool -----------------------------------------------------------------------
    void addAdPoolRequestStrategy(Text pool, RequestInfo info);
    Texts getAdRequestInfos() const;
    RequestInfo getAdPlatformRequestInfo(Text pool) const;

    // --- How long each network took. Reading the times takes them away ------------------------------------------------
    void addPoolRequestTime(Text network, Text adKey, int seconds, bool succeeded);
    void addRequestPriceRequestTime(Text network, Text adKey, int seconds, bool succeeded);
    Texts getPoolRequestTimeInfo();
    Texts getRequestPriceRequestTimeInfo();

private:
    void addEntry(std::string entry);

    std::vector<std::string> entries;
    std::map<std::string, RequestInfo> requestInfos;
    Texts poolRequestTimes, bidRequestTimes; // by network
};

}
