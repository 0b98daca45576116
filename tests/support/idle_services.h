// Services that do nothing, so that a test sees the SDK's core alone or overrides only the calls that it watches.
#pragma once

#include "src/tarvik_sdk/services.h"

namespace tarvik {

// Keeps no state, so no call changes what a later one answers: hasHouseAd() remains false after
// firstRequestHouseAds(), and the pause and resume calls need not be paired.
struct IdleAdService : AdService {
    void addAdSearchPathByUserGroup(int) override { }
    void initAdConfig() override { }
    // Only a name: nothing in this struct opens or creates such a file.
    std::string getAdConfigFileName() override { return "ad.json"; }
    void checkAdConfigPackageName(const std::string&, const std::string&) override { }
    void indexUnits(const json11::Json&) override { }
    void setRefreshFacebook(bool) override { }
    void startBeforeConsent() override { }
    void initGDPR() override { }
    void autoCheckPrivacyBanner(int) override { }
    // Stays false whatever the consent calls above and below are given, so a test of the consent
    // path has to override it.
    bool shouldShowGDPR() override { return false; }
    void manualShowGDPRBanner() override { }
    void updateGDPRConsentCallBack() override { }
    bool getAdShowing() override { return false; }
    bool getAdShowingVideo() override { return false; }
    void setMuteAd(bool) override { }
    void pauseBySDK() override { }
    void onPause() override { }
    void onResume() override { }
    void pauseTimeCount() override { }
    void resumeTimeCount() override { }
    // Null for every name, as in getBidder(). A test whose code goes on to call an adapter has to
    // supply one by overriding this.
    ad::AdAdapterCallbacks* getAdapter(const std::string&) override { return nullptr; }
    ad::AdBidderCallbacks* getBidder(const std::string&) override { return nullptr; }
    void nativeOnGotQueryInfo(const std::string&, const std::string&) override { }
    void nativeOnGotQueryInfoFailed(const std::string&) override { }
    std::string getFormattedAdIds() override { return {}; }
    void firstRequestHouseAds(const std::string&) override { }
    bool hasHouseAd(const std::string&) override { return false; }
    // A value-initialised Setup, so its fields hold whatever defaults the type itself gives them.
    Setup getSetup() override { return {}; }
    // The index is ignored, so 1 and 2 both give "__0" and a test cannot tell indices apart by the
    // result.
    std::string getOtherIdx(int) override { return "__0"; }
    bool isNewSession() override { return false; }
    void clearAdShowing() override { }
    void checkBannerAtLevelStart() override { }
    void setLevelStartTime() override { }
    void preloadAllAdWithPageCheckFalse() override { }
    void countLevelStartTime() override { }
};

// Values handed in are dropped, not added up: after gotRealEcpm() or updatePurchaseIncreaseValue()
// both totals are still 0. A test that needs a running total has to keep it in its own override.
struct IdleValuationService : ValuationService {
    void start() override { }
    void readEcpmFromServer() override { }
    void sendTotalWorthForEventByGame() override { }
    void onAppPause() override { }
    void onAppResume() override { }
    void gotRealEcpm(const std::string&, float) override { }
    void gotNetworkInfo(const std::string&, const std::string&) override { }
    // The same value-initialised result with or without a number in the optional, so an absent one
    // needs no special care.
    Displays getDisplays(std::optional<int>, const std::string&) override { return {}; }
    int adShow_Max(int, const std::string&) override { return 0; }
    // Returned by value, so each caller gets an empty map of its own and may fill it without
    // affecting later calls.
    std::map<int, int> statisticMap() override { return {}; }
    std::map<std::string, std::string> getAdShowInfoInMins() override { return {}; }
    float getSumOfTheDailyValue() override { return 0; }
    float getUserTotalAdWorth() override { return 0; }
    void onAdSourceGot(const std::string&, const adsource::AdSource&) override { }
    void refreshOnCountryChanged(const std::string&) override { }
    void updatePurchaseIncreaseValue(float) override { }
    void logLevelStart(int) override { }
    void requestFloorPrices(int) override { }
    void updatetLastStartLevelTimeStampSeconds() override { }
};

// All of these calls return nothing, so code under test cannot notice from a result that no
// logging takes place; a test that wants to see a call has to override it.
struct IdleAnalyticsService : AnalyticsService {
    void enableAdFlowLogs() override { }
    void start() override { }
    void onAppPause() override { }
    void onAppResume() override { }
    void confirmLoggingState() override { }
    void pauseCloudLog() override { }
    void resumeCloudLog() override { }
};

// The platform callbacks discard what they receive. A referrer reported through one of them does
// not show up in getCurrentChannel(), which stays empty until a test overrides it.
struct IdleAttributionService : AttributionService {
    void requestAllSource() override { }
    void callS2SApi() override { }
    void sendLogs() override { }
    void platformCallback_onGoogleReferrerApiGot(const std::string&) override { }
    void platformCallback_onGoogleReferrerBroadcastGot(const std::string&) override { }
    void platformCallback_onFacebookApiGot(const std::string&) override { }
    void platformCallback_onFacebookContentProvider(const std::string&, const std::string&) override { }
    void platformCallback_adJustCallBack(const std::string&, const std::string&, const std::string&, float) override { }
    std::string getCurrentChannel() override { return {}; }
    std::string getIDFAForUnity() override { return {}; }
    void sendSessionEvent(const SessionEvent_st&) override { }
    void UnityS2SSendLog(const std::string&) override { }
    void scanUnityEventRevenue() override { }
    void scanUnityEventLogSend() override { }
};

// Neither levels nor shots are tracked, so start and end calls may come in any order, be repeated
// or be left out without changing an answer.
struct IdleStatisticsService : StatisticsService {
    void startTimeMonitor() override { }
    void setUp(int) override { }
    void setRetentionGroup(int) override { }
    void reportFirstLaunch(int) override { }
    void sendLaunchReports() override { }
    void pauseDailyReport() override { }
    void onPause() override { }
    void onResume() override { }
    void resumeRetention() override { }
    // Zero even between onLevelStart() and onLevelEnd(), however far a test moves the clock.
    int getCurEnterLevelTimeSec() override { return 0; }
    void onLevelStart() override { }
    void onLevelEnd(int, int) override { }
    void onLevelTimeBooked() override { }
    void onShotStart(int) override { }
    // A new value-initialised Shot on each call, unrelated to the number last given to
    // onShotStart().
    Shot currentShot() override { return {}; }
    void onShotEnd(int, int, const std::string&) override { }
    void setLevelType(int) override { }
    void setIntSpare(int, int) override { }
    void resetSendDay() override { }
    void handSendRequest() override { }
};

// The listener is not stored, so this service never calls it. A test of the upgrade question has
// to override addAskForUpgradeListener(), keep the listener and call it itself.
struct IdleHotUpdateService : HotUpdateService {
    void addAskForUpgradeListener(UpgradeListener) override { }
    void onResume() override { }
    void onTerminate() override { }
};

}
