// What the ad mediation asks of the rules, the floor tables, the valuation and the reports, and what it tells them.
//
// A partner derives from its interface here and is attached in partners.cpp. The interfaces themselves behave like a game
// without that partner. Everything is called on the engine thread.
#pragma once

#include "platform/base/json.h"
#include "src/tarvik_sdk/ads/ad_types.h"

#include <functional>
#include <memory>
#include <optional>

namespace ad {

class AdAdapter;
class AdBiddable;

// --- Rules ------------------------------------------------------------------------------------------------------------

// The units that a pool with the grouping strategy tries. An id is a position in the pool, counted from 1.
struct AdGroup {
    std::string name;
    std::vector<std::string> adIds;
};

struct LayerAdjustment {
    std::string operation = "add";
    float value = 0;
};

// One step of the combination strategy.
struct SubStrategyConfig {
    std::string type; // "reduce" or "binary"
    std::string startLayer;
    int stepReduce = 3;
    std::string bottom, top;
    LayerAdjustment layerAdjustment;
};

class AdRules {
public:
    using Text = const std::string&;
    virtual ~AdRules() = default;

    virtual void addAdSearchPathByUserGroup(int /*userGroup*/) { }
    virtual void updateGroup() { }
    virtual float getBoundPrice(AdShowType, AdType, Text /*adKey*/) { return 0; }
    virtual bool adShowTypeStopShow(AdShowType) { return false; }
    virtual bool stopPreload(AdShowType, AdType, Text /*adKey*/) { return false; }

    virtual std::optional<std::vector<std::string>> getSetPieceResult(AdShowType) { return {}; }
    virtual std::optional<AdGroup> getUserGroupResult(AdShowType) { return {}; }
    virtual std::vector<SubStrategyConfig> getCombinationStrategyConfig(AdShowType, Text /*name*/) { return {}; }
    virtual float getCountryRealP75Ecpm(Text /*country*/, AdShowType) { return 10; }

    bool stopsAllPreloads(AdShowType type) { return stopPreload(type, AdType_Unknown, ""); }
};

// --- Price tables and models ------------------------------------------------------------------------------------------

struct AlgoRCParas {
    float ecpm_unset = 0;
    float ecpm_avg = 1526.0057F;
    int country_index = 30;
};

class AdFloors {
public:
    using Text = const std::string&;
    virtual ~AdFloors() = default;

    // The parameters are asked for only between these two calls.
    virtual void initConfigFile() { }
    virtual void dropConfigCache() { }
    virtual std::vector<float> getPriceVector(Text /*pool*/) { return {}; }
    virtual json11::Json getAlgoDCParas(Text /*pool*/, AdShowType) { return {}; }
    virtual AlgoRCParas getAlgoRCParas(Text /*pool*/, AdShowType) { return {}; }
    virtual std::string getConfigPath(Text /*fileName*/) { return {}; }
    virtual void updateMaxFloor(AdShowType, int /*layer*/) { }

    virtual int getSessionNum() { return 0; }
    virtual bool isNewSession() { return false; }
    virtual void onPause() { }
    virtual void onResume() { }

    virtual bool isAlgoRCAvailable() { return false; }
    virtual int getModelCurVersion() { return 0; }
    virtual int getModelConfigVersion() { return 0; }
    virtual void updateModelCurVersion() { }
    virtual void setModelConfigVersion(int) { }
    virtual bool isDownLoadConfigExisting(Text /*md5*/) { return false; }
    virtual void startDownloadRCConfigFile(Text /*url*/, Text /*md5*/, std::function<void(bool)> done) { done(false); }
};

// --- Valuation --------------------------------------------------------------------------------------------------------

class AdWorth {
public:
    using Text = const std::string&;
    virtual ~AdWorth() = default;

    virtual std::string country(); // Worked out when it is not known yet; may still be empty.
    virtual void getCountry(std::function<void(std::string)> known) { known(country()); }

    // --- Units and their prices ---------------------------------------------------------------------------------------
    virtual void refreshOnAdStrategyChanged() { }
    virtual void insertValueToMap(const AdIdInfo&) { }
    virtual int getPriority(Text /*adKey*/) { return -1; }
    virtual float getEcpmForAdKey(Text /*adKey*/) { return 0; }
    virtual float getRealEcpmForAdKey(Text /*adKey*/) { return 0; }
    virtual float getBidderDefaultEcpm(Text /*adKey*/) { return 0; }
    virtual float getFacebookBoundPrice(AdType, AdShowType, Text /*adKey*/) { return 0; }
    virtual float getAmazonPrice(Text /*pricePoint*/) { return -1; }

    // --- What happens to a unit ---------------------------------------------------------------------------------------
    virtual void onAdLoadSuccessed(Text /*adKey*/) { }
    virtual void onAdLoadFailed(Text /*adKey*/, bool /*flag*/, Text /*message*/) { }
    virtual void onAdShow(Text /*adKey*/) { }
    virtual void hasDisplayPlacement(Text /*adKey*/, AdType, Text /*typeName*/) { }
    virtual void hasDisplayPlacementWithPrice(Text /*adKey*/, AdType, Text /*typeName*/, float /*price*/) { }
    virtual void sendEventsAfterAdShow() { } // The value events of sending point 5.
    virtual void onAdClicked(Text /*adKey*/) { }
    virtual void sendAdVipUser() { }

    // --- What happens on a page ---------------------------------------------------------------------------------------
    virtual void setMaxAdRequestEcpm(AdShowType, float /*ecpm*/) { }
    virtual void onAdShouldShow_Banner() { }
    virtual void onAdShouldShow_Interstitial() { }
    virtual void interShouldShow() { } // Counts it, and sends the value events that are due then.
    virtual void sendWithInterAdShow() { }
    virtual void interShow() { }
    virtual void sendAdPositionShow(Text /*page*/) { }
    virtual void onPause() { } // These two concern the counters of the value events.
    virtual void onResume() { }

    // --- Past displays ------------------------------------------------------------------------------------------------
    virtual float getAvgPriceOfAdShow(AdShowType, int /*count*/) { return 0; }
    virtual float getMaxPriceOfAdShow(AdShowType, int /*count*/) { return 0; }
    virtual float getMaxPriceOfBeginAdShow(AdShowType, int /*count*/) { return 0; }
    virtual float getMaxPriceOfTodayBeginAdShow(AdShowType, int /*count*/) { return 0; }
    virtual float getHistoryMaxPriceOfAdShow(AdShowType) { return 0; }
    virtual int queryAdShowCount(AdShowType) { return 0; }
    virtual int queryAdShowDays() { return 0; }
};

// --- Reports ----------------------------------------------------------------------------------------------------------

// The codes of the flow log.
enum class AdFlowLogState {
    Idle = 0,
    PriceRequested = 1,
    PriceReady = 2,
    PriceError = 3,
    Loading = 4,
    Loaded = 5,
    LoadFailed = 6,
    PriceTimeout = 7,
    LatePrice = 8,
    LoadTimeout = 9,
    LateLoad = 10,
    Paused = 11,
    Showing = 12,
    Closed = 14,
    Unavailable = 15,
};

// One pass over a pool.
struct RequestInfo {
    float startPrice = 0;
    int recordedLayer = 0;
    int runType = 0;
    std::string outcomes; // "1" or "0" for each request
    std::vector<int> chosenLayers, requestedLayers;
    std::vector<float> features;
};

class AdReports {
public:
    using Text = const std::string&;
    using Values = json11::Json::object;
    using Texts = std::map<std::string, std::string>;
    virtual ~AdReports() = default;

    // --- Analytics events ---------------------------------------------------------------------------------------------
    virtual void customEvent(Text /*name*/, const Values&) { }
    virtual void customTextEvent(Text /*name*/, const Texts&) { }
    virtual void onAdShouldShow(AdShowType, Text /*page*/) { }
    virtual void onInternetOKShouldShowAd(Text /*page*/) { }
    virtual void onAdShowFailed(AdShowType, Text /*failType*/) { }
    virtual void onAdClicked(Text /*adKey*/) { }
    virtual void onAdRequestEnd(const Texts&) { }
    virtual void onFacebookBannerBid(int /*oldTime*/, int /*lastLevelTime*/) { }
    virtual void onGoogbigRequest(const Values&) { }
    virtual void onGoogbigResponse(const Values&) { }
    virtual void onGetInternalAdConfig(Text /*placementId*/, Text /*adIds*/) { }
    virtual void onDownloadInternalAd(Text /*placementId*/, Text /*adId*/) { }
    virtual void onInternalAdInterstitialShow(Text /*placementId*/, Text /*adId*/, int /*index*/) { }

    // --- The flow log of a show type ----------------------------------------------------------------------------------
    virtual void addAdStateInfo(AdShowType, Text /*adKey*/, AdType, AdFlowLogState) { }
    virtual void addAuctionResult(AdShowType, const std::vector<AdBiddable>&) { }
    virtual void addServerBidLossAuctionResult(AdShowType, AdAdapter*, float /*price*/) { }
    virtual void addPoolRequestTime(AdShowType, Text /*platform*/, Text /*adKey*/, int /*seconds*/, bool /*ok*/) { }
    virtual void addRequestPriceRequestTime(AdShowType, Text /*platform*/, Text /*adKey*/, int /*seconds*/, bool /*ok*/) { }
    virtual void addAdPoolRequestStrategy(AdShowType, Text /*pool*/, const RequestInfo&) { }
    virtual void getAdFlowInfo(AdShowType, Values& /*out*/, int /*maxCount*/, bool /*flag*/) { }
    virtual Texts getAdRequestInfos(AdShowType) { return {}; }
    virtual Texts getPoolRequestTimeInfo(AdShowType) { return {}; }
    virtual Texts getRequestPriceRequestTimeInfo(AdShowType) { return {}; }

    // --- Attribution --------------------------------------------------------------------------------------------------
    virtual int getChannelPlatform() { return -1; } // Of the attribution source of the highest priority; -1 without one.
    virtual void callGoogleS2SAPI() { }

    // --- The daily user report ----------------------------------------------------------------------------------------
    virtual int getUserGroup() { return 0; }
    virtual void shouldDisplayPlacement(Text /*page*/) { }
    virtual void hasDisplayPlacement(Text /*page*/, bool /*isHouseAd*/, Text /*adId*/) { }
    virtual void clickPlacement(Text /*page*/) { }
};

// None is ever null.
struct Partners {
    std::unique_ptr<AdRules> rules = std::make_unique<AdRules>();
    std::unique_ptr<AdFloors> floors = std::make_unique<AdFloors>();
    std::unique_ptr<AdWorth> worth = std::make_unique<AdWorth>();
    std::unique_ptr<AdReports> reports = std::make_unique<AdReports>();
};

Partners& partners();
inline AdRules& rules() { return *partners().rules; }
inline AdFloors& floors() { return *partners().floors; }
inline AdWorth& worth() { return *partners().worth; }
inline AdReports& reports() { return *partners().reports; }

}
