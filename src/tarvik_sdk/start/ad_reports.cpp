#include "src/tarvik_sdk/start/ad_reports.h"

#include "src/tarvik_sdk/ads/units/ad_biddable.h"
#include "src/tarvik_sdk/analytics/ad_flow_log.h"
#include "src/tarvik_sdk/attribution/ad_source_data.h"
#include "src/tarvik_sdk/attribution/ad_source_utils.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"

namespace ad {

namespace {

class SdkAdReports final : public AdReports {
    using Front = kivAnalytics::KivGoogleAnalytics;

    static Front& events() { return *Front::getInstance(); }
    static AdFlowLogHandle& flow(AdShowType type) { return *AdFlowLogHandle::share(type); }
    static gtuser2::GTUser& daily() { return *gtuser2::GTUser::getInstance(); }

    void customEvent(Text name, const Values& values) override { events()._onKivANACustomEvent(name, values); }
    void customTextEvent(Text name, const Texts& texts) override { events()._onKivANACustomEvent(name, texts); }
    void onAdShouldShow(AdShowType type, Text page) override
    {
        events().onAdShouldShow(static_cast<Front::ANA_AD_TYPE>(static_cast<int>(type) + Front::BannerAd), page, 0);
    }
    void onInternetOKShouldShowAd(Text page) override { events().onInternetOKShouldShowAd(page); }
    void onAdShowFailed(AdShowType type, Text failType) override { events().onAdShowFailed(type, failType); }
    void onAdClicked(Text adKey) override { events().onAdClicked(adKey); }
    void onAdRequestEnd(const Texts& info) override { events().onAdRequestEnd(info); }
    void onFacebookBannerBid(int oldTime, int lastLevelTime) override { events().onFacebookBannerBid(oldTime, lastLevelTime); }
    void onGoogbigRequest(const Values& values) override { events().onGoogbigRequest(values); }
    void onGoogbigResponse(const Values& values) override { events().onGoogbigResponse(values); }
    void onGetInternalAdConfig(Text type, Text adIds) override { events().onGetInternalAdConfig(type, adIds); }
    void onDownloadInternalAd(Text type, Text adId) override { events().onDownloadInternalAd(type, adId); }
    void onInternalAdInterstitialShow(Text type, Text adId, int index) override
    {
        events().onInternalAdInterstitialShow(type, adId, index);
    }

    void addAdStateInfo(AdShowType type, Text adKey, AdType adType, AdFlowLogState state) override
    {
        flow(type).addAdStateInfo(adKey, adType, state);
    }
    void addAuctionResult(AdShowType type, const std::vector<AdBiddable>& entries) override
    {
        std::vector<AdFlowLogHandle::Bid> bids;
        for (const AdBiddable& entry : entries) {
            if (entry)
                bids.push_back({ entry._adapter->_adKey, entry._adapter->_adType, entry.getStatisticPrice() });
        }
        flow(type).addAuctionResult(bids);
    }
    void addServerBidLossAuctionResult(AdShowType type, AdAdapter* unit, float price) override
    {
        if (unit)
            flow(type).addServerBidLossAuctionResult({ unit->_adKey, unit->_adType, price });
    }
    void addPoolRequestTime(AdShowType type, Text network, Text adKey, int seconds, bool ok) override
    {
        flow(type).addPoolRequestTime(network, adKey, seconds, ok);
    }
    void addRequestPriceRequestTime(AdShowType type, Text network, Text adKey, int seconds, bool ok) override
    {
        flow(type).addRequestPriceRequestTime(network, adKey, seconds, ok);
    }
    void addAdPoolRequestStrategy(AdShowType type, Text pool, const RequestInfo& info) override
    {
        flow(type).addAdPoolRequestStrategy(pool, info);
    }
    void getAdFlowInfo(AdShowType type, Values& out, int atMost, bool clear) override
    {
        flow(type).getAdFlowInfo(out, atMost, clear);
    }
    Texts getAdRequestInfos(AdShowType type) override { return flow(type).getAdRequestInfos(); }
    Texts getPoolRequestTimeInfo(AdShowType type) override { return flow(type).getPoolRequestTimeInfo(); }
    Texts getRequestPriceRequestTimeInfo(AdShowType type) override { return flow(type).getRequestPriceRequestTimeInfo(); }

    std::string getChannelLabel() override
    {
        return labelOf(adsource::AdSourceData::getMaxPrioritySource().getChannelPlatform());
    }
    void callGoogleS2SAPI() override { adsource::AdSourceUtils::getInstance()->callGoogleS2SAPI(); }

    int getUserGroup() override { return daily().getUserGroup(); }
    void shouldDisplayPlacement(Text page) override { daily().shouldDisplayPlacement(page); }
    void hasDisplayPlacement(Text page, bool isHouseAd, Text adId) override
    {
        daily().hasDisplayPlacement(page, isHouseAd, adId);
    }
    void clickPlacement(Text page) override { daily().clickPlacement(page); }
};

}

std::unique_ptr<AdReports> createAdReports() { return std::make_unique<SdkAdReports>(); }

}
