// The way to the ad networks, which live in the application layer. What they report comes back through ad_natives.cpp.
#pragma once

#include <string>

namespace ad {

class AdPlatformUtils {
public:
    using Text = const std::string&;

    // --- Start ----------------------------------------------------------------------------------------------------
    static void callNativePlatformAdapters(int platform, Text appId);
    static void callNativePlatformAdapters(int platform, Text appId, Text extra);
    static void callNativeInit(Text adKey, Text adId, int adType);
    static void setMuteAd(bool mute);
    static void setDebugMode(bool on);

    // --- Consent --------------------------------------------------------------------------------------------------
    static void initGDPRCMP(Text rulesetId);
    static void autoShowPrivacyBanner(bool show); // when it is not shown, consent counts as settled at once
    static void manualShowGDPRBanner();
    static void updateATT() { } // only other platforms have this

    // --- Bidding and loading --------------------------------------------------------------------------------------
    static void callNativeBidQueryPrice(Text adId);
    static void callNativeAddRequestTiming(Text adId, int showType); // asks for a bid token
    static void bidNotifyWin(Text adId, float price);
    static void bidNotifyLoss(Text adId, float price);
    static void destructCallback(Text adId);
    static void callNativePreload(Text adId);
    static void callNativePreload(Text adId, Text payload); // of a won server bid
    static bool callNativeRelease(Text adId);

    // --- Showing --------------------------------------------------------------------------------------------------
    static void show(Text adId);
    static void showVideo(Text adId) { show(adId); }
    static void showBanner(Text adId) { show(adId); }
    static void showWithAlpha(Text adId, float alpha);
    static void visibleShowBanner(Text adId); // these two concern a banner that has been shown
    static void visibleHideBanner(Text adId);

    // --- Ads that the game draws itself ---------------------------------------------------------------------------
    static std::string getNativeAdContent(Text adId);
    static std::string getFacebookAdCacheDir();
    static void nativeAdShow(Text adId);
    static void nativeAdClicked(Text adId);
    static void nativeAdClosed(Text adId);
    static void nativeAdChoiceClicked(Text adId);
};

}
