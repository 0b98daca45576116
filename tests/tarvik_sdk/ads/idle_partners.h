// Partners of the ad mediation that know nothing and do nothing. A test overrides what it sets or watches.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

namespace ad {

struct IdleAdRules : AdRules {
    void addAdSearchPathByUserGroup(int) override { }
    void updateGroup() override { }
    float getBoundPrice(AdShowType, AdType, Text) override { return 0; }
    bool adShowTypeStopShow(AdShowType) override { return false; }
    bool stopPreload(AdShowType, AdType, Text) override { return false; }
    std::optional<std::vector<std::string>> getSetPieceResult(AdShowType) override { return {}; }
    std::optional<AdGroup> getUserGroupResult(AdShowType) override { return {}; }
    std::vector<SubStrategyConfig> getCombinationStrategyConfig(AdShowType, Text) override { return {}; }
    float getCountryRealP75Ecpm(Text, AdShowType) override { return 10; }
};

struct IdleAdFloors : AdFloors {
    void initConfigFile() override { }
    void dropConfigCache() override { }
    std::vector<float> getPriceVector(Text) override { return {}; }
    json11::Json getAlgoDCParas(Text, AdShowType) override { return {}; }
    AlgoRCParas getAlgoRCParas(Text, AdShowType) override { return {}; }
    std::string getConfigPath(Text) override { return {}; }
    void updateMaxFloor(AdShowType, int) override { }
    int getSessionNum() override { return 0; }
    bool isNewSession() override { return false; }
    void onPause() override { }
    void onResume() override { }
    bool isAlgoRCAvailable() override { return false; }
    int getModelCurVersion() override { return 0; }
    int getModelConfigVersion() override { return 0; }
    void updateModelCurVersion() override { }
    void setModelConfigVersion(int) override { }
    bool isDownLoadConfigExisting(Text) override { return false; }
    void startDownloadRCConfigFile(Text, Text, std::function<void(bool)> done) override { done(false); }
};

struct IdleAdWorth : AdWorth {
    std::string country() override { return "US"; }
    void getCountry(std::function<void(std::string)> known) override { known(country()); }
    void refreshOnAdStrategyChanged() override { }
    void clearUnits() override { }
    void insertValueToMap(const AdIdInfo&) override { }
    int getPriority(Text) override { return -1; }
    float getEcpmForAdKey(Text) override { return 0; }
    float getRealEcpmForAdKey(Text) override { return 0; }
    float getBidderDefaultEcpm(Text) override { return 0; }
    float getFacebookBoundPrice(AdType, AdShowType, Text) override { return 0; }
    float getAmazonPrice(Text) override { return -1; }
    void onAdLoadSuccessed(Text) override { }
    void onAdLoadFailed(Text, bool, Text) override { }
    void onAdShow(Text) override { }
    void hasDisplayPlacement(Text, AdType, Text) override { }
    void hasDisplayPlacementWithPrice(Text, AdType, Text, float) override { }
    void sendEventsAfterAdShow() override { }
    void onAdClicked(Text) override { }
    void sendAdVipUser() override { }
    void setMaxAdRequestEcpm(AdShowType, float) override { }
    void onAdShouldShow_Banner() override { }
    void onAdShouldShow_Interstitial() override { }
    void interShouldShow() override { }
    void sendWithInterAdShow() override { }
    void interShow() override { }
    void sendAdPositionShow(Text) override { }
    void onPause() override { }
    void onResume() override { }
    float getAvgPriceOfAdShow(AdShowType, int) override { return 0; }
    float getMaxPriceOfAdShow(AdShowType, int) override { return 0; }
    float getMaxPriceOfBeginAdShow(AdShowType, int) override { return 0; }
    float getMaxPriceOfTodayBeginAdShow(AdShowType, int) override { return 0; }
    float getHistoryMaxPriceOfAdShow(AdShowType) override { return 0; }
    int queryAdShowCount(AdShowType) override { return 0; }
    int queryAdShowDays() override { return 0; }
};

struct IdleAdReports : AdReports {
    void customEvent(Text, const Values&) override { }
    void customTextEvent(Text, const Texts&) override { }
    void onAdShouldShow(AdShowType, Text) override { }
    void onInternetOKShouldShowAd(Text) override { }
    void onAdShowFailed(AdShowType, Text) override { }
    void onAdClicked(Text) override { }
    void onAdRequestEnd(const Texts&) override { }
    void onFacebookBannerBid(int, int) override { }
    void onGoogbigRequest(const Values&) override { }
    void onGoogbigResponse(const Values&) override { }
    void onGetInternalAdConfig(Text, Text) override { }
    void onDownloadInternalAd(Text, Text) override { }
    void onInternalAdInterstitialShow(Text, Text, int) override { }
    void addAdStateInfo(AdShowType, Text, AdType, AdFlowLogState) override { }
    void addAuctionResult(AdShowType, const std::vector<AdBiddable>&) override { }
    void addServerBidLossAuctionResult(AdShowType, AdAdapter*, float) override { }
    void addPoolRequestTime(AdShowType, Text, Text, int, bool) override { }
    void addRequestPriceRequestTime(AdShowType, Text, Text, int, bool) override { }
    void addAdPoolRequestStrategy(AdShowType, Text, const RequestInfo&) override { }
    void getAdFlowInfo(AdShowType, Values&, int, bool) override { }
    Texts getAdRequestInfos(AdShowType) override { return {}; }
    Texts getPoolRequestTimeInfo(AdShowType) override { return {}; }
    Texts getRequestPriceRequestTimeInfo(AdShowType) override { return {}; }
    std::string getChannelLabel() override { return {}; }
    void callGoogleS2SAPI() override { }
    int getUserGroup() override { return 0; }
    void shouldDisplayPlacement(Text) override { }
    void hasDisplayPlacement(Text, bool, Text) override { }
    void clickPlacement(Text) override { }
};

}
