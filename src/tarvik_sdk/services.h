// What the SDK's core asks of the services that stand on it, and what it tells them.
//
// The core fixes the order of these calls (core/tarvik_sdk.cpp) and knows no service's classes. A service derives from its
// interface here and is attached in services.cpp. The interfaces themselves behave like a game without that service.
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
    virtual void addAdSearchPathByUserGroup(int /*userGroup*/) { }
    virtual void initAdConfig() { } // also creates the ad timing data
    virtual std::string getAdConfigFileName() { return "ad.json"; }
    virtual void checkAdConfigPackageName(const std::string& /*package*/, const std::string& /*fileName*/) { }
    virtual void setRefreshFacebook(bool) { } // the first call that needs the ad facade
    virtual void startBeforeConsent() { }

    // --- Consent --------------------------------------------------------------------------------------------------
    virtual void initGDPR() { }
    virtual void autoCheckPrivacyBanner(int /*level*/) { }
    virtual bool shouldShowGDPR() { return false; }
    virtual void manualShowGDPRBanner() { }
    virtual void updateGDPRConsentCallBack() { }

    // --- While the game runs --------------------------------------------------------------------------------------
    virtual bool getAdShowing() { return false; } // an interstitial
    virtual bool getAdShowingVideo() { return false; }
    virtual void setMuteAd(bool) { }
    virtual void pauseBySDK() { } // the coming pause is the game's own doing, so no ad follows the return
    virtual void onPause() { }
    virtual void onResume() { }
    virtual void pauseTimeCount() { }
    virtual void resumeTimeCount() { }

    // --- What the ad networks report. An unknown id gives null ----------------------------------------------------
    virtual ad::AdAdapterCallbacks* getAdapter(const std::string& /*adId*/) { return nullptr; }
    virtual ad::AdBidderCallbacks* getBidder(const std::string& /*adId*/) { return nullptr; }
    virtual void nativeOnGotQueryInfo(const std::string& /*key*/, const std::string& /*queryInfo*/) { }
    virtual void nativeOnGotQueryInfoFailed(const std::string& /*key*/) { }
    virtual std::string getFormattedAdIds() { return {}; } // of the mediation's pool; any thread may ask

    // --- House ads ------------------------------------------------------------------------------------------------
    virtual void firstRequestHouseAds(const std::string& /*deviceId*/) { } // the id is stored already
    virtual bool hasHouseAd(const std::string& /*placement*/) { return false; }

    // --- What the analytics events tell about the ads ---------------------------------------------------------------
    struct Setup {
        std::string mediation;
        std::string pricingStrategy;
        bool usesSpecialBind = false;
    };
    virtual Setup getSetup() { return {}; }
    virtual std::string getOtherIdx(int /*showType*/) { return "__0"; } // without a preloader: "__" and the session number
    virtual bool isNewSession() { return false; } // of the preload strategies

    // --- Levels, in the order in which the level statistics call -----------------------------------------------------
    virtual void clearAdShowing() { } // a level starts, so neither an interstitial nor a video is on screen
    virtual void checkBannerAtLevelStart() { }
    virtual void setLevelStartTime() { }
    virtual void preloadAllAdWithPageCheckFalse() { } // after a win
    virtual void countLevelStartTime() { } // at every end of a level
};

// What the shown ads were worth, and the value events.
class ValuationService {
public:
    virtual ~ValuationService() = default;

    virtual void start() { }
    virtual void readEcpmFromServer() { }
    virtual void sendTotalWorthForEventByGame() { }
    virtual void onAppPause() { }
    virtual void onAppResume() { }
    virtual void gotRealEcpm(const std::string& /*adId*/, float /*ecpm*/) { }
    virtual void gotNetworkInfo(const std::string& /*adId*/, const std::string& /*info*/) { }

    // --- Figures for the reports ------------------------------------------------------------------------------------
    struct Displays {
        int count = 0;
        float worth = 0;
    };
    // No show type, or an empty platform, stands for all of them.
    virtual Displays getDisplays(std::optional<int> /*showType*/, const std::string& /*platform*/) { return {}; }
    virtual int adShow_Max(int /*showType*/, const std::string& /*platform*/) { return 0; } // of the unit of highest priority
    virtual std::map<int, int> statisticMap() { return {}; }
    virtual std::map<std::string, std::string> getAdShowInfoInMins() { return {}; }
    virtual float getSumOfTheDailyValue() { return 0; }
    virtual float getUserTotalAdWorth() { return 0; }

    // --- What the reports pass on -----------------------------------------------------------------------------------
    virtual void onAdSourceGot(const std::string& /*sourceName*/, const adsource::AdSource&) { }
    virtual void refreshOnCountryChanged(const std::string& /*country*/) { }
    virtual void updatePurchaseIncreaseValue(float /*price*/) { }
    virtual void logLevelStart(int /*level*/) { }
    virtual void requestFloorPrices(int /*startedLevel*/) { }
    virtual void updatetLastStartLevelTimeStampSeconds() { }
};

// Analytics events and the cloud log.
class AnalyticsService {
public:
    virtual ~AnalyticsService() = default;

    virtual void enableAdFlowLogs() { } // the request log and the flow log
    virtual void start() { }
    virtual void onAppPause() { } // neither is called while an ad covers the game
    virtual void onAppResume() { }

    virtual void confirmLoggingState() { }
    virtual void pauseCloudLog() { }
    virtual void resumeCloudLog() { }
};

// Where the player came from, and the conversion reports.
class AttributionService {
public:
    virtual ~AttributionService() = default;

    virtual void requestAllSource() { }
    virtual void callS2SApi() { }
    virtual void sendLogs() { }
    virtual void platformCallback_onGoogleReferrerApiGot(const std::string& /*referrer*/) { }
    virtual void platformCallback_onGoogleReferrerBroadcastGot(const std::string& /*referrer*/) { }
    virtual void platformCallback_onFacebookApiGot(const std::string& /*data*/) { }
    virtual void platformCallback_onFacebookContentProvider(const std::string& /*campaignId*/, const std::string& /*from*/) { }
    // Unlike the others, this one is called on the application layer's thread.
    virtual void platformCallback_adJustCallBack(
        const std::string& /*channel*/, const std::string& /*from*/, const std::string& /*creative*/, float /*price*/)
    {
    }

    virtual std::string getIDFAForUnity() { return {}; } // the advertising id
    virtual void sendSessionEvent(const SessionEvent_st&) { } // records the session under its `ts`, then sends it
    virtual void UnityS2SSendLog(const std::string& /*text*/) { }
    virtual void scanUnityEventRevenue() { }
    virtual void scanUnityEventLogSend() { }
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
    virtual void startTimeMonitor() { }
    virtual void setUp(int /*userGroup*/) { } // retention, then the daily user report
    virtual void setRetentionGroup(int /*userGroup*/) { }
    virtual void reportFirstLaunch(int /*levelType*/) { } // as the start of level 0
    virtual void sendLaunchReports() { } // the user info, then the game-out info of a launch

    // --- Background and foreground --------------------------------------------------------------------------------
    virtual void pauseDailyReport() { }
    virtual void onPause() { } // after the play time was booked: time monitor, level actions, behaviour reports, retention
    virtual void onResume() { } // time monitor, daily user report
    virtual void resumeRetention() { } // also at the start

    // --- Levels ---------------------------------------------------------------------------------------------------
    virtual int getCurEnterLevelTimeSec() { return 0; }
    virtual void onLevelStart() { }
    virtual void onLevelEnd(int /*seconds*/, int /*result*/) { }
    virtual void onLevelTimeBooked() { } // follows onLevelEnd, once the totals include the level
    virtual void onShotStart(int /*levelSeconds*/) { }
    virtual Shot currentShot() { return {}; }
    virtual void onShotEnd(int /*level*/, int /*plays*/, const std::string& /*record*/) { }

    // --- The retention report, as the game steers it ----------------------------------------------------------------
    virtual void setLevelType(int) { }
    virtual void setIntSpare(int /*index*/, int /*value*/) { }
    virtual void resetSendDay() { }
    virtual void handSendRequest() { }
};

class HotUpdateService {
public:
    // The server asks the player to install a newer application. May be called on any thread.
    using UpgradeListener = std::function<void(const std::string& url, bool isForce)>;

    virtual ~HotUpdateService() = default;

    virtual void addAskForUpgradeListener(UpgradeListener) { } // for the life of the process
    virtual void onResume() { }
    virtual void onTerminate() { } // waits for the worker, which must not outlive main()
};

// None is ever null.
struct Services {
    std::unique_ptr<AdService> ads = std::make_unique<AdService>();
    std::unique_ptr<ValuationService> valuation = std::make_unique<ValuationService>();
    std::unique_ptr<AnalyticsService> analytics = std::make_unique<AnalyticsService>();
    std::unique_ptr<AttributionService> attribution = std::make_unique<AttributionService>();
    std::unique_ptr<StatisticsService> statistics = std::make_unique<StatisticsService>();
    std::unique_ptr<HotUpdateService> hotUpdate = std::make_unique<HotUpdateService>();
};

Services& services();

}
