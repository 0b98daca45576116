// The banner. It appears as soon as one is loaded and is replaced from time to time. It is on screen only while the game
// wants it and no full-screen ad is in its way.
#pragma once

#include "src/tarvik_sdk/ads/shows/show_part.h"

namespace ad {

class AdUtilsBanner : public ShowPart, private AdBannerShowListener {
public:
    static constexpr char pageName[] = "banner";

    AdUtilsBanner() : ShowPart(AdShowType::Banner) { }
    void init(const json11::Json& configuration, int refreshSeconds);
    void setRefreshFacebook(bool refresh);
    bool isRefreshFacebook() const { return _isRefreshFacebook; }
    int getBannerRefreshTime() const { return _bannerRefreshTime; }

    // --- The game's wish, and the ad system's permission --------------------------------------------------------------
    void visibleShow();
    void visibleHide();
    void _setShow();
    void _setHide();
    virtual bool isBannerVisible() const { return _isWantVisible && _isShowAllowed; }

    void onBannerAdReadyToShow(); // A preload pass has ended.

    // --- A banner that is set aside until the next level starts -------------------------------------------------------
    void _pauseBanner();
    void _resumeBanner(); // In place of the one on screen.
    void onLevelStartCheckIsShowOnlyInLevelReady();

private:
    bool areGatesOpen() const;
    void _sendOnAdShouldShow() const;
    void showFirstBanner();
    void _showBanner(const AdBiddable& best);
    void _scheduleAutoRefresh(int seconds);
    void refresh();
    void _hideLastBanner() const;
    void _levelChangeToSchedule();
    void onBannerAdShown(AdAdapter* unit) override;

    const AdPage* _page = nullptr;
    AdAdapter* _currentBanner = nullptr;
    AdAdapter* _pausedBanner = nullptr;
    int _bannerRefreshTime = 50;
    bool _isWantVisible = true;
    bool _isShowAllowed = true;
    bool _isFirstShowPending = true;
    bool _isRefreshFacebook = false;
    tarvik::Timer refreshTimer { "adutils_banner_auto_check_refresh" };
};

// Stands in while the ad system is switched off. It is never configured, so it has no banner to show or hide.
class AdUtilsBannerDisabledProxy : public AdUtilsBanner {
public:
    bool isBannerVisible() const override { return false; }
};

}
