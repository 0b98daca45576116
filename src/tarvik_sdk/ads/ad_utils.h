// The one entry to the ad system. It starts the system once consent allows it, and owns the three parts that show ads.
//
//     ad::AdUtils::shared()->getVideoUtils()->showVideo("Gift", onReward, onClose);
//
// Engine thread only, like everything in this folder that does not say otherwise.
#pragma once

#include "src/tarvik_sdk/ads/shows/ad_utils_banner.h"
#include "src/tarvik_sdk/ads/shows/ad_utils_interstitial.h"
#include "src/tarvik_sdk/ads/shows/ad_utils_video.h"

namespace ad {

// Keeps the state of the ad system and hands out the parts that show banners, interstitials and
// videos. Callers ask shared() for an instance, and the virtual methods are those that the
// disabled proxy redirects or silences. A start through initWithGDPRSkip leads to _isInitialized,
// which preloading and model reloads wait for. The showing flags are plain storage behind setters,
// except that a resume clears _isAdShowing and _isAdShowingVideo.
class AdUtils {
public:
    static AdUtils* shared(); // While the system is switched off, this is a proxy that never has an ad.
    AdUtils();
    virtual ~AdUtils() = default;

    // --- Start --------------------------------------------------------------------------------------------------------
    void init() { initWithGDPRSkip(false); }
    // `skip` stands in for the consent that passGDPRCheck records; the app's own SDK setting is
    // still required.
    virtual void initWithGDPRSkip(bool skip);
    virtual void passGDPRCheck();
    // Without `persist` the change lasts for this run, and the next launch reads the stored value
    // again.
    virtual void enableAdSystem(bool persist);
    virtual void disableAdSystem(bool persist);
    virtual void remoteConfigUpdateCompleted();
    void reloadModel();
    bool isInitialized() const { return _isInitialized; }
    static bool compareWithMinVersion(const std::string& version, const std::string& minimum);

    // --- Ads ----------------------------------------------------------------------------------------------------------
    AdUtilsVideo* getVideoUtils() const { return _videoUtils.get(); }
    // AdUtils keeps ownership of the parts it hands out.
    AdUtilsInterstitial* getInterstitialUtils() const { return _interstitialUtils.get(); }
    AdUtilsBanner* getBannerAdUtils() const { return _bannerUtils.get(); }
    ShowPart* getPart(AdShowType showType) const; // Null for the unknown show type.
    void preloadAllAdWithPageCheckFalse();
    virtual float getAvgPriceOfAdShow(AdShowType showType, int count);
    float getCurrentMaxReadyPrice(AdShowType showType, const std::string& page) const;
    virtual void setMuteAd(bool mute);

    // --- Background and foreground ------------------------------------------------------------------------------------
    virtual void onPause();
    virtual void onResume();
    void setOnResumePage(std::string page) { _onResumePage = std::move(page); }
    // Replaces the interstitial that a resume would otherwise show; an empty function brings it
    // back.
    void setCustomOnResume(std::function<void(std::string&)> function) { _customOnResume = std::move(function); }

    // --- Flags --------------------------------------------------------------------------------------------------------
    void setAdShowing(bool on) { _isAdShowing = on; }
    bool getAdShowing() const { return _isAdShowing; }
    void setAdShowingVideo(bool on) { _isAdShowingVideo = on; }
    bool getAdShowingVideo() const { return _isAdShowingVideo; }
    void setTarvikAdActivate(bool on) { _isTarvikAdActivate = on; }
    bool isTarvikAdActivate() const { return _isTarvikAdActivate; }
    void setInterstitialAdActivate(bool on) { _isInterstitialAdActivate = on; }
    bool isInterstitialAdActivate() const { return _isInterstitialAdActivate; }
    void setAppOpenAdsShowed(bool on) { _isAppOpenAdsShowed = on; }
    bool isAppOpenAdsShowed() const { return _isAppOpenAdsShowed; }
    void setAppOpenAdsShowing(bool on) { _isAppOpenAdsShowing = on; }
    bool isAppOpenAdsShowing() const { return _isAppOpenAdsShowing; }
    PreloaderType getAdPreloaderType() const { return _preloaderType; }

    // Checked at the moment of the resume, so setting it later does not stop an ad that is already
    // scheduled.
    bool _isResumeAdSuppressed = false;
    int _showGap = 5; // Seconds between two interstitials.
    int _adAnyBlockGap = 0; // Seconds between any ad and an interstitial.

protected:
    // Protected so that the disabled proxy can swap in its own parts after this constructor has
    // run.
    std::unique_ptr<AdUtilsVideo> _videoUtils = std::make_unique<AdUtilsVideo>();
    std::unique_ptr<AdUtilsInterstitial> _interstitialUtils = std::make_unique<AdUtilsInterstitial>();
    std::unique_ptr<AdUtilsBanner> _bannerUtils = std::make_unique<AdUtilsBanner>();

private:
    void initAdUitls();
    bool readConfiguration(const json11::Json& root);
    void _readGlobalConfig(const json11::Json& global);
    void onEnterForeground();
    void offerResumeAd();
    // The order has to match the values of AdShowType, since getPart uses them as indices.
    std::array<ShowPart*, 3> parts() const { return { _bannerUtils.get(), _interstitialUtils.get(), _videoUtils.get() }; }

    std::string _onResumePage = "Before";
    std::function<void(std::string&)> _customOnResume;
    int _bannerRefreshInterval = 50;
    PreloaderType _preloaderType = PreloaderType::Parallel;
    // Has no default here because the constructor loads it from the user defaults.
    bool _isAdSystemEnabled;
    bool _isGDPRPassed = false;
    // Set when the start begins, possibly 15 seconds before _isInitialized, so that a second
    // init() does not start it twice.
    bool _isInitStarted = false;
    bool _isInitialized = false;
    bool _isAdShowing = false;
    bool _isAdShowingVideo = false;
    bool _isAppOpenAdsShowed = false;
    bool _isAppOpenAdsShowing = false;
    bool _isTarvikAdActivate = true;
    bool _isInterstitialAdActivate = true;
    // Their callbacks capture `this`, so the timers belong to the object they call.
    tarvik::Timer delayedStart { "adutils_wait_for_fetch" }, resumeAd { "ad_game_onResume" };
};

}
