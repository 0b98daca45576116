package org.vestra.lib;

import standin.Recorder;
import standin.Screen;
import standin.Store;

public final class VestraHelper {
    /** The phone's preferences, older than the library's own settings. */
    public static final Store preferences = new Store("preferences");

    private static final Recorder recorder = new Recorder("org/vestra/lib/VestraHelper");

    public static native void nativeRunOnEngineThread(Runnable task);

    /** Seconds since 1970 by the library's clock, which tests and scripted runs set. */
    public static native double nativeSeconds();

    public static void vibrate(int first, int second) {
        recorder.log("vibrate", first, second);
    }

    public static void vibratePredfined(String pattern) {
        recorder.log("vibratePredfined", pattern);
    }

    public static void playVibrationSequence(String sequence) {
        recorder.log("playVibrationSequence", sequence);
    }

    public static String getCurrentLanguageFullCode() {
        return recorder.text("getCurrentLanguageFullCode", "en");
    }

    /** Shows the page in the player's browser. */
    public static boolean openURL(String address) {
        recorder.log("openURL", address);
        Screen.showNotice("web", address);
        return recorder.flag("openURL", true);
    }

    /** Width and height of the safe area as shares of the screen: "1,0.95". */
    public static float[] GetSafeAreaPercentage() {
        String[] shares = recorder.text("GetSafeAreaPercentage", "1,1").split(",");
        return new float[] {Float.parseFloat(shares[0]), Float.parseFloat(shares[1])};
    }

    public static String getPreference(String key) {
        return preferences.get(key);
    }

    public static void removePreference(String key) {
        preferences.remove(key);
    }
}
