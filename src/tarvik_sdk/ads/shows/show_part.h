// What the banner, interstitial and video parts have in common: their section of the configuration, and its loading.
#pragma once

#include "src/tarvik_sdk/ads/loading/ad_preloader.h"
#include "src/tarvik_sdk/ads/loading/ad_utils_reader.h"

namespace ad {

class ShowPart {
public:
    explicit ShowPart(AdShowType showType) : showType(showType) { }
    virtual ~ShowPart() = default;

    void init(const json11::Json& configuration);

    const std::vector<AdPoolItem>& getAllPoolMap() const { return section.poolItems; }
    float getMaxReadyPrice(const std::string& page) const; // -1 for an unknown page.
    AdAuction* getAuction() const { return _auction.get(); }
    AdPreloader* getPreloader() const { return _preloader.get(); }

    void preloadAllAdWithPageCheckFalse(); // Loads while the player is below the level of every page.
    void reloadModel();
    void onPause();

protected:
    const AdPage* findPage(const std::string& name) const;
    bool isStoppedByRules() const { return rules().adShowTypeStopShow(showType) || rules().stopsAllPreloads(showType); }
    void reportFailure(const std::string& failType) const { reports().onAdShowFailed(showType, failType); }
    void reportNoAd() const; // Tells the analytics whether the network is to blame, and the bid server.

    const AdShowType showType;
    AdSection section;
    std::unique_ptr<AdAuction> _auction;
    std::unique_ptr<AdPreloader> _preloader;
};

// The bookkeeping around an ad that covers the game.
class FullScreenPart : public ShowPart {
public:
    using ShowPart::ShowPart;
    std::string getCurrentShowingPageName() const { return _currentPage ? _currentPage->name : "Unknown"; }

protected:
    void bookShown(const AdAdapter& unit);
    void bookClick();
    static bool wasClickValid(); // Whether the player stayed away for a while after the click.
    static void handBackToGame();

    const AdPage* _currentPage = nullptr; // Kept after the show.
    const AdAdapter* currentUnit = nullptr; // What any other unit reports belongs to an earlier show.
    bool _isShowing = false;
};

}
