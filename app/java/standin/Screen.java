package standin;

import common.CallNative;

/**
 * What a phone would show over the game. The host draws it, once it has registered the natives.
 *
 * Without a host, as in tests, nothing is shown, and the recorder's answers stand in for the player.
 */
public final class Screen {
    private static volatile boolean present;

    public static boolean isPresent() {
        return present;
    }

    /** Tells which other application would have opened: "store", "web" or "mail". */
    public static void showNotice(String kind, String detail) {
        if (present)
            nativeShowNotice(kind, detail);
    }

    public static native void nativeShowDialog(String title, String message, String[] buttons);

    /** The host reports what happens to the ad through AdUtils.send. */
    public static native void nativeShowAd(String key, boolean isVideo);

    public static void setBanner(String key, boolean visible) {
        if (present)
            nativeSetBanner(key, visible);
    }

    private static native void nativeSetBanner(String key, boolean visible);

    private static native void nativeShowNotice(String kind, String detail);

    // --- Called by the host --------------------------------------------------------------------------------------

    public static void setPresent(boolean on) {
        present = on;
    }

    public static void onDialogAnswered(int button) {
        CallNative.nativeDialogCallBack(button);
    }
}
