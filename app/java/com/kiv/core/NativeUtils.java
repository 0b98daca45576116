package com.kiv.core;

import org.vestra.lib.VestraHelper;
import standin.Recorder;

public final class NativeUtils {
    private static final Recorder recorder = new Recorder("com/kiv/core/NativeUtils");
    private static final double bootTime = VestraHelper.nativeSeconds() - System.nanoTime() / 1e9;

    public static void Java_reportLog(String text) {
        recorder.log("Java_reportLog", text);
    }

    public static void Java_showDbgView() {
        recorder.log("Java_showDbgView");
    }

    public static void vibrate(int first, int second) {
        recorder.log("vibrate", first, second);
    }

    public static void saveToSharedPreferences(String key, String value) {
        VestraHelper.preferences.set(key, value);
    }

    public static String readFromSharedPreferences(String key) {
        return VestraHelper.preferences.get(key);
    }

    // It follows the host's clock, so that it goes on while the machine sleeps and when a script skips time.
    public static double getSystemUpTime() {
        return recorder.decimal("getSystemUpTime", VestraHelper.nativeSeconds() - bootTime);
    }

    public static int getServerTime() {
        return recorder.number("getServerTime", (int) VestraHelper.nativeSeconds());
    }
}
