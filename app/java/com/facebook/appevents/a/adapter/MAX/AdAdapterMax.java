package com.facebook.appevents.a.adapter.MAX;

public final class AdAdapterMax {
    /** The ad ids of the mediation's pool, joined by ",". */
    public static native String getAppLovinPoolAdIds();
}
