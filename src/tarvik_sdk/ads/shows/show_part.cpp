/*
 * Loads one ad type's part of the configuration and does the bookkeeping that full-screen ads
 * share. Setup reads the section, then builds the auction and the preloader on it and starts the
 * first load. For full-screen ads, a stopwatch is reset when the ad appears, started by a click
 * and read when the ad ends, which decides whether the click counts as valid.
 */
#include "src/tarvik_sdk/ads/shows/show_part.h"

#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/core/kiv_music.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

namespace ad {

namespace {

constexpr char clickTimer[] = "StatisticsAdClickedTimeSec";

}

// The order matters: the auction and the preloader are built from the section, and the preloader
// is given the auction. The members are declared in the same order, so the preloader is destroyed
// before the auction.
void ShowPart::init(const json11::Json& configuration)
{
    section = AdUtilsReader::read(showType, configuration);
    _auction = std::make_unique<AdAuction>(showType, section.pools, section.bidders);
    _preloader
        = AdPreloader::create(AdUtils::shared()->getAdPreloaderType(), showType, *_auction, section.pools, section.bidders);
    _preloader->firstPreloadAllPool();
}

float ShowPart::getMaxReadyPrice(const std::string& name) const
{
    const AdPage* page = findPage(name);
    return page ? page->getMaxPriceBiddable().getRealPrice() : -1;
}

void ShowPart::preloadAllAdWithPageCheckFalse()
{
    // With a lowest page level of 5, a player whose highest level is 4 gets a load, one at 5 does
    // not. Before `init` there is no preloader.
    if (!_preloader || TarvikUserData::getMaxLevel() >= section.minPageLevel)
        return;
    _preloader->preloadAllAd();
    _preloader->sendBeforeLevelEndAdRequest();
}

void ShowPart::reloadModel()
{
    for (const auto& [name, pool] : section.pools)
        pool->preloader.reloadModel();
}

void ShowPart::onPause()
{
    if (_preloader)
        _preloader->sendOnPauseEvent();
}

const AdPage* ShowPart::findPage(const std::string& name) const
{
    const auto found = section.pages.find(name);
    // The pointer leads into `section`, so it has to be looked up again after another `init`.
    return found == section.pages.end() ? nullptr : &found->second;
}

void ShowPart::reportNoAd() const
{
    reportFailure(TarvikPlatform::isNetworkAvailable() ? "no_loaded" : "no_network");
    AdServerBidPreloader::getInstance()->notifyAdShowFailed(showType);
}

// The caller must have set `_currentPage`, which is used here without a null check.
void FullScreenPart::bookShown(const AdAdapter& unit)
{
    worth().sendAdPositionShow(_currentPage->name);
    // Keeps a click on an earlier ad from counting for this one.
    tarvik::Stopwatches::getInstance()->reset(clickTimer);
    TarvikFile::getInstance()->addTotalAdShowNum();
    reports().hasDisplayPlacement(_currentPage->name, unit._adType == AdType_Native_Tarvik, unit._adKey);
    if (TarvikDelegate* game = TarvikSdk::getInstance()->getTarvikDelegate())
        game->tarvikInterstitialAdOpen();
    AdServerBidPreloader::getInstance()->notifyAdShow(showType);
    tarvik::KivMusic::getInstance()->onAdShowStart();
}

void FullScreenPart::bookClick()
{
    worth().sendAdVipUser();
    TarvikFile* file = TarvikFile::getInstance();
    file->setLevelAdClick(file->getCurLevel(), file->getLevelAdClick(file->getCurLevel()) + 1);
    tarvik::Stopwatches::getInstance()->start(clickTimer);
    reports().clickPlacement(getCurrentShowingPageName());
}

bool FullScreenPart::wasClickValid()
{
    constexpr int leastSeconds = 5;
    // A click 6 seconds before the end is valid, one 4 seconds before is not. A failed check
    // leaves the stopwatch alone, so a video's close can still pass after its reward came too
    // early.
    const bool isValid = tarvik::Stopwatches::getInstance()->seconds(clickTimer) >= leastSeconds;
    if (isValid) // It counts once, although a video ends twice: with its reward, and when it is closed.
        tarvik::Stopwatches::getInstance()->reset(clickTimer);
    return isValid;
}

void FullScreenPart::handBackToGame()
{
    if (TarvikDelegate* game = TarvikSdk::getInstance()->getTarvikDelegate())
        game->tarvikInterstitialAdClose();
    tarvik::KivMusic::getInstance()->onAdShowClosed();
}

}
