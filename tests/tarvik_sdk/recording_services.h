// Services that only write down what the SDK's core tells them, one call a line: ads.setMuteAd(1)
#pragma once

#include "src/tarvik_sdk/bridge/ad_callbacks.h"
#include "tests/support/idle_services.h"
#include "tests/support/sdk_fixture.h"

#include <sstream>
#include <utility>

// Shared base of the recorders below: each service or unit passes its name up and turns the calls
// it receives into lines of text. The lines of all recorders land in one list in the order of the
// calls, so a test can check the order across services as well as within one. The fixture at the
// end puts the recorders in place of the SDK's services and hands the list out. Methods that
// answer with fixed values leave no line.
struct Told {
    // Values go through a stream without boolalpha, so true is written as 1. For "statistics",
    // note("setUp", 3) adds "statistics.setUp(3)", and a call without values ends in "()".
    template <typename... Values> void note(const std::string& call, const Values&... values)
    {
        std::ostringstream line;
        // The first value takes the empty text and leaves a comma behind for the ones after it.
        // With no values the fold is empty and the variable is never read, hence the attribute.
        [[maybe_unused]] const char* separator = "";
        line << name << '.' << call << '(';
        ((line << std::exchange(separator, ",") << values), ...);
        lines.push_back(line.str() + ')');
    }

    const char* name;
    // Static, so it outlives the recorders: replacing a service keeps its lines until takeTold()
    // removes them.
    static inline std::vector<std::string> lines;
};

// Overrides a method without a result, given the types of its parameters.
#define NOTE(method)                                                                                                             \
    void method() override { note(#method); }
// The text comes from the method's own name, so the two cannot drift apart, and override stops the
// build when the interface changes its signature.
#define NOTE1(method, A)                                                                                                         \
    void method(A a) override { note(#method, a); }
#define NOTE2(method, A, B)                                                                                                      \
    void method(A a, B b) override { note(#method, a, b); }

using Text = const std::string&;

// clang-format off
struct RecordingUnit : ad::AdAdapterCallbacks, ad::AdBidderCallbacks, Told {
    // Adapter and bidder calls both appear under "unit", since one object plays both parts.
    RecordingUnit() : Told { "unit" } { }
    NOTE(sdkCallbackOnAdStartLoading)
    NOTE(sdkCallbackOnAdLoaded)
    NOTE2(sdkCallbackOnAdLoadError, bool, Text)
    NOTE(sdkCallbackOnSdkAdContinue)
    NOTE(sdkCallbackChangeLoadedState2Failed)
    NOTE(sdkCallbackOnAdShow)
    NOTE1(sdkCallbackOnAdmobPaidEvent, float)
    NOTE(sdkCallbackOnAdClicked)
    NOTE(sdkCallbackOnAdVideoAdRewardGot)
    NOTE(sdkCallbackOnAdClosed)
    NOTE1(nativeCallbackOnPriceReady, float)
    NOTE1(nativeCallbackOnPriceError, Text)
    NOTE1(nativeCallbackOnGotEncryptCPM, Text)
};

struct RecordingAds : tarvik::IdleAdService, Told {
    RecordingAds() : Told { "ads" } { }
    NOTE1(addAdSearchPathByUserGroup, int)
    NOTE(initAdConfig)
    NOTE2(checkAdConfigPackageName, Text, Text)
    NOTE1(setRefreshFacebook, bool)
    NOTE(startBeforeConsent)
    NOTE(initGDPR)
    NOTE1(autoCheckPrivacyBanner, int)
    NOTE(manualShowGDPRBanner)
    NOTE(updateGDPRConsentCallBack)
    NOTE1(setMuteAd, bool)
    NOTE(pauseBySDK)
    NOTE(onPause)
    NOTE(onResume)
    NOTE(pauseTimeCount)
    NOTE(resumeTimeCount)
    NOTE2(nativeOnGotQueryInfo, Text, Text)
    NOTE1(nativeOnGotQueryInfoFailed, Text)
    NOTE1(firstRequestHouseAds, Text)

    bool getAdShowing() override { return interstitialShowing; }
    bool getAdShowingVideo() override { return videoShowing; }
    // The pointer leads into this service, so it is valid only as long as the service is. Any id
    // but "known" gives null, which lets a test take the path without a unit.
    ad::AdAdapterCallbacks* getAdapter(Text id) override { return id == "known" ? &unit : nullptr; }
    ad::AdBidderCallbacks* getBidder(Text id) override { return id == "known" ? &unit : nullptr; }
    // The bottle takes four bytes in UTF-8, so a text that is cut or converted wrongly on its way
    // shows.
    std::string getFormattedAdIds() override { return "a,🍾"; }
    bool hasHouseAd(Text placement) override { return placement == "After"; }

    // A test sets these to choose what the two getters above answer.
    bool interstitialShowing = false, videoShowing = false;
    RecordingUnit unit;
};

struct RecordingValuation : tarvik::IdleValuationService, Told {
    RecordingValuation() : Told { "valuation" } { }
    NOTE(start)
    NOTE(readEcpmFromServer)
    NOTE(sendTotalWorthForEventByGame)
    NOTE(onAppPause)
    NOTE(onAppResume)
    NOTE2(gotRealEcpm, Text, float)
    NOTE2(gotNetworkInfo, Text, Text)
};

struct RecordingAnalytics : tarvik::IdleAnalyticsService, Told {
    RecordingAnalytics() : Told { "analytics" } { }
    NOTE(enableAdFlowLogs)
    NOTE(start)
    NOTE(onAppPause)
    NOTE(onAppResume)
    NOTE(confirmLoggingState)
    NOTE(pauseCloudLog)
    NOTE(resumeCloudLog)
};

struct RecordingAttribution : tarvik::IdleAttributionService, Told {
    RecordingAttribution() : Told { "attribution" } { }
    NOTE(requestAllSource)
    NOTE(callS2SApi)
    NOTE(sendLogs)
    NOTE1(platformCallback_onGoogleReferrerApiGot, Text)
    NOTE1(platformCallback_onGoogleReferrerBroadcastGot, Text)
    NOTE1(platformCallback_onFacebookApiGot, Text)
    NOTE2(platformCallback_onFacebookContentProvider, Text, Text)
    NOTE1(UnityS2SSendLog, Text)
    NOTE(scanUnityEventRevenue)
    NOTE(scanUnityEventLogSend)

    void platformCallback_adJustCallBack(Text a, Text b, Text c, float price) override { note("adjust", a, b, c, price); }
    // Only four fields of the event are written down; a change in another one goes unnoticed here.
    void sendSessionEvent(const SessionEvent_st& e) override { note("session", e.advertisingId, e.storeId, e.ts, e.installTs); }
    // Answers with the member's value at the time of the call, so a test can change it in between.
    std::string getIDFAForUnity() override { return advertisingId; }

    std::string advertisingId = "idfa";
};

struct RecordingStatistics : tarvik::IdleStatisticsService, Told {
    RecordingStatistics() : Told { "statistics" } { }
    NOTE(startTimeMonitor)
    NOTE1(setUp, int)
    NOTE1(setRetentionGroup, int)
    NOTE1(reportFirstLaunch, int)
    NOTE(sendLaunchReports)
    NOTE(pauseDailyReport)
    NOTE(onPause)
    NOTE(onResume)
    NOTE(resumeRetention)
    NOTE(onLevelStart)
    NOTE2(onLevelEnd, int, int)
    NOTE(onLevelTimeBooked)
    NOTE1(onShotStart, int)
    NOTE1(setLevelType, int)
    NOTE2(setIntSpare, int, int)
    NOTE(resetSendDay)
    NOTE(handSendRequest)

    void onShotEnd(int level, int plays, Text record) override { note("onShotEnd", level, plays, record); }
    // Hands out a copy of the member below, which a test fills beforehand.
    tarvik::Shot currentShot() override { return shot; }

    tarvik::Shot shot;
};

struct RecordingHotUpdate : tarvik::IdleHotUpdateService, Told {
    RecordingHotUpdate() : Told { "hotUpdate" } { }
    NOTE(onResume)

    void addAskForUpgradeListener(UpgradeListener given) override { listener = given; }

    // Holds the listener given last, so that a test can call it in the place of the service.
    UpgradeListener listener;
};
// clang-format on

// The SDK's core alone, with these in the place of its services.
class SdkCoreTest : public SdkTest {
protected:
    // The base comes first, because the recorders replace what stands in the services after its
    // set-up.
    void SetUp() override
    {
        SdkTest::SetUp();
        attachRecorders();
    }

    // The recorders are attached anew, so the pointers below then lead to new objects and copies
    // taken earlier must not be used. Calls made during the restart are dropped.
    void restart()
    {
        SdkTest::restart();
        attachRecorders();
        takeCalls();
    }

    // Leaves the list empty, so each call returns what was told since the one before.
    static Lines takeTold() { return std::exchange(Told::lines, {}); }

    // These only observe: the services own the objects.
    RecordingAds* ads = nullptr;
    RecordingAttribution* attribution = nullptr;
    RecordingStatistics* statistics = nullptr;
    RecordingHotUpdate* hotUpdate = nullptr;

private:
    void attachRecorders()
    {
        tarvik::Services& services = tarvik::services();
        // One expression keeps the plain pointer for the test and gives the ownership away.
        services.ads.reset(ads = new RecordingAds);
        services.valuation.reset(new RecordingValuation);
        services.analytics.reset(new RecordingAnalytics);
        services.attribution.reset(attribution = new RecordingAttribution);
        services.statistics.reset(statistics = new RecordingStatistics);
        services.hotUpdate.reset(hotUpdate = new RecordingHotUpdate);
        // Drops what was told up to here, so a test starts with an empty record.
        takeTold();
    }
};
