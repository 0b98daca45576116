// What the SDK asks of the phone and tells it: the static methods of the Java class "common/platform".
//
// A method that the application layer lacks answers "", 0 or false. The static functions may be called on any thread.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/callbacks.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace TarvikSDK {

struct ThirdPartyLogInResult {
    bool loggedIn = false;
    std::string loginInfo;
};

// What the texts and numbers of these two mean is the application layer's business.
struct SaveSnapshotResult {
    bool success = false;
    std::string text1;
    int64_t number1 = 0;
    bool extraFlag = false;
    std::string snapshotData;
    std::string text2;
    int64_t number2 = 0, number3 = 0, number4 = 0;
};

struct LoadSnapshotResult {
    bool success = false;
    std::string text1, text2, text3;
    int64_t number1 = 0, number2 = 0;
    std::string snapshotData;
};

}

class TarvikPlatform {
public:
    using Text = const std::string&;

    static TarvikPlatform* getInstance();

    // --- The application and the device ---------------------------------------------------------------------------
    static std::string getPackageName();
    static int getAppVersion(); // the version code
    static int64_t getInstallTime(); // seconds since 1970
    static std::string getInstallReferrer();
    static int getReferrerMaxLevel(); // negative while it is not known
    static std::string getUserChannel();
    static std::string getUserSubChannel();
    static std::string getSubChannel();
    static std::string getAndroidVersion();
    static int getAndroidAPIVersion();
    static std::string getDeviceName();
    static std::string getDeviceResolution();
    static std::string getScreenOrientation();
    static std::string getCountryCode(); // of the locale
    static std::string getDeviceCountryCode(); // of the network or the SIM card
    static int getLocalTimeZoneHour();
    static std::string getLocalSharedDeviceId();
    static std::string getGoogleS2SAgent();
    static std::string getHttpUserAgent();
    static int getTotalMemory(); // megabytes
    static int getAvailableMemory();
    static bool isNetworkAvailable();
    static bool is3rdAppMusicPlaying();
    static bool isInstalledApp(Text package);
    static void requestDeviceId(); // it is stored in TarvikFile when it comes

    // --- The application's life -----------------------------------------------------------------------------------
    static void setLoadingFinished();
    static void setGameLaunchFinished();
    static void setCanShowAdXall();
    static void setMultipleTouchEnabled(bool on);
    static void setLogMode(bool on);
    static void restartApplication(int delay);

    // --- Pages of the phone ---------------------------------------------------------------------------------------
    static void showMarket(Text package); // no ad follows the return from these three
    static void showMarketForTarvik(Text package);
    static void showSelfMarket();
    static void showEvaluate();
    static void forceUpdateGame(Text parameter);
    static void showUpdateGameDialog(Text target, bool isForce);
    static void sendMail(Text address, Text subject, Text body);
    static bool isPrivacySettingsButtonEnabled();
    static void showGDPRPrivacySettings();
    static void showSavedGameUI();

    // --- Requests. Of two that wait for the same kind of answer, only the newer one hears it -------------------------
    void showDialog(Text title, Text message, const std::vector<std::string>& buttons, std::function<void(int button)> callback);
    void checkGameServiceLoginStatus(std::function<void(TarvikSDK::ThirdPartyLogInResult)> callback);
    void tryGameServiceLogin(std::function<void(TarvikSDK::ThirdPartyLogInResult)> callback);
    void loadSnapshot(Text name, std::function<void(const TarvikSDK::LoadSnapshotResult&)> callback);
    void saveSnapshot(bool force, Text text1, Text text2, int64_t number1, Text data, int64_t number2, int64_t number3,
        std::function<void(const TarvikSDK::SaveSnapshotResult&)> callback);

    // The application layer's answers, on the engine thread.
    void dialogAnswered(int button) { dialogCallback(button); }
    void gameServiceLoginCallback(TarvikSDK::ThirdPartyLogInResult result) { loginCallback(std::move(result)); }
    void snapshotLoaded(const TarvikSDK::LoadSnapshotResult& result) { loadSnapshotCallback(result); }
    void snapshotSaved(const TarvikSDK::SaveSnapshotResult& result) { saveSnapshotCallback(result); }

    // --- The application layer's key-value store, which is not the engine's user defaults ----------------------------
    static void setIntForKey(Text key, int value);
    static int getIntForKey(Text key, int fallback);
    static void setLongForKey(Text key, int value);
    static int getLongForKey(Text key, int fallback);
    static int64_t getLongForKey(Text key);
    static void setStringForKey(Text key, Text value);
    static std::string getStringForKey(Text key);
    static void setBoolForKey(Text key, bool value);
    static bool getBoolForKey(Text key);

    static void convertOldKVData();
    static std::string getUserDefaultFilePath();
    static bool prepareReloadUserDefault();
    static void wroteToUserDefaultFileSuccess();
    static void wroteToUserDefaultFileFailed();

    // --- Remote configuration -------------------------------------------------------------------------------------
    static void remoteConfigFetchAndActivate();
    static std::string getGoogleRemoteConfigString(Text key);
    static bool getGoogleRemoteConfigBool(Text key);
    static int64_t getGoogleRemoteConfigLong(Text key);
    static double getGoogleRemoteConfigDouble(Text key);

    // --- Events for the analytics and ad networks -----------------------------------------------------------------
    static void SetGoogleAnalyticsUserID(Text id);
    static void SendGoogleAnalyticsEventLog(Text name, Text parameters);
    static void UserLogCustomerEvent(Text name, const json11::Json::object& values);
    static void UserLogCustomerEvent(Text name, float value, const json11::Json::object& values);
    static void trackMaxEvent(Text name);
    static void trackMaxEvent(Text name, Text value);
    void setApplovinUser(bool on) { isApplovinUser = on; } // whether the ad configuration has that mediation
    static void trackMaxEventIfApplovinUser(Text name); // engine thread
    static void trackMaxEventIfApplovinUser(Text name, Text value);
    static void initTiktokSDK(Text appId, Text tiktokAppId);
    static void sendTiktokEvent(Text name, float value);
    static void sendAdjustPriceEvent(Text event, float value);
    static void sendAdjustAdRevenue(float valueOfAThousand, Text network, Text unit, Text placement);
    static void sendFirebaseOnAdShowEvent(Text platform, Text showType, Text page, float value);
    static void sendFacebookIAAEvent(float value);
    static void logIAPEventFirebase(double value);
    static void logIAPEventFacebook(double value, Text text);

    static void UserAdWorthChanged(float value);
    static void UserAdWorthEventAllIn1(int kind, float value);
    static void UserAdWorthLogCustomerEvent(Text name, Text text);
    static void UserAdWorthGet0005();
    static void UserAdWorthTest11111();
    static void UserAdWorthTest22222();
    static void UserAdWorthTest33333();
    static void UserAdWorthTest44444();
    static void UserAdWorthTest55555();
    static void UserDay0Mins20();
    static void UserDay0Mins40();
    static void UserDay0Mins60();
    static void UserDay1Mins120();
    static void UserEvery10Mins();
    static void UserDay1Login();

    // --- The retention report; engine thread ----------------------------------------------------------------------
    static void setReturnUserGroup(int group);
    static void setReturnLevelType(int type);
    static void setReturnIntSpareListForIndex(int index, int value);
    static void resetReturnSendDay();
    static void handSendReturnRequest(); // again, also when today's was sent

    // --- What only other platforms have ---------------------------------------------------------------------------
    static constexpr int trackingAuthorized = 3;
    static std::string getIOSBundleId() { return getPackageName(); }
    static std::string getIOSOpenUUID() { return {}; }
    static int64_t getIOSDateForKey(Text) { return 0; }
    static std::string iosURLEncode(Text text) { return text; }
    static bool isIOSUserAllowATT() { return true; }
    static void requestATTPermission() { }
    static int getATTAuthorizationStatus() { return trackingAuthorized; }
    static void openSafariForMigration(Text /*query*/, Text /*domain*/) { }
    static void logInitiateCheckoutEvent(double, Text) { }
    static void logStartTrialEvent(Text, Text) { }
    static void logSubscribeEvent(Text, Text) { }
    static void logAchieveLevelEvent(Text) { }
    static void logRewardAdClickEvent() { }
    static void logRewardAdImpressionEvent() { }
    static void logCustomuzeEvent(Text) { }

private:
    bool isApplovinUser = false;
    vestra::Once<void(int)> dialogCallback;
    vestra::Once<void(TarvikSDK::ThirdPartyLogInResult)> loginCallback;
    vestra::Once<void(const TarvikSDK::LoadSnapshotResult&)> loadSnapshotCallback;
    vestra::Once<void(const TarvikSDK::SaveSnapshotResult&)> saveSnapshotCallback;
};
