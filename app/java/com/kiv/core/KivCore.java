package com.kiv.core;

import standin.Recorder;

public final class KivCore {
    private static final Recorder recorder = new Recorder("com/kiv/core/KivCore");

    public static boolean IsNetworkAvailable() {
        return recorder.flag("IsNetworkAvailable", true);
    }

    public static int getTotalMemory() {
        return recorder.number("getTotalMemory", 4096);
    }
}
