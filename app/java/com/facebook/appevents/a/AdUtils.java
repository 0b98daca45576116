package com.facebook.appevents.a;

import common.platform;
import java.util.ArrayList;
import java.util.List;
import java.util.Map;
import java.util.concurrent.ConcurrentHashMap;
import standin.AdCourse;
import standin.Recorder;
import standin.Screen;

/** The ad networks. Each unit behaves as its AdCourse says, and reports through AdJniHelper. */
public final class AdUtils {
    /** By the hundreds of a unit's ad type. */
    private enum Kind {
        INTERSTITIAL("shown", "closed"), VIDEO("shown", "reward", "closed"), BANNER("shown");

        final List<String> usualEvents;

        Kind(String... usualEvents) {
            this.usualEvents = List.of(usualEvents);
        }
    }

    private static final Recorder recorder = new Recorder("com/facebook/appevents/a/AdUtils");
    private static final Map<String, Kind> kinds = new ConcurrentHashMap<>();

    // --- Start and consent -----------------------------------------------------------------------------------------------

    public static void initPlatformAdapters(int network, String appId) {
        recorder.log("initPlatformAdapters", network, appId);
    }

    public static void initPlatformAdapters(int network, String appId, String extra) {
        recorder.log("initPlatformAdapters", network, appId, extra);
    }

    public static void init(String key, String id, int type) {
        recorder.log("init", key, id, type);
        kinds.put(key, type / 100 == 3 ? Kind.VIDEO : type / 100 == 4 ? Kind.BANNER : Kind.INTERSTITIAL);
    }

    public static void setMuteAd(boolean mute) {
        recorder.log("setMuteAd", mute);
    }

    public static void setDebugMode(boolean on) {
        recorder.log("setDebugMode", on);
    }

    public static void nativeInitGDPRCMP(String rulesetId) {
        recorder.log("nativeInitGDPRCMP", rulesetId);
    }

    public static void nativeAutoShowGDPR() {
        askForConsent("nativeAutoShowGDPR");
    }

    public static void nativeManualShowGDPR() {
        askForConsent("nativeManualShowGDPR");
    }

    private static void askForConsent(String method) {
        recorder.log(method);
        recorder.reply(method, "", answer -> AdJniHelper.nativeUpdateGDPRConsent());
    }

    // --- Bidding ---------------------------------------------------------------------------------------------------------

    public static void bidQueryPrice(String key) {
        recorder.log("bidQueryPrice", key);
        AdCourse course = new AdCourse(key);
        String price = outcome(course, "price", "error", "error");
        if (price.equals("error"))
            course.play(() -> AdJniHelper.nativeCallbackOnPriceError(key, "no bid"));
        else if (!price.equals("none"))
            course.play(() -> AdJniHelper.nativeCallbackOnPriceReady(key, Float.parseFloat(price)));
    }

    public static void notifyAddRequestTiming(String key, int showType) {
        recorder.log("notifyAddRequestTiming", key, showType);
        AdCourse course = new AdCourse(key);
        String token = outcome(course, "token", "failed", "failed");
        if (token.equals("failed"))
            course.play(() -> AdJniHelper.nativeOnGotQueryInfoFailed(key));
        else if (!token.equals("none"))
            course.play(() -> AdJniHelper.nativeOnGotQueryInfo(key, token));
    }

    public static void bidNotifyWin(String key, float price) {
        recorder.log("bidNotifyWin", key, price);
    }

    public static void bidNotifyLoss(String key, float price) {
        recorder.log("bidNotifyLoss", key, price);
    }

    public static void destructCallback(String key) {
        recorder.log("destructCallback", key);
    }

    // --- Loading ---------------------------------------------------------------------------------------------------------

    public static void preload(String key) {
        recorder.log("preload", key);
        load(key);
    }

    public static void preload(String key, String payload) {
        recorder.log("preload", key, payload);
        load(key);
    }

    public static boolean release(String key) {
        return kinds.remove(key) != null;
    }

    private static void load(String key) {
        AdCourse course = new AdCourse(key);
        Runnable start = () -> AdJniHelper.nativeOnAdStartLoading(key);
        switch (outcome(course, "load", "loaded", "error")) {
            case "loaded" -> course.play(start, () -> AdJniHelper.nativeOnAdLoaded(key));
            case "error" -> course.play(start, () -> AdJniHelper.nativeOnAdLoadError(key, false, "no fill"));
            case "continue" -> course.play(start, () -> AdJniHelper.onSdkAdContinue(key));
            default -> course.play(start);
        }
    }

    private static String outcome(AdCourse course, String member, String usual, String offline) {
        return platform.isNetworkAvailable() ? course.value(member, usual) : offline;
    }

    // --- Showing ---------------------------------------------------------------------------------------------------------

    public static void show(String key) {
        recorder.log("show", key);
        Kind kind = kinds.getOrDefault(key, Kind.INTERSTITIAL);
        if (kind == Kind.BANNER) {
            Screen.setBanner(key, true);
        } else if (Screen.isPresent()) {
            Screen.nativeShowAd(key, kind == Kind.VIDEO);
            return;
        }
        AdCourse course = new AdCourse(key);
        List<Runnable> events = new ArrayList<>();
        for (String event : course.list("show", kind.usualEvents))
            events.add(() -> send(key, event));
        course.play(events);
    }

    /** Reports one event of an ad on the screen: "shown", "clicked", "reward" or "closed". */
    public static void send(String key, String event) {
        switch (event) {
            case "shown" -> sendShown(key);
            case "clicked" -> AdJniHelper.nativeOnAdClicked(key);
            case "reward" -> AdJniHelper.nativeOnVideoAdRewardGot(key);
            case "closed" -> AdJniHelper.nativeOnAdClosed(key);
            default -> throw new IllegalArgumentException("no such ad event: " + event);
        }
    }

    private static void sendShown(String key) {
        AdJniHelper.nativeOnAdShow(key);
        String paid = new AdCourse(key).value("paid", null);
        if (paid != null)
            AdJniHelper.nativeOnAdmobPaidEvent(key, Float.parseFloat(paid));
    }

    public static void showWithAlpha(String key, float alpha) {
        recorder.log("showWithAlpha", key, alpha);
    }

    public static void showBanner(String key) {
        recorder.log("showBanner", key);
        Screen.setBanner(key, true);
    }

    public static void hideBanner(String key) {
        recorder.log("hideBanner", key);
        Screen.setBanner(key, false);
    }

    // --- Ads that the game draws itself ----------------------------------------------------------------------------------

    public static String getNativeAdContent(String key) {
        return recorder.text("getNativeAdContent", "");
    }

    public static String getFacebookAdCacheDir() {
        return recorder.text("getFacebookAdCacheDir", "");
    }

    public static void nativeAdShow(String key) {
        recorder.log("nativeAdShow", key);
    }

    public static void nativeAdClicked(String key) {
        recorder.log("nativeAdClicked", key);
    }

    public static void nativeAdClosed(String key) {
        recorder.log("nativeAdClosed", key);
    }

    public static void nativeAdChoiceClicked(String key) {
        recorder.log("nativeAdChoiceClicked", key);
    }
}
