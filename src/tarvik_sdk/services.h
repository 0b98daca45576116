// What the SDK's core asks of the services that stand on it, and what it tells them.
//
// The core fixes the order of these calls (core/tarvik_sdk.cpp) and knows no service's classes. A service derives from its
// interface here and is attached in start/services.cpp.
#pragma once

#include "platform/engine/object/geometry.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

// One session, as the conversion reports tell of it.
struct SessionEvent_st {
    std::string advertisingId;
    int trackingEnabled = 0;
    std::string platform;
    std::string storeId; // the package name
    int64_t ts = 0; // when the session started, in seconds since 1970
    int64_t installTs = 0;
    int wasConversionAttributed = 0;
};

namespace json11 {
class Json;
}

namespace ad {
class AdAdapterCallbacks;
class AdBidderCallbacks;
}

namespace adsource {
struct AdSource;
}

namespace tarvik {

// Ad mediation, its rules and server bidding, consent, and the house ads.
class AdService {
public:
    virtual ~AdService() = default;

    // --- Start ----------------------------------------------------------------------------------------------------
    virtual void addAdSearchPathByUserGroup(int userGroup) = 0;
    virtual void initAdConfig() = 0; // also creates the ad timing data
    virtual std::string getAdConfigFileName() = 0;
    virtual void checkAdConfigPackageName(const std::string& package, const std::string& fileName) = 0;
    virtual void indexUnits(const json11::Json& configuration) = 0; // before the first report, which tells what they have shown
    virtual void setRefreshFacebook(bool) = 0; // the first call that needs the ad facade
    virtual void startBeforeConsent() = 0;

    // --- Consent --------------------------------------------------------------------------------------------------
    virtual void initGDPR() = 0;
    virtual void autoCheckPrivacyBanner(int level) = 0;
    virtual bool shouldShowGDPR() = 0;
    virtual void manualShowGDPRBanner() = 0;
    virtual void updateGDPRConsentCallBack() = 0;

    // --- While the game runs --------------------------------------------------------------------------------------
    virtual bool getAdShowing() = 0; // an interstitial
    virtual bool getAdShowingVideo() = 0;
    virtual void setMuteAd(bool) = 0;
    virtual void pauseBySDK() = 0; // the coming pause is the game's own doing, so no ad follows the return
    virtual void onPause() = 0;
    virtual void onResume() = 0;
    virtual void pauseTimeCount() = 0;
    virtual void resumeTimeCount() = 0;

    // --- What the ad networks report. An unknown id gives null ----------------------------------------------------
    virtual ad::AdAdapterCallbacks* getAdapter(const std::string& adId) = 0;
    virtual ad::AdBidderCallbacks* getBidder(const std::string& adId) = 0;
    virtual void nativeOnGotQueryInfo(const std::string& key, const std::string& queryInfo) = 0;
    virtual void nativeOnGotQueryInfoFailed(const std::string& key) = 0;
    virtual std::string getFormattedAdIds() = 0; // of the mediation's pool; any thread may ask

    // --- House ads ------------------------------------------------------------------------------------------------
    virtual void firstRequestHouseAds(const std::string& deviceId) = 0; // the id is stored already
    virtual bool hasHouseAd(const std::string& placement) = 0;

    // --- What the analytics events tell about the ads ---------------------------------------------------------------
    struct Setup {
        std::string mediation;
        std::string pricingStrategy;
        bool usesSpecialBind = false;
    };
    virtual Setup getSetup() = 0;
    virtual std::string getOtherIdx(int showType) = 0; // without a preloader: "__" and the session number
    virtual bool isNewSession() = 0; // of the preload strategies

    // --- Levels, in the order in which the level statistics call -----------------------------------------------------
    virtual void clearAdShowing() = 0; // a level starts, so neither an interstitial nor a video is on screen
    virtual void checkBannerAtLevelStart() = 0;
    virtual void setLevelStartTime() = 0;
    virtual void preloadAllAdWithPageCheckFalse() = 0; // after a win
    virtual void countLevelStartTime() = 0; // at every end of a level
};

// What the shown ads were worth, and the value events.
class ValuationService {
public:
    virtual ~ValuationService() = default;

    virtual void start() = 0;
    virtual void readEcpmFromServer() = 0;
    virtual void sendTotalWorthForEventByGame() = 0;
    virtual void onAppPause() = 0;
    virtual void onAppResume() = 0;
    virtual void gotRealEcpm(const std::string& adId, float ecpm) = 0;
    virtual void gotNetworkInfo(const std::string& adId, const std::string& info) = 0;

    // --- Figures for the reports ------------------------------------------------------------------------------------
    struct Displays {
        int count = 0;
        float worth = 0;
    };
    // No show type, or an empty platform, stands for all of them.
    virtual Displays getDisplays(std::optional<int> showType, const std::string& platform) = 0;
    virtual int adShow_Max(int showType, const std::string& platform) = 0; // of the unit of highest priority
    virtual std::map<int, int> statisticMap() = 0;
    virtual std::map<std::string, std::string> getAdShowInfoInMins() = 0;
    virtual float getSumOfTheDailyValue() = 0;
    virtual float getUserTotalAdWorth() = 0;

    // --- What the reports pass on -----------------------------------------------------------------------------------
    virtual void onAdSourceGot(const std::string& sourceName, const adsource::AdSource&) = 0;
    virtual void refreshOnCountryChanged(const std::string& country) = 0;
    virtual void updatePurchaseIncreaseValue(float price) = 0;
    virtual void logLevelStart(int level) = 0;
    virtual void requestFloorPrices(int startedLevel) = 0;
    virtual void updatetLastStartLevelTimeStampSeconds() = 0;
};

// Analytics events and the cloud log.
class AnalyticsService {
public:
    virtual ~AnalyticsService() = default;

    virtual void enableAdFlowLogs() = 0; // the request log and the flow log
    virtual void start() = 0;
    virtual void onAppPause() = 0; // neither is called while an ad covers the game
    virtual void onAppResume() = 0;

    virtual void confirmLoggingState() = 0;
    virtual void pauseCloudLog() = 0;
    virtual void resumeCloudLog() = 0;
};

// Where the player came from, and the conversion reports.
class AttributionService {
public:
    virtual ~AttributionService() = default;

    virtual void requestAllSource() = 0;
    virtual void callS2SApi() = 0;
    virtual void sendLogs() = 0;
    virtual void platformCallback_onGoogleReferrerApiGot(const std::string& referrer) = 0;
    virtual void platformCallback_onGoogleReferrerBroadcastGot(const std::string& referrer) = 0;
    virtual void platformCallback_onFacebookApiGot(const std::string& data) = 0;
    virtual void platformCallback_onFacebookContentProvider(const std::string& campaignId, const std::string& from) = 0;
    // Unlike the others, this one is called on the application layer's thread.
    virtual void platformCallback_adJustCallBack(
        const std::string& channel, const std::string& from, const std::string& creative, float price)
        = 0;

    virtual std::string getCurrentChannel() = 0; // which network brought the player; "" while that is not known
    virtual std::string getIDFAForUnity() = 0; // the advertising id
    virtual void sendSessionEvent(const SessionEvent_st&) = 0; // records the session under its `ts`, then sends it
    virtual void UnityS2SSendLog(const std::string& step) = 0;
    virtual void scanUnityEventRevenue() = 0;
    virtual void scanUnityEventLogSend() = 0;
};

// What the behaviour reports have counted during one shot, in games that have shots.
struct Shot {
    int number = 0; // from 1
    std::string moveTimes; // each followed by a separator
    vestra::Vec2 areaMin, areaMax;
    int clickSwaps = 0;
    int collisions = 0;
    int explosions = 0;
    int drops = 0;
    int continuousShots = 0;
};

// Play time, level and behaviour reports, retention, and the daily user report.
class StatisticsService {
public:
    virtual ~StatisticsService() = default;

    // --- Start ----------------------------------------------------------------------------------------------------
    virtual void startTimeMonitor() = 0;
    virtual void setUp(int userGroup) = 0; // retention, then the daily user report
    virtual void setRetentionGroup(int userGroup) = 0;
    virtual void reportFirstLaunch(int levelType) = 0; // as the start of level 0
    virtual void sendLaunchReports() = 0; // the user info, then the game-out info of a launch

    // --- Background and foreground --------------------------------------------------------------------------------
    virtual void pauseDailyReport() = 0;
    virtual void onPause() = 0; // after the play time was booked: time monitor, level actions, behaviour reports, retention
    virtual void onResume() = 0; // time monitor, daily user report
    virtual void resumeRetention() = 0; // also at the start

    // --- Levels ---------------------------------------------------------------------------------------------------
    virtual int getCurEnterLevelTimeSec() = 0;
    virtual void onLevelStart() = 0;
    virtual void onLevelEnd(int seconds, int result) = 0;
    virtual void onLevelTimeBooked() = 0; // follows onLevelEnd, once the totals include the level
    virtual void onShotStart(int levelSeconds) = 0;
    virtual Shot currentShot() = 0;
    virtual void onShotEnd(int level, int plays, const std::string& record) = 0;

    // --- The retention report, as the game steers it ----------------------------------------------------------------
    virtual void setLevelType(int) = 0;
    virtual void setIntSpare(int index, int value) = 0;
    virtual void resetSendDay() = 0;
    virtual void handSendRequest() = 0;
};

class HotUpdateService {
public:
    // The server asks the player to install a newer application. May be called on any thread.
    using UpgradeListener = std::function<void(const std::string& url, bool isForce)>;

    virtual ~HotUpdateService() = default;

    virtual void addAskForUpgradeListener(UpgradeListener) = 0; // for the life of the process
    virtual void onResume() = 0;
    virtual void onTerminate() = 0; // waits for the worker, which must not outlive main()
};

// None is ever null.
struct Services {
    std::unique_ptr<AdService> ads;
    std::unique_ptr<ValuationService> valuation;
    std::unique_ptr<AnalyticsService> analytics;
    std::unique_ptr<AttributionService> attribution;
    std::unique_ptr<StatisticsService> statistics;
    std::unique_ptr<HotUpdateService> hotUpdate;
};

Services& services();

}
