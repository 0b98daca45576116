#include "src/tarvik_sdk/bridge/ad_platform_utils.h"

#include "platform/engine/java/jni.h"
#include "src/tarvik_sdk/services.h"

namespace ad {

namespace {

template <typename Result = void, typename... Arguments> Result callAds(const char* method, const Arguments&... arguments)
{
    return vestra::jni::callStatic<Result>("com/facebook/appevents/a/AdUtils", method, arguments...);
}

}

void AdPlatformUtils::callNativePlatformAdapters(int platform, Text appId) { callAds("initPlatformAdapters", platform, appId); }

void AdPlatformUtils::callNativePlatformAdapters(int platform, Text appId, Text extra)
{
    callAds("initPlatformAdapters", platform, appId, extra);
}

void AdPlatformUtils::callNativeInit(Text adKey, Text adId, int adType) { callAds("init", adKey, adId, adType); }
void AdPlatformUtils::setMuteAd(bool mute) { callAds("setMuteAd", mute); }
void AdPlatformUtils::setDebugMode(bool on) { callAds("setDebugMode", on); }

void AdPlatformUtils::initGDPRCMP(Text rulesetId) { callAds("nativeInitGDPRCMP", rulesetId); }

void AdPlatformUtils::autoShowPrivacyBanner(bool show)
{
    if (show)
        callAds("nativeAutoShowGDPR");
    else
        tarvik::services().ads->updateGDPRConsentCallBack();
}

void AdPlatformUtils::manualShowGDPRBanner() { callAds("nativeManualShowGDPR"); }

void AdPlatformUtils::callNativeBidQueryPrice(Text adId) { callAds("bidQueryPrice", adId); }
void AdPlatformUtils::callNativeAddRequestTiming(Text adId, int showType) { callAds("notifyAddRequestTiming", adId, showType); }
void AdPlatformUtils::bidNotifyWin(Text adId, float price) { callAds("bidNotifyWin", adId, price); }
void AdPlatformUtils::bidNotifyLoss(Text adId, float price) { callAds("bidNotifyLoss", adId, price); }
void AdPlatformUtils::destructCallback(Text adId) { callAds("destructCallback", adId); }
void AdPlatformUtils::callNativePreload(Text adId) { callAds("preload", adId); }
void AdPlatformUtils::callNativePreload(Text adId, Text payload) { callAds("preload", adId, payload); }
bool AdPlatformUtils::callNativeRelease(Text adId) { return callAds<bool>("release", adId); }

void AdPlatformUtils::show(Text adId) { callAds("show", adId); }
void AdPlatformUtils::showWithAlpha(Text adId, float alpha) { callAds("showWithAlpha", adId, alpha); }
void AdPlatformUtils::visibleShowBanner(Text adId) { callAds("showBanner", adId); }
void AdPlatformUtils::visibleHideBanner(Text adId) { callAds("hideBanner", adId); }

std::string AdPlatformUtils::getNativeAdContent(Text adId) { return callAds<std::string>("getNativeAdContent", adId); }
std::string AdPlatformUtils::getFacebookAdCacheDir() { return callAds<std::string>("getFacebookAdCacheDir"); }
void AdPlatformUtils::nativeAdShow(Text adId) { callAds("nativeAdShow", adId); }
void AdPlatformUtils::nativeAdClicked(Text adId) { callAds("nativeAdClicked", adId); }
void AdPlatformUtils::nativeAdClosed(Text adId) { callAds("nativeAdClosed", adId); }
void AdPlatformUtils::nativeAdChoiceClicked(Text adId) { callAds("nativeAdChoiceClicked", adId); }

}
