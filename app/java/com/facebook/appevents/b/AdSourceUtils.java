package com.facebook.appevents.b;

import org.vestra.lib.VestraHelper;
import standin.Recorder;

/** Where the player came from. Unless a test says otherwise, no ad brought them. */
public final class AdSourceUtils {
    private static final String ADVERTISING_ID = "5a4d0000-0000-4000-8000-000000000001";

    private static final Recorder recorder = new Recorder("com/facebook/appevents/b/AdSourceUtils");

    // From any thread
    public static native void receiveGoogleReferrerApi(String referrer);
    public static native void receiveGoogleReferrerBroadcast(String referrer);
    public static native void receiveFacebookApi(String referrer);
    public static native void receiveFacebookContentProvider(String campaignId, String subChannel);
    public static native void receiveAdjustAdSource(String channel, String subChannel, String creative, double price);
    public static native void nativeCallS2S();
    public static native void nativeSendLog();

    /** The library finds the id among the phone's preferences. */
    public static void storeAdvertisingId() {
        String id = recorder.text("advertisingId", ADVERTISING_ID);
        if (id.isEmpty())
            return;
        VestraHelper.preferences.set("adsource_idfa", id);
        VestraHelper.preferences.set("adsource_idfa_real", id);
    }

    public static void callFacebookApi_vestra() {
        request("callFacebookApi_vestra", "", AdSourceUtils::receiveFacebookApi);
    }

    public static void callGoogleReferrerApi() {
        request("callGoogleReferrerApi", "", AdSourceUtils::receiveGoogleReferrerApi);
    }

    public static void requestGoogleReferrerBroadcast() {
        request("requestGoogleReferrerBroadcast", "none", AdSourceUtils::receiveGoogleReferrerBroadcast);
    }

    /** An answer is written as "campaign id,sub-channel". */
    public static void callFacebookContentProvider() {
        request("callFacebookContentProvider", "none", answer -> {
            String[] values = answer.split(",", 2);
            receiveFacebookContentProvider(values[0], values.length > 1 ? values[1] : "");
        });
    }

    public static void sendUserRetain() {
        recorder.log("sendUserRetain");
    }

    public static void requestServerDate() {
        recorder.log("requestServerDate");
    }

    private static void request(String method, String usual, Recorder.Reply reply) {
        recorder.log(method);
        recorder.reply(method, usual, reply);
    }
}
