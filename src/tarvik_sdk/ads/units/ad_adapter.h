// One ad unit of one network. It asks the application layer to load and show its ad, and follows what the network reports.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"
#include "src/tarvik_sdk/ads/units/ad_listeners.h"
#include "src/tarvik_sdk/ads/units/show_recorder.h"
#include "src/tarvik_sdk/bridge/ad_callbacks.h"

namespace ad {

enum class AdAdapterState {
    Initing,
    Inited,
    Loading,
    LoadingDelayed,
    LoadSuccessed,
    LoadFailed,
    Showing,
    Expired,
    Closed,
    Paused,
    Hide,
    Unavailable
};

// Callbacks by name, called in the order of their names. They may register and unregister while they are called.
class NamedCallbacks {
public:
    void regist(const std::string& name, std::function<void()> callback) { callbacks.emplace(name, std::move(callback)); }
    void unregist(const std::string& name) { callbacks.erase(name); }
    void fire() const;

private:
    std::map<std::string, std::function<void()>> callbacks;
};

class AdAdapter : public AdAdapterCallbacks {
public:
    using State = AdAdapterState;

    static std::unique_ptr<AdAdapter> create(AdType type, const std::string& adKey, const std::string& platform);
    AdAdapter(AdType type, std::string adKey, std::string platform);

    AdShowType getAdShowType() const { return getAdShowTypeByAdType(_adType); }
    State getState() const { return _state; }
    std::string getStateString() const;

    // --- Loading. A null listener keeps the earlier one ---------------------------------------------------------------
    bool isCanLoad() const;
    virtual void preload(AdPreloadListener* listener);
    void preload(AdPreloadListener* listener, const std::string& identifier);
    void scheduleRequestDelayChecker();
    int getRequestTime() const; // Seconds since the last preload.
    int64_t getRequestStart() const { return _requestTime; }
    virtual bool isReady();
    virtual bool isExpired(); // Tells the preload listener each time it finds the ad too old.
    virtual void releaseRes() { _state = State::Inited; }
    void setUnavailable() { enter(State::Unavailable, AdFlowLogState::Unavailable); }

    // --- Showing ------------------------------------------------------------------------------------------------------
    virtual void show(AdIntersitialShowListener* listener);
    void showVideo(AdVideoShowListener* listener);
    void showVideo(std::function<void()> onReward, std::function<void()> onClose);
    virtual void showBanner(AdBannerShowListener*) { }
    virtual void visibleShow() { }
    virtual void visibleHide() { }
    virtual void pauseBanner() { }
    virtual void resumeBanner() { }

    // --- Ads that the game draws itself -------------------------------------------------------------------------------
    void nativeAdShow() const;
    void nativeAdClicked() const;
    void nativeAdClosed() const;
    void nativeAdChoiceClicked() const;

    // --- What the network reports -------------------------------------------------------------------------------------
    void sdkCallbackOnAdStartLoading() override;
    void sdkCallbackOnAdLoaded() override;
    void sdkCallbackOnAdLoadError(bool flag, const std::string& error) override;
    void sdkCallbackOnSdkAdContinue() override;
    void sdkCallbackChangeLoadedState2Failed() override { enter(State::LoadFailed, AdFlowLogState::LoadFailed); }
    void sdkCallbackOnAdShow() override;
    void sdkCallbackOnAdmobPaidEvent(float value) override { _showEvent.sdkCallbackOnAdmobPaidEvent(value); }
    void sdkCallbackOnAdClicked() override;
    void sdkCallbackOnAdVideoAdRewardGot() override;
    void sdkCallbackOnAdClosed() override;

    void logFlow(AdFlowLogState code) const { reports().addAdStateInfo(getAdShowType(), _adKey, _adType, code); }

    const AdType _adType;
    const std::string _adKey; // Also the id by which the application layer knows the unit.
    const std::string _platform; // The name of its pool or bidder network.

    NamedCallbacks onAdStartLoad, onAdLoaded, onAdLoadFailed, onRequestTimeout, onRequestDelayed;
    std::function<void()> onAdShow, onAdClicked, onAdClosed; // A reward counts as a close, too.

protected:
    void enter(State state, AdFlowLogState code);
    void beginRequest(AdPreloadListener* listener);
    void reportDisplay();

    State _state = State::Inited;
    vestra::Watched<AdIntersitialShowListener> _interstitialListener;

private:
    void endRequest();
    void requestTimeOutCheckCallback();
    void beginShow();
    void giveUpShow();

    int64_t _loadedTime = 0;
    int64_t _requestTime = 0;
    bool isDisplayUnreported = false;
    vestra::Watched<AdPreloadListener> _preloadListener;
    vestra::Watched<AdVideoShowListener> _videoListener;
    std::function<void()> _videoRewardCallback, _videoClosedCallback;
    AdAdapterOnAdShowEvent _showEvent;
    tarvik::Timer requestTimeout, requestDelay, showTimeout;
};

// A banner can be on screen while the next one is loaded behind it, so its readiness does not follow from its state.
class AdAdapterBanner : public AdAdapter {
public:
    using AdAdapter::AdAdapter;

    bool isReady() override;
    bool isExpired() override;
    void releaseRes() override;

    void showBanner(AdBannerShowListener* listener) override;
    void visibleShow() override;
    void visibleHide() override;
    void pauseBanner() override;
    void resumeBanner() override;

    void sdkCallbackOnAdLoaded() override;
    void sdkCallbackOnAdLoadError(bool flag, const std::string& error) override;
    void sdkCallbackChangeLoadedState2Failed() override;
    void sdkCallbackOnAdShow() override;

private:
    vestra::Watched<AdBannerShowListener> _bannerListener;
    bool _hasLoadedBanner = false;
};

}
