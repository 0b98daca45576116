// Shows rewarded videos, and tells the game when the player has earned the reward.
#pragma once

#include "src/tarvik_sdk/ads/shows/show_part.h"

namespace ad {

class AdUtilsVideo : public FullScreenPart, private AdVideoShowListener {
public:
    using Callback = std::function<void()>;

    AdUtilsVideo() : FullScreenPart(AdShowType::Video) { }

    virtual bool hasVideo(const std::string& page); // Starts loading when there is none.

    // `onClose` ends every show, also one that failed or gave its reward. Each callback runs at most once and may be empty.
    // While a video is on screen, the call is ignored.
    virtual void showVideo(const std::string& page, Callback onReward, Callback onClose);
    void cancelVideoCallback() { _rewardCallback = _closeCallback = nullptr; }
    bool isShowing() const { return _isShowing; }

private:
    void setShowing(bool on);
    void endShow(vestra::Once<void()> callback);

    void onVideoAdShown(AdAdapter* unit) override;
    void onVideoAdClicked(AdAdapter*) override { bookClick(); }
    void onVideoAdRewardGot(AdAdapter* unit) override;
    void onVideoAdRewardCanceled(AdAdapter* unit) override;
    void onVideoAdClosed(AdAdapter* unit) override;

    vestra::Once<void()> _rewardCallback, _closeCallback;
};

class AdUtilsVideoDisabledProxy : public AdUtilsVideo {
public:
    bool hasVideo(const std::string&) override { return false; }
    void showVideo(const std::string& page, Callback onReward, Callback onClose) override;
};

}
