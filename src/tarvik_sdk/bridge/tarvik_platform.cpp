/*
 * Forwards calls to static methods of one Java class through askPlatform, which returns an answer,
 * and tellPlatform, which drops it. Most functions here only pair a C++ name with a Java name and
 * keep no state. The requests differ: they store a callback in the single instance, tell Java, and
 * return; the answer comes later through the inline methods of the header, which call what was
 * stored. Store pages also pause the ads first, and part of the retention report goes to the
 * statistics service instead of Java.
 */
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include "platform/base/device.h"
#include "platform/base/singleton.h"
#include "platform/engine/java/jni.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/services.h"

namespace {

constexpr char platformClass[] = "common/platform";
constexpr size_t mostDialogButtons = 3;

// Result has to be named by the caller, as nothing in the arguments tells it. A misspelt method
// name compiles and then behaves like a method that Java lacks, with an empty answer, so a typing
// mistake shows up only as missing data.
template <typename Result, typename... Arguments> Result askPlatform(const char* method, const Arguments&... arguments)
{
    return vestra::jni::callStatic<Result>(platformClass, method, arguments...);
}

template <typename... Arguments> void tellPlatform(const char* method, const Arguments&... arguments)
{
    askPlatform<void>(method, arguments...);
}

// For pages that take the player out of the game on purpose. The ads are paused before Java is
// told, so that the pause already holds when the application goes to the background. Pages opened
// with plain tellPlatform, such as showEvaluate, do not get this pause.
template <typename... Arguments> void openStorePage(const char* method, const Arguments&... arguments)
{
    tarvik::services().ads->pauseBySDK();
    tellPlatform(method, arguments...);
}

}

// The one instance matters for the waiting callbacks and the isApplovinUser flag; the static
// functions that merely forward to Java do without it.
TarvikPlatform* TarvikPlatform::getInstance() { return os::singleton<TarvikPlatform>(); }

// --- The application and the device --------------------------------------------------------------------------------

std::string TarvikPlatform::getPackageName() { return askPlatform<std::string>("getPackageName"); }
int TarvikPlatform::getAppVersion() { return askPlatform<int>("getAppVersion"); }
// Java gives the time as a double, so it is asked for as one and converted here. A double holds
// whole seconds exactly up to 2^53, far beyond any date that can occur.
int64_t TarvikPlatform::getInstallTime() { return os::toInt<int64_t>(askPlatform<double>("getInstallTime")); }
std::string TarvikPlatform::getInstallReferrer() { return askPlatform<std::string>("getInstallReferrer"); }
int TarvikPlatform::getReferrerMaxLevel() { return askPlatform<int>("getReferrerMaxLevel"); }
std::string TarvikPlatform::getUserChannel() { return askPlatform<std::string>("getUserChannel"); }
std::string TarvikPlatform::getUserSubChannel() { return askPlatform<std::string>("getUserSubChannel"); }
std::string TarvikPlatform::getSubChannel() { return askPlatform<std::string>("getSubChannel"); }
std::string TarvikPlatform::getAndroidVersion() { return askPlatform<std::string>("getAndroidVersion"); }
int TarvikPlatform::getAndroidAPIVersion() { return askPlatform<int>("getAndroidAPIVersion"); }
std::string TarvikPlatform::getDeviceName() { return askPlatform<std::string>("getDeviceName"); }
std::string TarvikPlatform::getDeviceResolution() { return askPlatform<std::string>("getDeviceResolution"); }
std::string TarvikPlatform::getScreenOrientation() { return askPlatform<std::string>("getScreenOrientation"); }
std::string TarvikPlatform::getCountryCode() { return askPlatform<std::string>("getCountryCode"); }
std::string TarvikPlatform::getDeviceCountryCode() { return askPlatform<std::string>("getDeviceCountryCode"); }
int TarvikPlatform::getLocalTimeZoneHour() { return askPlatform<int>("getLocalTimeZoneHour"); }
std::string TarvikPlatform::getLocalSharedDeviceId() { return askPlatform<std::string>("getLocalSharedDeviceId"); }
std::string TarvikPlatform::getGoogleS2SAgent() { return askPlatform<std::string>("getGoogleS2SAgent"); }
std::string TarvikPlatform::getHttpUserAgent() { return askPlatform<std::string>("getHttpUserAgent"); }
int TarvikPlatform::getTotalMemory() { return askPlatform<int>("getTotalMemory"); }
// isMemorySafe relies on the 0 that stands for a missing answer: it lets ads through then, so a
// failure here must not turn into a small positive number.
int TarvikPlatform::getAvailableMemory() { return askPlatform<int>("getAvailableMemory"); }
bool TarvikPlatform::isNetworkAvailable() { return askPlatform<bool>("isNetworkAvailable"); }
bool TarvikPlatform::is3rdAppMusicPlaying() { return askPlatform<bool>("is3rdAppMusicPlaying"); }
bool TarvikPlatform::isInstalledApp(Text package) { return askPlatform<bool>("isInstalledApp", package); }
void TarvikPlatform::requestDeviceId() { tellPlatform("requestDeviceId"); }

// --- The application's life ----------------------------------------------------------------------------------------

void TarvikPlatform::setLoadingFinished() { tellPlatform("setLoadingFinished"); }
void TarvikPlatform::setGameLaunchFinished() { tellPlatform("setGameLaunchFinished"); }
void TarvikPlatform::setCanShowAdXall() { tellPlatform("setCanShowAdXall"); }
void TarvikPlatform::setMultipleTouchEnabled(bool on) { tellPlatform("setMultipleTouchEnabled", on); }
void TarvikPlatform::setLogMode(bool on) { tellPlatform("setLogMode", on); }
void TarvikPlatform::restartApplication(int delay) { tellPlatform("restartApplication", delay); }

// --- Pages of the phone --------------------------------------------------------------------------------------------

void TarvikPlatform::showMarket(Text package) { openStorePage("showMarket", package); }
void TarvikPlatform::showMarketForTarvik(Text package) { openStorePage("showMarketForTarvik", package); }
void TarvikPlatform::showSelfMarket() { openStorePage("showSelfMarket"); }
void TarvikPlatform::showEvaluate() { tellPlatform("showEvaluate"); }
void TarvikPlatform::forceUpdateGame(Text parameter) { tellPlatform("forceUpdateGame", parameter); }
void TarvikPlatform::showUpdateGameDialog(Text target, bool isForce) { tellPlatform("showUpdateGameDialog", target, isForce); }
void TarvikPlatform::sendMail(Text address, Text subject, Text body) { tellPlatform("sendMail", address, subject, body); }
bool TarvikPlatform::isPrivacySettingsButtonEnabled() { return askPlatform<bool>("isPrivacySettingsButtonEnabled"); }
// The Java method has no GDPR in its name; a search for the C++ name will not find it.
void TarvikPlatform::showGDPRPrivacySettings() { tellPlatform("showPrivacySettings"); }
void TarvikPlatform::showSavedGameUI() { tellPlatform("showSavedGameUI"); }

// --- Requests ------------------------------------------------------------------------------------------------------

void TarvikPlatform::showDialog(
    Text title, Text message, const std::vector<std::string>& buttons, std::function<void(int button)> callback)
{
    // The logging form of the assertion is used on purpose: the dialog form would itself come back
    // into showDialog.
    SDK_ASSERT(buttons.size() <= mostDialogButtons, "原生弹窗框按钮数量不能超过3个");
    // Asked before the callback is stored. Without the Java method no answer could ever come, and
    // storing would also push out a callback that still waits for an earlier dialog. The new
    // callback is then dropped without being called. The signature stands for two strings and an
    // array of strings with no result, and must change together with the Java method.
    if (!vestra::jni::findStatic(platformClass, "showDialog", "(Ljava/lang/String;Ljava/lang/String;[Ljava/lang/String;)V"))
        return;
    // Stored before Java is told, so that the callback is in place whenever the answer arrives.
    dialogCallback = std::move(callback);
    tellPlatform("showDialog", title, message, buttons);
}

void TarvikPlatform::checkGameServiceLoginStatus(std::function<void(TarvikSDK::ThirdPartyLogInResult)> callback)
{
    // The same field serves tryGameServiceLogin. If a check and a login overlap, the callback of
    // the later request gets whichever answer comes first, even that of the other request.
    loginCallback = std::move(callback);
    tellPlatform("checkGameServiceLoginStatus");
}

void TarvikPlatform::tryGameServiceLogin(std::function<void(TarvikSDK::ThirdPartyLogInResult)> callback)
{
    loginCallback = std::move(callback);
    tellPlatform("tryGameServiceLogin");
}

void TarvikPlatform::loadSnapshot(Text name, std::function<void(const TarvikSDK::LoadSnapshotResult&)> callback)
{
    // An empty callback leaves the stored one alone, unlike in the login requests, where it would
    // replace it. A callback still waiting from an earlier load can therefore hear the answer to
    // this one.
    if (callback)
        loadSnapshotCallback = std::move(callback);
    tellPlatform("loadDefaultSnapshot", name);
}

void TarvikPlatform::saveSnapshot(bool force, Text text1, Text text2, int64_t number1, Text data, int64_t number2,
    int64_t number3, std::function<void(const TarvikSDK::SaveSnapshotResult&)> callback)
{
    // As in loadSnapshot, an empty callback replaces nothing. Saving has a field of its own, so a
    // load and a save can wait side by side.
    if (callback)
        saveSnapshotCallback = std::move(callback);
    // Sent as bytes with an explicit length rather than as a text: a snapshot may contain zero
    // bytes or sequences that are not valid in a Java string's encoding.
    const vestra::Data bytes(data.data(), data.size());
    // Both Java methods take the same list, and force only picks between them. The order differs
    // from that of the parameters above, as the bytes move to the end. All three numbers have one
    // type, so swapping them would compile unnoticed.
    tellPlatform(force ? "forceSaveSnapshot" : "saveSnapshot", text1, text2, number1, number2, number3, bytes);
}

// --- The application layer's key-value store -----------------------------------------------------------------------

void TarvikPlatform::setIntForKey(Text key, int value) { tellPlatform("setIntForKey", key, value); }
int TarvikPlatform::getIntForKey(Text key, int fallback) { return askPlatform<int>("getIntForKey", key, fallback); }
void TarvikPlatform::setLongForKey(Text key, int value) { tellPlatform("setLongForKey", key, value); }
// The int fallback makes this a 32-bit read, good up to 2147483647.
int TarvikPlatform::getLongForKey(Text key, int fallback) { return askPlatform<int>("getLongForKey", key, fallback); }
// Shares its Java name with the form above and differs in arguments and result. Use this one for
// values that need 64 bits, such as milliseconds since 1970.
int64_t TarvikPlatform::getLongForKey(Text key) { return askPlatform<int64_t>("getLongForKey", key); }
void TarvikPlatform::setStringForKey(Text key, Text value) { tellPlatform("setStringForKey", key, value); }
std::string TarvikPlatform::getStringForKey(Text key) { return askPlatform<std::string>("getStringForKey", key); }
void TarvikPlatform::setBoolForKey(Text key, bool value) { tellPlatform("setBoolForKey", key, value); }
bool TarvikPlatform::getBoolForKey(Text key) { return askPlatform<bool>("getBoolForKey", key); }
void TarvikPlatform::convertOldKVData() { tellPlatform("convertOldKVData"); }
std::string TarvikPlatform::getUserDefaultFilePath() { return askPlatform<std::string>("getUserDefaultFilePath"); }
bool TarvikPlatform::prepareReloadUserDefault() { return askPlatform<bool>("prepareReloadUserDefault"); }
void TarvikPlatform::wroteToUserDefaultFileSuccess() { tellPlatform("wroteToUserDefaultFileSuccess"); }
void TarvikPlatform::wroteToUserDefaultFileFailed() { tellPlatform("wroteToUserDefaultFileFailed"); }

// --- Remote configuration ------------------------------------------------------------------------------------------

void TarvikPlatform::remoteConfigFetchAndActivate() { tellPlatform("remoteConfigFetchAndActivate"); }

// Nothing here waits for remoteConfigFetchAndActivate, which reports no end to this class. The
// getters return what the application layer has at the moment of the call, so a value read early
// may differ from one read later.
std::string TarvikPlatform::getGoogleRemoteConfigString(Text key)
{
    return askPlatform<std::string>("getGoogleRemoteConfigString", key);
}

bool TarvikPlatform::getGoogleRemoteConfigBool(Text key) { return askPlatform<bool>("getGoogleRemoteConfigBool", key); }
int64_t TarvikPlatform::getGoogleRemoteConfigLong(Text key) { return askPlatform<int64_t>("getGoogleRemoteConfigLong", key); }
double TarvikPlatform::getGoogleRemoteConfigDouble(Text key) { return askPlatform<double>("getGoogleRemoteConfigDouble", key); }

// --- Events for the analytics and ad networks ----------------------------------------------------------------------

void TarvikPlatform::SetGoogleAnalyticsUserID(Text id) { tellPlatform("SetGoogleAnalyticsUserID", id); }

void TarvikPlatform::SendGoogleAnalyticsEventLog(Text name, Text parameters)
{
    tellPlatform("SendGoogleAnalyticsEventLog", name, parameters);
}

// The values cross over as one JSON text, since a map has no direct counterpart in the call: a
// level of 3 becomes {"level": 3}, and an empty object becomes {}.
void TarvikPlatform::UserLogCustomerEvent(Text name, const json11::Json::object& values)
{
    tellPlatform("EventUserLogCustomerEvent", name, json11::Json(values).dump());
}

// The extra number does more than add an argument: this overload goes to a different Java method,
// so adding or dropping the value changes where the event ends up.
void TarvikPlatform::UserLogCustomerEvent(Text name, float value, const json11::Json::object& values)
{
    tellPlatform("logFacebookCustomEvent", name, value, json11::Json(values).dump());
}

void TarvikPlatform::trackMaxEvent(Text name) { tellPlatform("trackMaxEvent", name); }
void TarvikPlatform::trackMaxEvent(Text name, Text value) { tellPlatform("trackMaxEvent", name, value); }

// Static, yet it reads the instance's flag, which is false until setApplovinUser is called. Events
// before that are dropped, not kept for later. The flag is a plain bool without a lock, which is
// why these two are bound to the engine thread.
void TarvikPlatform::trackMaxEventIfApplovinUser(Text name)
{
    if (getInstance()->isApplovinUser)
        trackMaxEvent(name);
}

void TarvikPlatform::trackMaxEventIfApplovinUser(Text name, Text value)
{
    if (getInstance()->isApplovinUser)
        trackMaxEvent(name, value);
}

void TarvikPlatform::initTiktokSDK(Text appId, Text tiktokAppId) { tellPlatform("initTiktokSDK", appId, tiktokAppId); }
void TarvikPlatform::sendTiktokEvent(Text name, float value) { tellPlatform("sendTiktokEvent", name, value); }
void TarvikPlatform::sendAdjustPriceEvent(Text event, float value) { tellPlatform("sendAdjustAWEEvent", event, value); }

// The caller passes the price of a thousand impressions, and Java gets the share of a single one:
// 2.5 becomes 0.0025. Do not divide beforehand.
void TarvikPlatform::sendAdjustAdRevenue(float valueOfAThousand, Text network, Text unit, Text placement)
{
    tellPlatform("sendAdjustAdRevenue", valueOfAThousand / 1000, network, unit, placement);
}

void TarvikPlatform::sendFirebaseOnAdShowEvent(Text platform, Text showType, Text page, float value)
{
    // The value goes through unchanged, without the division by 1000 that sendAdjustAdRevenue
    // makes.
    tellPlatform("sendOnAdShowEvent", platform, showType, page, value);
}

void TarvikPlatform::sendFacebookIAAEvent(float value) { tellPlatform("sendFacebookIAAEvent", value); }
void TarvikPlatform::logIAPEventFirebase(double value) { tellPlatform("logIAPEventFirebase", value); }
void TarvikPlatform::logIAPEventFacebook(double value, Text text) { tellPlatform("logIAPEventFacebook", value, text); }
void TarvikPlatform::UserAdWorthChanged(float value) { tellPlatform("EventUserAdWorthChanged", value); }
void TarvikPlatform::UserAdWorthEventAllIn1(int kind, float value) { tellPlatform("EventUserAdWorthEventAllIn1", kind, value); }

void TarvikPlatform::UserAdWorthLogCustomerEvent(Text name, Text text)
{
    tellPlatform("EventUserAdWorthLogCustomerEvent", name, text);
}

void TarvikPlatform::UserAdWorthGet0005() { tellPlatform("EventUserAdWorthGet0005"); }
// The numbered tests have the prefix sendEvent on the Java side, while their neighbours have
// Event, so the Java name cannot be derived by one rule.
void TarvikPlatform::UserAdWorthTest11111() { tellPlatform("sendEventUserAdWorthTest11111"); }
void TarvikPlatform::UserAdWorthTest22222() { tellPlatform("sendEventUserAdWorthTest22222"); }
void TarvikPlatform::UserAdWorthTest33333() { tellPlatform("sendEventUserAdWorthTest33333"); }
void TarvikPlatform::UserAdWorthTest44444() { tellPlatform("sendEventUserAdWorthTest44444"); }
void TarvikPlatform::UserAdWorthTest55555() { tellPlatform("sendEventUserAdWorthTest55555"); }
void TarvikPlatform::UserDay0Mins20() { tellPlatform("EventUserDay0Mins20"); }
void TarvikPlatform::UserDay0Mins40() { tellPlatform("EventUserDay0Mins40"); }
void TarvikPlatform::UserDay0Mins60() { tellPlatform("EventUserDay0Mins60"); }
void TarvikPlatform::UserDay1Mins120() { tellPlatform("EventUserDay1Mins120"); }
void TarvikPlatform::UserEvery10Mins() { tellPlatform("EventUserEvery10Mins"); }
void TarvikPlatform::UserDay1Login() { tellPlatform("EventUserDay1Login"); }

// --- The retention report ------------------------------------------------------------------------------------------

void TarvikPlatform::setReturnUserGroup(int group) { tellPlatform("setReturnUserGroup", group); }
// From here on the calls go to the statistics service, not to Java as the user group does, so the
// services must exist before the first of them.
void TarvikPlatform::setReturnLevelType(int type) { tarvik::services().statistics->setLevelType(type); }

void TarvikPlatform::setReturnIntSpareListForIndex(int index, int value)
{
    // The index is passed on unchecked; its range is a matter for the service.
    tarvik::services().statistics->setIntSpare(index, value);
}

void TarvikPlatform::resetReturnSendDay() { tarvik::services().statistics->resetSendDay(); }

void TarvikPlatform::handSendReturnRequest()
{
    // The reset has to come first: it clears the mark of the day, so that a report already sent
    // today does not hold back this one.
    resetReturnSendDay();
    tarvik::services().statistics->handSendRequest();
}
