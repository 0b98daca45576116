// Both directions of the Java bridges, through a real Java machine.

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/java/jni.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/bridge/ad_source_platform_utils.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "tests/tarvik_sdk/recording_services.h"

#include <thread>

using vestra::jni::callStatic;
using Ads = ad::AdPlatformUtils;
using Phone = TarvikPlatform;

namespace {

// The Java classes whose native methods the tests below call. callStatic enters the Java machine
// from C++, and the native method leads back into C++, so the Java-to-C++ direction is tested by
// the same way in that a Java caller would use.
constexpr char callNative[] = "common/CallNative";
constexpr char adNatives[] = "com/facebook/appevents/a/AdJniHelper";
constexpr char sourceNatives[] = "com/facebook/appevents/b/AdSourceUtils";

using Bridge = SdkCoreTest;

// A call with a wrong name or signature is skipped without a word, so each one is seen to arrive.
TEST_F(Bridge, everyNoticeReachesItsJavaMethod)
{
    // Each entry pairs a C++ call with the exact text of the Java call it must make. The names
    // need not match: showGDPRPrivacySettings arrives as showPrivacySettings, and show, showVideo
    // and showBanner all arrive as show. Arguments may change too: a revenue of 2.5 goes out as
    // 0.0025, a thousandth. The first member is a plain function pointer, so a lambda here cannot
    // capture anything.
    const std::pair<void (*)(), const char*> notices[] = {
        { Phone::setLoadingFinished, "setLoadingFinished()" },
        { Phone::setGameLaunchFinished, "setGameLaunchFinished()" },
        { Phone::setCanShowAdXall, "setCanShowAdXall()" },
        { Phone::requestDeviceId, "requestDeviceId()" },
        { Phone::showSelfMarket, "showSelfMarket()" },
        { Phone::showEvaluate, "showEvaluate()" },
        { Phone::showGDPRPrivacySettings, "showPrivacySettings()" },
        { Phone::showSavedGameUI, "showSavedGameUI()" },
        { Phone::convertOldKVData, "convertOldKVData()" },
        { Phone::wroteToUserDefaultFileSuccess, "wroteToUserDefaultFileSuccess()" },
        { Phone::wroteToUserDefaultFileFailed, "wroteToUserDefaultFileFailed()" },
        { Phone::remoteConfigFetchAndActivate, "remoteConfigFetchAndActivate()" },
        { Phone::UserAdWorthGet0005, "EventUserAdWorthGet0005()" },
        { Phone::UserAdWorthTest11111, "sendEventUserAdWorthTest11111()" },
        { Phone::UserAdWorthTest22222, "sendEventUserAdWorthTest22222()" },
        { Phone::UserAdWorthTest33333, "sendEventUserAdWorthTest33333()" },
        { Phone::UserAdWorthTest44444, "sendEventUserAdWorthTest44444()" },
        { Phone::UserAdWorthTest55555, "sendEventUserAdWorthTest55555()" },
        { Phone::UserDay0Mins20, "EventUserDay0Mins20()" },
        { Phone::UserDay0Mins40, "EventUserDay0Mins40()" },
        { Phone::UserDay0Mins60, "EventUserDay0Mins60()" },
        { Phone::UserDay1Mins120, "EventUserDay1Mins120()" },
        { Phone::UserEvery10Mins, "EventUserEvery10Mins()" },
        { Phone::UserDay1Login, "EventUserDay1Login()" },
        { [] { Phone::setMultipleTouchEnabled(false); }, "setMultipleTouchEnabled(false)" },
        { [] { Phone::setLogMode(true); }, "setLogMode(true)" },
        { [] { Phone::restartApplication(2); }, "restartApplication(2)" },
        { [] { Phone::setReturnUserGroup(3); }, "setReturnUserGroup(3)" },
        { [] { Phone::showMarket("p"); }, R"(showMarket("p"))" },
        { [] { Phone::showMarketForTarvik("p"); }, R"(showMarketForTarvik("p"))" },
        { [] { Phone::forceUpdateGame("p"); }, R"(forceUpdateGame("p"))" },
        { [] { Phone::showUpdateGameDialog("p", true); }, R"(showUpdateGameDialog("p",true))" },
        { [] { Phone::sendMail("a", "瓶", "🍾"); }, R"(sendMail("a","瓶","🍾"))" },
        { [] { Phone::SetGoogleAnalyticsUserID("u"); }, R"(SetGoogleAnalyticsUserID("u"))" },
        { [] { Phone::SendGoogleAnalyticsEventLog("e", "{}"); }, R"(SendGoogleAnalyticsEventLog("e","{}"))" },
        { [] {
             // The map travels as JSON text, {"a": 1} with a space after the colon, and the
             // recorder escapes its quotes. The overload that also takes a number goes to a
             // different Java method, logFacebookCustomEvent, and there an empty map becomes "{}".
             Phone::UserLogCustomerEvent("e", { { "a", 1 } });
         },
            R"(EventUserLogCustomerEvent("e","{\"a\": 1}"))" },
        { [] { Phone::UserLogCustomerEvent("e", 0.5, {}); }, R"(logFacebookCustomEvent("e",0.5,"{}"))" },
        { [] { Phone::trackMaxEvent("e"); }, R"(trackMaxEvent("e"))" },
        { [] { Phone::trackMaxEvent("e", "v"); }, R"(trackMaxEvent("e","v"))" },
        { [] { Phone::initTiktokSDK("a", "b"); }, R"(initTiktokSDK("a","b"))" },
        { [] { Phone::sendTiktokEvent("e", 0.5); }, R"(sendTiktokEvent("e",0.5))" },
        { [] { Phone::sendAdjustPriceEvent("e", 0.5); }, R"(sendAdjustAWEEvent("e",0.5))" },
        { [] { Phone::sendAdjustAdRevenue(2.5, "n", "u", "p"); }, R"(sendAdjustAdRevenue(0.0025,"n","u","p"))" },
        { [] { Phone::sendFirebaseOnAdShowEvent("a", "b", "c", 0.5); }, R"(sendOnAdShowEvent("a","b","c",0.5))" },
        { [] { Phone::sendFacebookIAAEvent(0.5); }, "sendFacebookIAAEvent(0.5)" },
        { [] { Phone::logIAPEventFirebase(1.99); }, "logIAPEventFirebase(1.99)" },
        { [] { Phone::logIAPEventFacebook(1.99, "t"); }, R"(logIAPEventFacebook(1.99,"t"))" },
        { [] { Phone::UserAdWorthChanged(0.5); }, "EventUserAdWorthChanged(0.5)" },
        { [] { Phone::UserAdWorthEventAllIn1(2, 0.5); }, "EventUserAdWorthEventAllIn1(2,0.5)" },
        { [] { Phone::UserAdWorthLogCustomerEvent("e", "t"); }, R"(EventUserAdWorthLogCustomerEvent("e","t"))" },

        { [] { Ads::callNativePlatformAdapters(5, "app"); }, R"(initPlatformAdapters(5,"app"))" },
        { [] { Ads::callNativePlatformAdapters(5, "app", "x"); }, R"(initPlatformAdapters(5,"app","x"))" },
        { [] { Ads::callNativeInit("key", "id", 300); }, R"(init("key","id",300))" },
        { [] { Ads::setMuteAd(true); }, "setMuteAd(true)" },
        { [] { Ads::setDebugMode(false); }, "setDebugMode(false)" },
        { [] { Ads::initGDPRCMP("r"); }, R"(nativeInitGDPRCMP("r"))" },
        { [] { Ads::autoShowPrivacyBanner(true); }, "nativeAutoShowGDPR()" },
        { Ads::manualShowGDPRBanner, "nativeManualShowGDPR()" },
        { [] { Ads::callNativeBidQueryPrice("k"); }, R"(bidQueryPrice("k"))" },
        { [] { Ads::callNativeAddRequestTiming("k", 2); }, R"(notifyAddRequestTiming("k",2))" },
        { [] { Ads::bidNotifyWin("k", 0.5); }, R"(bidNotifyWin("k",0.5))" },
        { [] { Ads::bidNotifyLoss("k", 0.5); }, R"(bidNotifyLoss("k",0.5))" },
        { [] { Ads::destructCallback("k"); }, R"(destructCallback("k"))" },
        { [] { Ads::callNativePreload("k"); }, R"(preload("k"))" },
        { [] { Ads::callNativePreload("k", "p"); }, R"(preload("k","p"))" },
        { [] { Ads::show("k"); }, R"(show("k"))" },
        { [] { Ads::showVideo("k"); }, R"(show("k"))" },
        { [] { Ads::showBanner("k"); }, R"(show("k"))" },
        { [] { Ads::showWithAlpha("k", 0.5); }, R"(showWithAlpha("k",0.5))" },
        { [] { Ads::visibleShowBanner("k"); }, R"(showBanner("k"))" },
        { [] { Ads::visibleHideBanner("k"); }, R"(hideBanner("k"))" },
        { [] { Ads::nativeAdShow("k"); }, R"(nativeAdShow("k"))" },
        { [] { Ads::nativeAdClicked("k"); }, R"(nativeAdClicked("k"))" },
        { [] { Ads::nativeAdClosed("k"); }, R"(nativeAdClosed("k"))" },
        { [] { Ads::nativeAdChoiceClicked("k"); }, R"(nativeAdChoiceClicked("k"))" },

        { adsource::AdSourcePlatformUtils::callFacebookApi, "callFacebookApi_vestra()" },
        { adsource::AdSourcePlatformUtils::callGoogleReferrerApi, "callGoogleReferrerApi()" },
        { adsource::AdSourcePlatformUtils::requestGoogleReferrerBroadcast, "requestGoogleReferrerBroadcast()" },
        { adsource::AdSourcePlatformUtils::callFacebookContentProvider, "callFacebookContentProvider()" },
        { adsource::AdSourcePlatformUtils::sendUserRetain, "sendUserRetain()" },
        { adsource::AdSourcePlatformUtils::requestServerDate, "requestServerDate()" },
    };
    // The recorded calls are taken after each notice and compared with a list of one line, so a
    // missing call, a second call or a wrong argument fails at the entry that caused it.
    for (const auto& [notice, call] : notices) {
        notice();
        EXPECT_EQ(takeCalls(), Lines { call });
    }
    // Told lines are not taken inside the loop, so this covers the whole table: three of the
    // notices pause the ads, and no other notice may tell the game anything.
    EXPECT_EQ(takeTold(), Lines(3, "ads.pauseBySDK()")) << "one for each store page";
}

TEST_F(Bridge, everyQuestionGetsItsAnswerOnAnyThread)
{
// One word gives both the Java method name, as text, and the C++ function, so this fits only
// questions named alike on both sides. Others are written out by hand.
#define QUESTION(name)                                                                                                           \
    {                                                                                                                            \
#name, Phone::name                                                                                                       \
    }
    // The questions are split into tables by return type, since the pointer type fixes what ask()
    // returns. The last two live in another Java class, so their keys carry the class path, and
    // getNativeAdContent needs a lambda to supply its argument.
    const std::pair<std::string, std::string (*)()> texts[] = { QUESTION(getPackageName), QUESTION(getInstallReferrer),
        QUESTION(getUserChannel), QUESTION(getUserSubChannel), QUESTION(getSubChannel), QUESTION(getAndroidVersion),
        QUESTION(getDeviceName), QUESTION(getDeviceResolution), QUESTION(getScreenOrientation), QUESTION(getCountryCode),
        QUESTION(getDeviceCountryCode), QUESTION(getLocalSharedDeviceId), QUESTION(getGoogleS2SAgent), QUESTION(getHttpUserAgent),
        QUESTION(getUserDefaultFilePath),
        { "com/facebook/appevents/a/AdUtils.getFacebookAdCacheDir", Ads::getFacebookAdCacheDir },
        { "com/facebook/appevents/a/AdUtils.getNativeAdContent", [] { return Ads::getNativeAdContent("k"); } } };
    const std::pair<std::string, int (*)()> numbers[] = { QUESTION(getAppVersion), QUESTION(getReferrerMaxLevel),
        QUESTION(getAndroidAPIVersion), QUESTION(getLocalTimeZoneHour), QUESTION(getTotalMemory), QUESTION(getAvailableMemory) };
    const std::pair<std::string, bool (*)()> flags[] = { QUESTION(isNetworkAvailable), QUESTION(is3rdAppMusicPlaying),
        QUESTION(isPrivacySettingsButtonEnabled), QUESTION(prepareReloadUserDefault) };
#undef QUESTION

    // A JNI environment pointer is valid only on its own thread, so the bridge must obtain one for
    // this new thread and cannot reuse the engine's. The join keeps the tables, captured by
    // reference, alive for as long as the thread reads them.
    std::thread([&] {
        for (const auto& [method, ask] : texts) {
            // Answering with the method's own name shows that the question reached that method and
            // not a neighbour. The emoji lies outside the 16-bit range, where JNI's modified UTF-8
            // differs from standard UTF-8, so a plain copy of JNI's bytes would not compare equal.
            answer(method, method + "🍾");
            EXPECT_EQ(ask(), method + "🍾");
        }
        for (const auto& [method, ask] : numbers) {
            // A negative number proves that the sign survives, and it cannot be mistaken for 0,
            // which getIntForKey gives when there is no Java machine.
            answer(method, "-7");
            EXPECT_EQ(ask(), -7) << method;
        }
        for (const auto& [method, ask] : flags) {
            // The answer is true because false could also come from a call that never arrived.
            answer(method, "true");
            EXPECT_TRUE(ask()) << method;
        }
    }).join();

    // The fraction is cut off, not rounded: 1700000000.9 must come back as 1700000000.
    answer("getInstallTime", "1700000000.9");
    answer("isInstalledApp", "a.b");
    // Remote settings are looked up under "remote." plus the key. The value is above the 32-bit
    // range and has a fraction, so the long must give 5000000000 while the double keeps the .5.
    answer("remote.size", "5000000000.5");
    answer("remote.on", "true");
    EXPECT_EQ(Phone::getInstallTime(), 1'700'000'000);
    EXPECT_TRUE(Phone::isInstalledApp("a.b"));
    EXPECT_EQ(Phone::getGoogleRemoteConfigLong("size"), 5'000'000'000);
    EXPECT_EQ(Phone::getGoogleRemoteConfigDouble("size"), 5'000'000'000.5);
    EXPECT_TRUE(Phone::getGoogleRemoteConfigBool("on"));
    // No answer is set for the release; it follows an init with the same key and must report true.
    Ads::callNativeInit("k", "k", 100);
    EXPECT_TRUE(Ads::callNativeRelease("k"));
}

TEST_F(Bridge, theStoreKeepsEveryKind)
{
    // The length is given because a string built from the literal alone would end at the zero byte
    // and hold just "a".
    std::string longText("a\0b", 3);
    // Each round doubles the text and adds 7 bytes, 3 for the character and 4 for the emoji: 3,
    // 13, 33 and so on. It stops after 17 rounds at 1,310,713 bytes, with zero bytes and emoji
    // spread all through it.
    while (longText.size() < 1'000'000)
        longText += longText + "瓶🍾";
    Phone::setStringForKey("🔑", longText);
    Phone::setIntForKey("int", -5);
    Phone::setLongForKey("long", 6);
    Phone::setBoolForKey("flag", true);
    // Compared inside EXPECT_TRUE, so that a failure does not print two texts of over a million
    // bytes.
    EXPECT_TRUE(Phone::getStringForKey("🔑") == longText);
    // The second argument is the fallback. It must give way to a stored value, here -5, and is
    // returned just for the unset key.
    EXPECT_EQ(Phone::getIntForKey("int", 7), -5);
    EXPECT_EQ(Phone::getIntForKey("unset", 7), 7);
    EXPECT_EQ(Phone::getLongForKey("long", 7), 6);
    EXPECT_EQ(Phone::getLongForKey("long"), 6);
    EXPECT_TRUE(Phone::getBoolForKey("flag"));
}

TEST_F(Bridge, withoutTheApplicationLayerEverythingAnswersEmpty)
{
    // The machine is kept so that it can be put back below; without that, later tests in the same
    // process would have no Java. The checks in between are EXPECT, not ASSERT, because a failed
    // ASSERT would leave the test before the restore.
    JavaVM* machine = vestra::jni::vm();
    vestra::jni::setMachine(nullptr);
    bool answered = false;
    Phone::getInstance()->showDialog("t", "m", { "ok" }, [&](int) { answered = true; });
    Phone::showMarket("p");
    // Without a machine the fallback of 7 is not used: the answer is 0. Callers cannot count on
    // their own default in that case.
    EXPECT_EQ(Phone::getIntForKey("key", 7), 0);
    EXPECT_EQ(Phone::getDeviceName(), "");
    EXPECT_FALSE(Ads::callNativeRelease("k"));
    vestra::jni::setMachine(machine);

    // Java is back and reports button 0, but the dialog above was never shown, so its callback
    // must not run now.
    callStatic<void>(callNative, "nativeDialogCallBack", 0);
    EXPECT_FALSE(answered);
    // showMarket pauses the ads even though its Java call could not go out.
    EXPECT_EQ(takeTold(), Lines { "ads.pauseBySDK()" });
}

TEST_F(Bridge, aDialogIsAnsweredOnceAndMayOpenTheNext)
{
    std::vector<int> buttons;
    // This sets the button with which the Java side answers the next dialog. The index is handed
    // on unchanged: 1 here, then 3, the last of four counted from zero.
    answer("showDialog", "1");
    Phone::getInstance()->showDialog("first", "", { "a", "b" }, [&](int button) {
        // The second dialog is opened while the first one's callback is still running. The bridge
        // must therefore take the callback out of its slot before calling it; clearing the slot
        // afterwards would throw away the second dialog's callback.
        buttons.push_back(button);
        answer("showDialog", "3");
        Phone::getInstance()->showDialog("second", "", { "a", "b", "c", "d" }, [&](int next) { buttons.push_back(next); });
    });
    pass();
    // Both dialogs have been answered by now, so a further answer must find no one waiting.
    // Otherwise the list would end up as 1, 3, 0.
    callStatic<void>(callNative, "nativeDialogCallBack", 0);
    EXPECT_EQ(buttons, (std::vector { 1, 3 }));
    EXPECT_EQ(takeCalls().back(), R"(showDialog("second","",["a","b","c","d"]))");
}

TEST_F(Bridge, snapshotsCarryTheirBytesToTheNewestCaller)
{
    // A zero byte and 0xff, which never occurs in valid UTF-8: this data survives only as a byte
    // array with a length, not as text. The recorder prints it in hex as 00ff.
    const std::string bytes("\0\xff", 2);
    TarvikSDK::SaveSnapshotResult saved;
    // The first argument picks the Java method: true gives forceSaveSnapshot, false saveSnapshot.
    // The data stands between the numbers 1 and 2 here but goes last in the Java call.
    Phone::getInstance()->saveSnapshot(true, "name", "text", 1, bytes, 2, 3, [&](const auto& result) { saved = result; });
    Phone::getInstance()->saveSnapshot(false, "", "", 0, "", 0, 0, nullptr); // leaves the waiting callback in place
    pass();
    EXPECT_EQ(takeCalls(), (Lines { R"(forceSaveSnapshot("name","text",1,2,3,00ff))", R"(saveSnapshot("","",0,0,0,))" }));
    EXPECT_TRUE(saved.success);
    EXPECT_EQ(saved.snapshotData, bytes);

    TarvikSDK::LoadSnapshotResult loaded;
    // "none" keeps the Java side from answering by itself, so both loads are still waiting when
    // the test sends the result.
    answer("loadDefaultSnapshot", "none");
    // The second load replaces the callback of the first, so the single result must go to the
    // newer one. The older callback fails the test if it is ever called.
    Phone::getInstance()->loadSnapshot("old", [](const auto&) { ADD_FAILURE(); });
    Phone::getInstance()->loadSnapshot("new", [&](const auto& result) { loaded = result; });
    // 1 << 40 is 1,099,511,627,776, too large for 32 bits, so a bridge that narrowed Java's long
    // on the way would be caught.
    callStatic<void>(
        callNative, "nativeLoadSnapshotResult", true, "a", "b", "c", int64_t(1) << 40, int64_t(2), vestra::Data("\0\xff", 2));
    EXPECT_EQ(std::tuple(loaded.success, loaded.text3, loaded.number1, loaded.snapshotData),
        std::tuple(true, "c", int64_t(1) << 40, bytes));
}

TEST_F(Bridge, snapshotDataOfAnotherKindIsAFailure)
{
    // The method is looked up by hand with its full signature, so that a string can be passed
    // where a byte array ([B) is declared. JNI takes both as a bare jobject.
    const auto native
        = vestra::jni::findStatic(callNative, "nativeSaveSnapshotResult", "(ZLjava/lang/String;JZ[BLjava/lang/String;JJJ)V");
    // The reference owns the Java string and has to outlive the loop, which only borrows the
    // object through get().
    const vestra::jni::LocalRef<jstring> text = vestra::jni::fromText("no bytes");
    // Two cases: with null data the reported success stands and there are simply no bytes, while
    // an object that is not a byte array turns the result into a failure although Java reported
    // true.
    for (const jobject data : { jobject(), jobject(text.get()) }) {
        // Optional, so that a callback that never ran is caught too: an empty optional equals
        // neither true nor false.
        std::optional<bool> success;
        Phone::getInstance()->saveSnapshot(false, "", "", 0, "", 0, 0, [&](const auto& result) { success = result.success; });
        // Six values are given for nine parameters; the three trailing longs are zero-initialised.
        const jvalue arguments[9]
            = { { .z = true }, { .l = nullptr }, { .j = 0 }, { .z = false }, { .l = data }, { .l = nullptr } };
        native.env->CallStaticVoidMethodA(native.type, native.id, arguments);
        EXPECT_EQ(success, data == nullptr);
    }
}

TEST_F(Bridge, signInAndMessagesArriveOnTheEngineThread)
{
    Lines heard;
    // Anything delivered off the engine thread is noted as "another thread" and so breaks the
    // final comparison.
    const auto hear = [&](const std::string& text) { heard.push_back(director->isEngineThread() ? text : "another thread"); };
    // The event carries a pointer to a string, and the listener copies the text while the event is
    // being handled instead of keeping the pointer.
    director->getEventDispatcher()->addCustomEventListener(
        "NetworkOnChange", [&](vestra::CustomEvent* event) { hear(*static_cast<std::string*>(event->getUserData())); });
    // The status check is left unanswered, so that the test can answer it from another thread,
    // while the login is answered with true as soon as it is processed.
    answer("checkGameServiceLoginStatus", "none");
    answer("tryGameServiceLogin", "true");
    Phone::getInstance()->checkGameServiceLoginStatus([&](TarvikSDK::ThirdPartyLogInResult status) {
        hear(status.loginInfo);
        Phone::getInstance()->tryGameServiceLogin([&](auto result) { hear(result.loggedIn ? "in" : "out"); });
    });
    const std::string longMessage = std::string(100'000, 'x') + "🍾";
    std::thread([&] {
        callStatic<void>(callNative, "nativeSendMessage2Cpp", "NetworkOnChange", longMessage);
        callStatic<void>(callNative, "nativeGameServiceLoginStatus", false, "🔒");
    }).join();
    // The thread has been joined, so both messages were sent, yet nothing may be heard until the
    // engine runs. The join also makes it safe to read the list here.
    EXPECT_TRUE(heard.empty());
    pass();
    // A single pass delivers the message, then the status, then the answer to the login that the
    // status callback itself started.
    EXPECT_TRUE(heard == (Lines { longMessage, "🔒", "in" }));
}

TEST_F(Bridge, theDeviceIdIsAskedForOnceAndStartsTheHouseAds)
{
    // A fresh start has no device id. It appears only once the request below has been answered
    // during pass().
    EXPECT_FALSE(callStatic<bool>(callNative, "nativeIsTarvikHasDeviceId"));
    TarvikSdk::getInstance()->requestDeviceId();
    pass();
    EXPECT_EQ(takeTold(), Lines { "ads.firstRequestHouseAds(standin-device)" });
    callStatic<void>(callNative, "nativeTarvikRequestInterstitialAdMapCallback", "");

    // The id outlives the restart: the second request makes no Java call, and Java is told at once
    // that an id exists.
    restart();
    TarvikSdk::getInstance()->requestDeviceId();
    EXPECT_EQ(takeCalls(), Lines {});
    EXPECT_TRUE(callStatic<bool>(callNative, "nativeIsTarvikHasDeviceId"));
    EXPECT_TRUE(callStatic<bool>(callNative, "nativeIsHasTarvikInterstitialAd", "After"));
    EXPECT_FALSE(callStatic<bool>(callNative, "nativeIsHasTarvikInterstitialAd", "Before"));
}

TEST_F(Bridge, adReportsFromAnotherThreadKeepTheirOrder)
{
    std::thread([] {
        // Each report is sent first for an ad that was never set up and then for a known one. The
        // expected list below holds one line per report, so those for "unknown" must be dropped
        // quietly.
        for (const char* native :
            { "nativeOnAdStartLoading", "nativeOnAdLoaded", "onSdkAdContinue", "nativeOnChangeLoadedState2Failed",
                "nativeOnAdShow", "nativeOnAdClicked", "nativeOnVideoAdRewardGot", "nativeOnAdClosed" }) {
            callStatic<void>(adNatives, native, "unknown");
            callStatic<void>(adNatives, native, "known");
        }
        callStatic<void>(adNatives, "nativeOnAdLoadError", "known", true, "🍾");
        // 1.5 is exact in a float, so the recorded text is 1.5 with no rounding noise.
        for (const char* native : { "nativeOnAdmobPaidEvent", "nativeCallbackOnPriceReady", "nativeCallbackOnGotRealEcpm" })
            callStatic<void>(adNatives, native, "known", 1.5F);
        // These reports look alike but go to different receivers: the price error and the
        // encrypted price to the ad unit, the network info to the valuation, the query info to the
        // ads object.
        for (const char* native : { "nativeCallbackOnPriceError", "nativeCallbackOnGotEncryptCPM", "nativeCallbackOnNetworkInfo",
                 "nativeOnGotQueryInfo" })
            callStatic<void>(adNatives, native, "known", "text");
        // "key" belongs to no ad set up here and the report still arrives, so this one is not
        // filtered by known ads.
        callStatic<void>(adNatives, "nativeOnGotQueryInfoFailed", "key");
        callStatic<void>(adNatives, "nativeOnPauseGameByAd");
        callStatic<void>(adNatives, "nativeUpdateGDPRConsent");
        // A call with a return value cannot wait for the engine, so it is answered on the calling
        // thread, with the ids joined by a comma.
        EXPECT_EQ(callStatic<std::string>("com/facebook/appevents/a/adapter/MAX/AdAdapterMax", "getAppLovinPoolAdIds"), "a,🍾");
    }).join();
    // The thread has ended but nothing has been told: the reports are queued and reach the game in
    // pass(), in the order in which they were sent.
    EXPECT_EQ(takeTold(), Lines {});
    pass();
    EXPECT_EQ(takeTold(),
        (Lines { "unit.sdkCallbackOnAdStartLoading()", "unit.sdkCallbackOnAdLoaded()", "unit.sdkCallbackOnSdkAdContinue()",
            "unit.sdkCallbackChangeLoadedState2Failed()", "unit.sdkCallbackOnAdShow()", "unit.sdkCallbackOnAdClicked()",
            "unit.sdkCallbackOnAdVideoAdRewardGot()", "unit.sdkCallbackOnAdClosed()", "unit.sdkCallbackOnAdLoadError(1,🍾)",
            "unit.sdkCallbackOnAdmobPaidEvent(1.5)", "unit.nativeCallbackOnPriceReady(1.5)", "valuation.gotRealEcpm(known,1.5)",
            "unit.nativeCallbackOnPriceError(text)", "unit.nativeCallbackOnGotEncryptCPM(text)",
            "valuation.gotNetworkInfo(known,text)", "ads.nativeOnGotQueryInfo(known,text)", "ads.nativeOnGotQueryInfoFailed(key)",
            "ads.pauseBySDK()", "ads.updateGDPRConsentCallBack()" }));
}

TEST_F(Bridge, theStandInPlaysEveryCourseOfAnAd)
{
    const auto load = [] { Ads::callNativePreload("known"); };
    const auto show = [] { Ads::show("known"); };
    const auto bid = [] { Ads::callNativeBidQueryPrice("known"); };
    const auto token = [] { Ads::callNativeAddRequestTiming("known", 2); };
    const std::string loading = "unit.sdkCallbackOnAdStartLoading()", shown = "unit.sdkCallbackOnAdShow()",
                      closed = "unit.sdkCallbackOnAdClosed()";
    // Each case sets up an ad of the given type, gives it a course in JSON, acts on it and lists
    // the notices expected in order. Type and course both matter: showing with "{}" gives shown,
    // reward and closed for 300, but just shown for 400. A listed "show" replaces the default
    // sequence, so the clicked case has no reward.
    const struct {
        int type;
        const char* course;
        void (*act)();
        Lines told;
    } cases[] = {
        { 300, "{}", load, { loading, "unit.sdkCallbackOnAdLoaded()" } },
        { 300, R"({"load": "error"})", load, { loading, "unit.sdkCallbackOnAdLoadError(0,no fill)" } },
        { 300, R"({"load": "continue"})", load, { loading, "unit.sdkCallbackOnSdkAdContinue()" } },
        { 300, R"({"load": "none"})", load, { loading } },
        { 300, "{}", show, { shown, "unit.sdkCallbackOnAdVideoAdRewardGot()", closed } },
        { 100, R"({"paid": 0.25})", show, { shown, "unit.sdkCallbackOnAdmobPaidEvent(0.25)", closed } },
        { 400, "{}", show, { shown } },
        { 300, R"({"show": ["shown", "clicked", "closed"], "ms": 0})", show, { shown, "unit.sdkCallbackOnAdClicked()", closed } },
        { 309, "{}", bid, { "unit.nativeCallbackOnPriceError(no bid)" } },
        { 309, R"({"price": 4.5})", bid, { "unit.nativeCallbackOnPriceReady(4.5)" } },
        { 314, "{}", token, { "ads.nativeOnGotQueryInfoFailed(known)" } },
        { 314, R"({"token": "t"})", token, { "ads.nativeOnGotQueryInfo(known,t)" } },
        { 314, "{}", [] { Ads::autoShowPrivacyBanner(true); }, { "ads.updateGDPRConsentCallBack()" } },
    };
    for (const auto& [type, course, act, told] : cases) {
        // The same key is set up anew with each type, and that must come before the act, which
        // names the ad by key alone.
        Ads::callNativeInit("known", "known", type);
        adCourse("known", course);
        act();
        pass(0.5);
        // Taking the notices here also empties the record, so one case cannot leak into the next.
        EXPECT_EQ(takeTold(), told) << course;
    }

    // Without a network the load fails with "no fill", although the course left by the last case,
    // "{}", names no error.
    answer("isNetworkAvailable", "false");
    load();
    pass();
    EXPECT_EQ(takeTold().back(), "unit.sdkCallbackOnAdLoadError(0,no fill)");

    // Drops the calls recorded so far, so that the empty list checked below speaks for the next
    // call alone.
    takeCalls();
    // With false no Java call is made and the consent notice comes straight away, without pass().
    // With true, as in the table above, it goes out through Java.
    Ads::autoShowPrivacyBanner(false);
    EXPECT_EQ(takeTold(), Lines { "ads.updateGDPRConsentCallBack()" });
    EXPECT_EQ(takeCalls(), Lines {});
}

TEST_F(Bridge, attributionAnswersAreQueuedButForThePricedOne)
{
    std::thread([] {
        for (const char* native : { "receiveGoogleReferrerApi", "receiveGoogleReferrerBroadcast", "receiveFacebookApi" })
            callStatic<void>(sourceNatives, native, "🍾");
        callStatic<void>(sourceNatives, "receiveFacebookContentProvider", "campaign", "from");
        callStatic<void>(sourceNatives, "nativeCallS2S");
        callStatic<void>(sourceNatives, "nativeSendLog");
        // Sent last but told first: this report is passed on directly on the calling thread, so
        // its receiver has to cope with running outside the engine thread.
        callStatic<void>(sourceNatives, "receiveAdjustAdSource", "channel", "from", "creative", 1.5);
    }).join();
    EXPECT_EQ(takeTold(), Lines { "attribution.adjust(channel,from,creative,1.5)" });
    pass();
    // The other six waited for the engine and arrive in the order they were sent.
    EXPECT_EQ(takeTold(),
        (Lines { "attribution.platformCallback_onGoogleReferrerApiGot(🍾)",
            "attribution.platformCallback_onGoogleReferrerBroadcastGot(🍾)",
            "attribution.platformCallback_onFacebookApiGot(🍾)",
            "attribution.platformCallback_onFacebookContentProvider(campaign,from)", "attribution.callS2SApi()",
            "attribution.sendLogs()" }));
}

}
