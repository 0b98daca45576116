package common;

import com.facebook.appevents.b.AdSourceUtils;
import java.util.Arrays;
import java.util.TimeZone;
import org.vestra.lib.VestraHelper;
import standin.Recorder;
import standin.Screen;
import standin.Store;

/** Everything about the phone that the library asks for or tells. */
public final class platform {
    private static final String INSTALL_TIME = "installTime";

    private static final Recorder recorder = new Recorder("common/platform");
    private static final Store store = new Store("values");

    // --- Facts -----------------------------------------------------------------------------------------------------------

    public static String getPackageName() {
        return recorder.text("getPackageName", "com.example.game");
    }

    public static String getAndroidVersion() {
        return recorder.text("getAndroidVersion", "11");
    }

    public static String getDeviceName() {
        return recorder.text("getDeviceName", "desktop");
    }

    public static String getDeviceResolution() {
        return recorder.text("getDeviceResolution", "1080x2340");
    }

    public static String getScreenOrientation() {
        return recorder.text("getScreenOrientation", "portrait");
    }

    public static String getCountryCode() {
        return recorder.text("getCountryCode", "US");
    }

    public static String getDeviceCountryCode() {
        return recorder.text("getDeviceCountryCode", "US");
    }

    public static String getInstallReferrer() {
        return recorder.text("getInstallReferrer", "");
    }

    public static String getLocalSharedDeviceId() {
        return recorder.text("getLocalSharedDeviceId", "");
    }

    public static String getHttpUserAgent() {
        return recorder.text("getHttpUserAgent", "standin/1");
    }

    public static String getUserChannel() {
        return recorder.text("getUserChannel", "");
    }

    public static String getUserSubChannel() {
        return recorder.text("getUserSubChannel", "");
    }

    public static String getSubChannel() {
        return recorder.text("getSubChannel", "");
    }

    public static String getGoogleS2SAgent() {
        return recorder.text("getGoogleS2SAgent", "");
    }

    public static String getUserDefaultFilePath() {
        return recorder.text("getUserDefaultFilePath", "");
    }

    public static int getAppVersion() {
        return recorder.number("getAppVersion", 1);
    }

    public static int getAndroidAPIVersion() {
        return recorder.number("getAndroidAPIVersion", 30);
    }

    public static int getReferrerMaxLevel() {
        return recorder.number("getReferrerMaxLevel", 0);
    }

    public static int getTotalMemory() {
        return recorder.number("getTotalMemory", 4096);
    }

    public static int getAvailableMemory() {
        return recorder.number("getAvailableMemory", 2048);
    }

    public static boolean isNetworkAvailable() {
        return recorder.flag("isNetworkAvailable", true);
    }

    public static boolean is3rdAppMusicPlaying() {
        return recorder.flag("is3rdAppMusicPlaying", false);
    }

    public static boolean isPrivacySettingsButtonEnabled() {
        return recorder.flag("isPrivacySettingsButtonEnabled", false);
    }

    public static boolean prepareReloadUserDefault() {
        return recorder.flag("prepareReloadUserDefault", false);
    }

    public static boolean isInstalledApp(String application) {
        return Arrays.asList(recorder.text("isInstalledApp", "").split(",")).contains(application);
    }

    public static int getLocalTimeZoneHour() {
        return recorder.number("getLocalTimeZoneHour", TimeZone.getDefault().getOffset(System.currentTimeMillis()) / 3_600_000);
    }

    public static double getInstallTime() {
        if (store.get(INSTALL_TIME) == null)
            store.set(INSTALL_TIME, Double.toString(VestraHelper.nativeSeconds()));
        return recorder.decimal("getInstallTime", Double.parseDouble(store.get(INSTALL_TIME)));
    }

    // --- Stored values: one map for all kinds ----------------------------------------------------------------------------

    public static void setIntForKey(String key, int value) {
        store.set(key, Integer.toString(value));
    }

    public static int getIntForKey(String key, int fallback) {
        return (int) stored(key, fallback);
    }

    public static void setLongForKey(String key, int value) {
        store.set(key, Integer.toString(value));
    }

    public static int getLongForKey(String key, int fallback) {
        return (int) stored(key, fallback);
    }

    public static long getLongForKey(String key) {
        return stored(key, 0);
    }

    public static void setStringForKey(String key, String value) {
        store.set(key, value);
    }

    public static String getStringForKey(String key) {
        if (key.equals("returnCountry"))
            return getCountryCode();
        String value = store.get(key);
        return value != null ? value : "";
    }

    public static void setBoolForKey(String key, boolean value) {
        store.set(key, Boolean.toString(value));
    }

    public static boolean getBoolForKey(String key) {
        return "true".equals(store.get(key));
    }

    private static long stored(String key, long fallback) {
        try {
            return Long.parseLong(store.get(key));
        } catch (NumberFormatException absent) {
            return fallback;
        }
    }

    // --- Remote configuration: answers are set for "common/platform.remote.KEY" ------------------------------------------

    public static String getGoogleRemoteConfigString(String key) {
        return recorder.text("remote." + key, "");
    }

    public static boolean getGoogleRemoteConfigBool(String key) {
        return recorder.flag("remote." + key, false);
    }

    public static long getGoogleRemoteConfigLong(String key) {
        return (long) recorder.decimal("remote." + key, 0);
    }

    public static double getGoogleRemoteConfigDouble(String key) {
        return recorder.decimal("remote." + key, 0);
    }

    // --- Requests, answered later ----------------------------------------------------------------------------------------

    public static void requestDeviceId() {
        recorder.log("requestDeviceId");
        replyOnEngineThread("requestDeviceId", "standin-device", CallNative::nativeTarvikRequestInterstitialAdMapCallback);
    }

    public static void remoteConfigFetchAndActivate() {
        recorder.log("remoteConfigFetchAndActivate");
        recorder.reply("remoteConfigFetchAndActivate", "", answer -> CallNative.nativeRemoteConfigFetchComplete());
    }

    public static void showDialog(String title, String message, String[] buttons) {
        recorder.log("showDialog", title, message, buttons);
        if (Screen.isPresent())
            Screen.nativeShowDialog(title, message, buttons);
        else
            replyOnEngineThread("showDialog", "0", answer -> CallNative.nativeDialogCallBack(Integer.parseInt(answer)));
    }

    public static void checkGameServiceLoginStatus() {
        recorder.log("checkGameServiceLoginStatus");
        replySignedIn("checkGameServiceLoginStatus");
    }

    public static void tryGameServiceLogin() {
        recorder.log("tryGameServiceLogin");
        replySignedIn("tryGameServiceLogin");
    }

    public static void loadDefaultSnapshot(String name) {
        recorder.log("loadDefaultSnapshot", name);
        replyOnEngineThread("loadDefaultSnapshot", "false",
                answer -> CallNative.nativeLoadSnapshotResult(answer.equals("true"), name, "", "", 0, 0, null));
    }

    public static void saveSnapshot(String name, String text, long first, long second, long third, byte[] data) {
        recorder.log("saveSnapshot", name, text, first, second, third, data);
        replySaved("saveSnapshot", name, data);
    }

    public static void forceSaveSnapshot(String name, String text, long first, long second, long third, byte[] data) {
        recorder.log("forceSaveSnapshot", name, text, first, second, third, data);
        replySaved("forceSaveSnapshot", name, data);
    }

    private static void replySignedIn(String method) {
        recorder.reply(method, "false", answer -> CallNative.nativeGameServiceLoginStatus(answer.equals("true"), ""));
    }

    private static void replySaved(String method, String name, byte[] data) {
        replyOnEngineThread(method, "true",
                answer -> CallNative.nativeSaveSnapshotResult(answer.equals("true"), name, 0, false, data, "", 0, 0, 0));
    }

    private static void replyOnEngineThread(String method, String usual, Recorder.Reply reply) {
        recorder.reply(method, usual, answer -> VestraHelper.nativeRunOnEngineThread(() -> reply.send(answer)));
    }

    // --- Notices ---------------------------------------------------------------------------------------------------------

    public static void setCanShowAdXall() {
        recorder.log("setCanShowAdXall");
    }

    public static void setGameLaunchFinished() {
        recorder.log("setGameLaunchFinished");
        AdSourceUtils.storeAdvertisingId();
    }

    public static void showEvaluate() {
        recorder.log("showEvaluate");
        Screen.showNotice("store", getPackageName());
    }

    public static void forceUpdateGame(String parameter) {
        recorder.log("forceUpdateGame", parameter);
        Screen.showNotice("store", getPackageName());
    }

    public static void showMarketForTarvik(String application) {
        recorder.log("showMarketForTarvik", application);
        Screen.showNotice("store", application);
    }

    public static void showUpdateGameDialog(String application, boolean forced) {
        recorder.log("showUpdateGameDialog", application, forced);
        Screen.showNotice("store", application);
    }

    public static void sendMail(String address, String subject, String body) {
        recorder.log("sendMail", address, subject, body);
        Screen.showNotice("mail", address);
    }

    public static void setMultipleTouchEnabled(boolean on) {
        recorder.log("setMultipleTouchEnabled", on);
    }

    public static void setLogMode(boolean on) {
        recorder.log("setLogMode", on);
    }

    public static void SetGoogleAnalyticsUserID(String user) {
        recorder.log("SetGoogleAnalyticsUserID", user);
    }

    public static void SendGoogleAnalyticsEventLog(String event, String properties) {
        recorder.log("SendGoogleAnalyticsEventLog", event, properties);
    }

    public static void trackMaxEvent(String event) {
        recorder.log("trackMaxEvent", event);
    }

    public static void trackMaxEvent(String event, String value) {
        recorder.log("trackMaxEvent", event, value);
    }

    public static void initTiktokSDK(String first, String second) {
        recorder.log("initTiktokSDK", first, second);
    }

    public static void sendTiktokEvent(String event, float value) {
        recorder.log("sendTiktokEvent", event, value);
    }

    public static void sendAdjustAWEEvent(String token, float value) {
        recorder.log("sendAdjustAWEEvent", token, value);
    }

    public static void sendFacebookIAAEvent(float value) {
        recorder.log("sendFacebookIAAEvent", value);
    }

    public static void EventUserAdWorthEventAllIn1(int event, float value) {
        recorder.log("EventUserAdWorthEventAllIn1", event, value);
    }

    public static void logFacebookCustomEvent(String event, float value, String properties) {
        recorder.log("logFacebookCustomEvent", event, value, properties);
    }

    public static void sendOnAdShowEvent(String platform, String showType, String page, float value) {
        recorder.log("sendOnAdShowEvent", platform, showType, page, value);
    }

    public static void sendAdjustAdRevenue(float value, String network, String unit, String placement) {
        recorder.log("sendAdjustAdRevenue", value, network, unit, placement);
    }

    public static void logIAPEventFirebase(double value) {
        recorder.log("logIAPEventFirebase", value);
    }

    public static void logIAPEventFacebook(double value, String text) {
        recorder.log("logIAPEventFacebook", value, text);
    }

    public static void showMarket(String application) {
        recorder.log("showMarket", application);
    }

    public static void showSelfMarket() {
        recorder.log("showSelfMarket");
    }

    public static void setLoadingFinished() {
        recorder.log("setLoadingFinished");
    }

    public static void showPrivacySettings() {
        recorder.log("showPrivacySettings");
    }

    public static void showSavedGameUI() {
        recorder.log("showSavedGameUI");
    }

    public static void convertOldKVData() {
        recorder.log("convertOldKVData");
    }

    public static void wroteToUserDefaultFileSuccess() {
        recorder.log("wroteToUserDefaultFileSuccess");
    }

    public static void wroteToUserDefaultFileFailed() {
        recorder.log("wroteToUserDefaultFileFailed");
    }

    public static void setReturnUserGroup(int group) {
        recorder.log("setReturnUserGroup", group);
    }

    public static void restartApplication(int delay) {
        recorder.log("restartApplication", delay);
    }

    public static void EventUserAdWorthChanged(float value) {
        recorder.log("EventUserAdWorthChanged", value);
    }

    public static void EventUserAdWorthLogCustomerEvent(String event, String text) {
        recorder.log("EventUserAdWorthLogCustomerEvent", event, text);
    }

    public static void EventUserLogCustomerEvent(String event, String text) {
        recorder.log("EventUserLogCustomerEvent", event, text);
    }

    public static void EventUserDay0Mins20() {
        recorder.log("EventUserDay0Mins20");
    }

    public static void EventUserDay0Mins40() {
        recorder.log("EventUserDay0Mins40");
    }

    public static void EventUserDay0Mins60() {
        recorder.log("EventUserDay0Mins60");
    }

    public static void EventUserDay1Mins120() {
        recorder.log("EventUserDay1Mins120");
    }

    public static void EventUserEvery10Mins() {
        recorder.log("EventUserEvery10Mins");
    }

    public static void EventUserDay1Login() {
        recorder.log("EventUserDay1Login");
    }

    public static void EventUserAdWorthGet0005() {
        recorder.log("EventUserAdWorthGet0005");
    }

    public static void sendEventUserAdWorthTest11111() {
        recorder.log("sendEventUserAdWorthTest11111");
    }

    public static void sendEventUserAdWorthTest22222() {
        recorder.log("sendEventUserAdWorthTest22222");
    }

    public static void sendEventUserAdWorthTest33333() {
        recorder.log("sendEventUserAdWorthTest33333");
    }

    public static void sendEventUserAdWorthTest44444() {
        recorder.log("sendEventUserAdWorthTest44444");
    }

    public static void sendEventUserAdWorthTest55555() {
        recorder.log("sendEventUserAdWorthTest55555");
    }
}
