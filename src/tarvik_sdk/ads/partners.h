// What the ad mediation asks of the rules, the floor tables, the valuation and the reports, and what it tells them.
//
// A partner derives from its interface here and is attached in start/partners.cpp. Everything is called on the engine thread.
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

    virtual void addAdSearchPathByUserGroup(int userGroup) = 0;
    virtual void updateGroup() = 0;
    virtual float getBoundPrice(AdShowType, AdType, Text adKey) = 0;
    virtual bool adShowTypeStopShow(AdShowType) = 0;
    virtual bool stopPreload(AdShowType, AdType, Text adKey) = 0;

    virtual std::optional<std::vector<std::string>> getSetPieceResult(AdShowType) = 0;
    virtual std::optional<AdGroup> getUserGroupResult(AdShowType) = 0;
    virtual std::vector<SubStrategyConfig> getCombinationStrategyConfig(AdShowType, Text name) = 0;
    virtual float getCountryRealP75Ecpm(Text country, AdShowType) = 0;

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
    virtual void initConfigFile() = 0;
    virtual void dropConfigCache() = 0;
    virtual std::vector<float> getPriceVector(Text pool) = 0;
    virtual json11::Json getAlgoDCParas(Text pool, AdShowType) = 0;
    virtual AlgoRCParas getAlgoRCParas(Text pool, AdShowType) = 0;
    virtual std::string getConfigPath(Text fileName) = 0;
    virtual void updateMaxFloor(AdShowType, int layer) = 0;

    virtual int getSessionNum() = 0;
    virtual bool isNewSession() = 0;
    virtual void onPause() = 0;
    virtual void onResume() = 0;

    virtual bool isAlgoRCAvailable() = 0;
    virtual int getModelCurVersion() = 0;
    virtual int getModelConfigVersion() = 0;
    virtual void updateModelCurVersion() = 0;
    virtual void setModelConfigVersion(int) = 0;
    virtual bool isDownLoadConfigExisting(Text md5) = 0;
    virtual void startDownloadRCConfigFile(Text url, Text md5, std::function<void(bool)> done) = 0;
};

// --- Valuation --------------------------------------------------------------------------------------------------------

class AdWorth {
public:
    using Text = const std::string&;
    virtual ~AdWorth() = default;

    virtual std::string country() = 0; // Worked out when it is not known yet; may still be empty.
    virtual void getCountry(std::function<void(std::string)> known) = 0;

    // --- Units and their prices ---------------------------------------------------------------------------------------
    virtual void refreshOnAdStrategyChanged() = 0;
    virtual void clearUnits() = 0;
    virtual void insertValueToMap(const AdIdInfo&) = 0;
    virtual int getPriority(Text adKey) = 0;
    virtual float getEcpmForAdKey(Text adKey) = 0;
    virtual float getRealEcpmForAdKey(Text adKey) = 0;
    virtual float getBidderDefaultEcpm(Text adKey) = 0;
    virtual float getFacebookBoundPrice(AdType, AdShowType, Text adKey) = 0;
    virtual float getAmazonPrice(Text pricePoint) = 0;

    // --- What happens to a unit ---------------------------------------------------------------------------------------
    virtual void onAdLoadSuccessed(Text adKey) = 0;
    virtual void onAdLoadFailed(Text adKey, bool flag, Text message) = 0;
    virtual void onAdShow(Text adKey) = 0;
    virtual void hasDisplayPlacement(Text adKey, AdType, Text typeName) = 0;
    virtual void hasDisplayPlacementWithPrice(Text adKey, AdType, Text typeName, float price) = 0;
    virtual void sendEventsAfterAdShow() = 0; // The value events of sending point 5.
    virtual void onAdClicked(Text adKey) = 0;
    virtual void sendAdVipUser() = 0;

    // --- What happens on a page ---------------------------------------------------------------------------------------
    virtual void setMaxAdRequestEcpm(AdShowType, float ecpm) = 0;
    virtual void onAdShouldShow_Banner() = 0;
    virtual void onAdShouldShow_Interstitial() = 0;
    virtual void interShouldShow() = 0; // Counts it, and sends the value events that are due then.
    virtual void sendWithInterAdShow() = 0;
    virtual void interShow() = 0;
    virtual void sendAdPositionShow(Text page) = 0;
    virtual void onPause() = 0; // These two concern the counters of the value events.
    virtual void onResume() = 0;

    // --- Past displays ------------------------------------------------------------------------------------------------
    virtual float getAvgPriceOfAdShow(AdShowType, int count) = 0;
    virtual float getMaxPriceOfAdShow(AdShowType, int count) = 0;
    virtual float getMaxPriceOfBeginAdShow(AdShowType, int count) = 0;
    virtual float getMaxPriceOfTodayBeginAdShow(AdShowType, int count) = 0;
    virtual float getHistoryMaxPriceOfAdShow(AdShowType) = 0;
    virtual int queryAdShowCount(AdShowType) = 0;
    virtual int queryAdShowDays() = 0;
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
    virtual void customEvent(Text name, const Values&) = 0;
    virtual void customTextEvent(Text name, const Texts&) = 0;
    virtual void onAdShouldShow(AdShowType, Text page) = 0;
    virtual void onInternetOKShouldShowAd(Text page) = 0;
    virtual void onAdShowFailed(AdShowType, Text failType) = 0;
    virtual void onAdClicked(Text adKey) = 0;
    virtual void onAdRequestEnd(const Texts&) = 0;
    virtual void onFacebookBannerBid(int oldTime, int lastLevelTime) = 0;
    virtual void onGoogbigRequest(const Values&) = 0;
    virtual void onGoogbigResponse(const Values&) = 0;
    virtual void onGetInternalAdConfig(Text placementId, Text adIds) = 0;
    virtual void onDownloadInternalAd(Text placementId, Text adId) = 0;
    virtual void onInternalAdInterstitialShow(Text placementId, Text adId, int index) = 0;

    // --- The flow log of a show type ----------------------------------------------------------------------------------
    virtual void addAdStateInfo(AdShowType, Text adKey, AdType, AdFlowLogState) = 0;
    virtual void addAuctionResult(AdShowType, const std::vector<AdBiddable>&) = 0;
    virtual void addServerBidLossAuctionResult(AdShowType, AdAdapter*, float price) = 0;
    virtual void addPoolRequestTime(AdShowType, Text platform, Text adKey, int seconds, bool ok) = 0;
    virtual void addRequestPriceRequestTime(AdShowType, Text platform, Text adKey, int seconds, bool ok) = 0;
    virtual void addAdPoolRequestStrategy(AdShowType, Text pool, const RequestInfo&) = 0;
    virtual void getAdFlowInfo(AdShowType, Values& out, int maxCount, bool flag) = 0;
    virtual Texts getAdRequestInfos(AdShowType) = 0;
    virtual Texts getPoolRequestTimeInfo(AdShowType) = 0;
    virtual Texts getRequestPriceRequestTimeInfo(AdShowType) = 0;

    // --- Attribution --------------------------------------------------------------------------------------------------
    virtual std::string getChannelLabel() = 0; // Of the attribution source of the highest priority.
    virtual void callGoogleS2SAPI() = 0;

    // --- The daily user report ----------------------------------------------------------------------------------------
    virtual int getUserGroup() = 0;
    virtual void shouldDisplayPlacement(Text page) = 0;
    virtual void hasDisplayPlacement(Text page, bool isHouseAd, Text adId) = 0;
    virtual void clickPlacement(Text page) = 0;
};

// None is ever null.
struct Partners {
    std::unique_ptr<AdRules> rules;
    std::unique_ptr<AdFloors> floors;
    std::unique_ptr<AdWorth> worth;
    std::unique_ptr<AdReports> reports;
};

Partners& partners();
inline AdRules& rules() { return *partners().rules; }
inline AdFloors& floors() { return *partners().floors; }
inline AdWorth& worth() { return *partners().worth; }
inline AdReports& reports() { return *partners().reports; }

}
