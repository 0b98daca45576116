// Lets a network bid for a show: it asks for a price, and loads its unit only when that price has won the auction.
#pragma once

#include "src/tarvik_sdk/ads/units/ad_adapter.h"

namespace ad {

enum class AdBidderState {
    INIT = 1,
    REQUETING_PRICE,
    PRICE_READY,
    AUCTION_WIN,
    AUCTION_LOSS,
    PRELOADING_AD,
    AD_READY,
    PRELOAD_ERROR,
    REQUEST_PRICE_ERROR,
    HANG_UP, // The network did not answer in time, and is left alone for a while.
};

class AdBidder : public AdBidderCallbacks,
                 protected AdPreloadListener,
                 private AdIntersitialShowListener,
                 private AdVideoShowListener,
                 private AdBannerShowListener {
public:
    using enum AdBidderState;

    explicit AdBidder(AdAdapter& adapter) : _adapter(adapter) { }

    AdShowType getAdShowType() const { return _adapter.getAdShowType(); }
    const std::string& getPlatform() const { return _adapter._platform; }
    std::string getStateString() const;
    bool isStoppedByRules() const { return rules().stopPreload(getAdShowType(), _adapter._adType, _adapter._adKey); }

    // --- The price. The callback is dropped when no request can be made now -------------------------------------------
    virtual bool isCanRequestPrice() const { return isIdle(); }
    void requestPrice(std::function<void()> callback);
    void nativeCallbackOnPriceReady(float price) override;
    void nativeCallbackOnPriceError(const std::string& error) override;
    void nativeCallbackOnGotEncryptCPM(const std::string& encodedPrice) override;
    virtual float getConvertedPrice() const { return _price; }

    // --- The auction --------------------------------------------------------------------------------------------------
    virtual void auctionWin(float secondPrice) { _auctionPrice = secondPrice; } // The network hears of it at the show.
    void auctionLoss(float winningPrice);
    virtual void preloadAd(AdPreloadListener* listener);

    // --- Showing ------------------------------------------------------------------------------------------------------
    bool isCanShow() const { return _state == AD_READY && !_adapter.isExpired(); }
    void showAd(AdIntersitialShowListener* listener);
    void showVideo(AdVideoShowListener* listener);
    void showBanner(AdBannerShowListener* listener);

    AdAdapter& _adapter;
    AdBidderState _state = INIT;
    float _price = 0; // 0 when the answer was refused, failed or never came.
    float _lastPrice = 0; // As the network gave it.
    float _statisticPrice = 0;
    std::string _encryptCpm;
    bool _isNotRefreshing = false;

protected:
    bool isIdle() const;
    void setStatisticPrice(float price);
    AdPreloadListener* beginPreload(AdPreloadListener* listener, float seconds); // Gives the listener for the unit.
    void sendTestEvent(const std::string& name) const;
    virtual void sendWinNotice();
    virtual void sendLossNotice();

    float _auctionPrice = 0; // The price that this bid won or lost against.

private:
    void notifyWin();
    void logPriceRequestTime(bool hasPrice) const;
    void finishPriceRequest(AdBidderState result);
    void handleLoadCallBack(AdBidderState result);
    void hangUp(AdFlowLogState code);
    bool takeAnswer(AdBidderState result, AdFlowLogState codeWhenLate);
    void _sendRequestTime(bool success) const;

    void onLoadSuccess(AdAdapter*) override { handleLoadCallBack(AD_READY); }
    void onLoadFail(AdAdapter*) override { handleLoadCallBack(PRELOAD_ERROR); }
    void onExpired(AdAdapter*) override { _state = INIT; }

    // Whatever the unit reports of a show frees the bidder, and is passed on.
    template <typename Listener, typename Method, typename Argument>
    void passOn(const vestra::Watched<Listener>& listener, Method method, const Argument& argument)
    {
        _state = AdBidderState::INIT;
        if (listener)
            (listener.get()->*method)(argument);
    }
    void onIntersitialAdShown(AdAdapter* unit) override;
    void onIntersitialAdShowFailed(const std::string& reason) override;
    void onIntersitialAdClosed(AdAdapter* unit) override;
    void onIntersitialAdClicked(AdAdapter* unit) override;
    void onVideoAdShown(AdAdapter* unit) override;
    void onVideoAdRewardGot(AdAdapter* unit) override;
    void onVideoAdRewardCanceled(AdAdapter* unit) override;
    void onVideoAdClosed(AdAdapter* unit) override;
    void onVideoAdClicked(AdAdapter* unit) override;
    void onBannerAdShown(AdAdapter* unit) override;

    int64_t _requestPriceTime = 0;
    std::function<void()> _requestPriceCallback;
    vestra::Watched<AdPreloadListener> _preloadListener;
    vestra::Watched<AdIntersitialShowListener> _interstitialListener;
    vestra::Watched<AdVideoShowListener> _videoListener;
    vestra::Watched<AdBannerShowListener> _bannerListener;
    tarvik::Timer priceTimeout, preloadTimeout, release;
};

}
