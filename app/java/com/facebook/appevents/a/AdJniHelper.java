package com.facebook.appevents.a;

/** How the ad networks report, from any thread. The key names the ad unit. */
public final class AdJniHelper {
    public static native void nativeOnAdStartLoading(String key);
    public static native void nativeOnAdLoaded(String key);
    public static native void nativeOnAdLoadError(String key, boolean flag, String error);
    public static native void onSdkAdContinue(String key);
    public static native void nativeOnChangeLoadedState2Failed(String key);
    public static native void nativeOnAdShow(String key);
    public static native void nativeOnAdmobPaidEvent(String key, float revenue);
    public static native void nativeOnAdClicked(String key);
    public static native void nativeOnVideoAdRewardGot(String key);
    public static native void nativeOnAdClosed(String key);

    public static native void nativeCallbackOnPriceReady(String key, float price);
    public static native void nativeCallbackOnPriceError(String key, String error);
    public static native void nativeCallbackOnGotEncryptCPM(String key, String encodedPrice);
    public static native void nativeOnGotQueryInfo(String key, String token);
    public static native void nativeOnGotQueryInfoFailed(String key);

    public static native void nativeCallbackOnGotRealEcpm(String key, float price);
    public static native void nativeCallbackOnNetworkInfo(String key, String info);

    public static native void nativeOnPauseGameByAd();
    public static native void nativeUpdateGDPRConsent();
}
