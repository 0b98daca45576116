package com.kiv.core;

import standin.Recorder;

public final class AreaUtils {
    private static final Recorder recorder = new Recorder("com/kiv/core/AreaUtils");

    public static boolean isChinaArea() {
        return recorder.flag("isChinaArea", false);
    }
}
