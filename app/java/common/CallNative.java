package common;

/** How the application layer answers and reports back. */
public final class CallNative {
    // On the engine thread only
    public static native boolean nativeIsTarvikHasDeviceId();
    public static native void nativeTarvikRequestInterstitialAdMapCallback(String deviceId);
    public static native void nativeTarvikInterstitialAdCallback(String text);
    public static native boolean nativeIsHasTarvikInterstitialAd(String placement);
    public static native void nativeDialogCallBack(int button);
    public static native void nativeSaveSnapshotResult(boolean success, String text, long number, boolean flag, byte[] data,
            String otherText, long second, long third, long fourth);
    public static native void nativeLoadSnapshotResult(boolean success, String first, String second, String third, long number,
            long otherNumber, byte[] data);

    // From any thread
    public static native void nativeGameServiceLoginStatus(boolean signedIn, String info);
    public static native void nativeRemoteConfigFetchComplete();
    public static native void nativeSendMessage2Cpp(String name, String text);
}
