/*
 * Hands the game's ad requests to the SDK's utilities for banners, interstitials and videos, and
 * keeps no state of its own. Interstitial outcomes go straight through, while the two reports of a
 * video are folded into one.
 */
#include "src/marbo_proj/ads/ad_service.h"

#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/house/ad_layer_controller.h"

namespace z5 {

void IAdService::setOnResumePage(const std::string& page)
{
    ad::AdUtils::shared()->setOnResumePage(page);
    ad::AdUtils::shared()->_isResumeAdSuppressed = true;
}

void IAdService::setBannerVisible(bool visible)
{
    ad::AdUtilsBanner& banner = *ad::AdUtils::shared()->getBannerAdUtils();
    visible ? banner.visibleShow() : banner.visibleHide();
}

void IAdService::showInterstitial(const std::string& page, Outcome shown, Outcome notShown)
{
    ad::AdUtils::shared()->getInterstitialUtils()->show(page, std::move(shown), std::move(notShown));
}

bool IAdService::isHouseAdShowing() { return KivAdLayerController::getInstance()->isOpenOrOpening(); }

bool IAdService::hasVideo(const std::string& page) { return ad::AdUtils::shared()->getVideoUtils()->hasVideo(page); }

// The SDK reports every video as closed, even after it has reported the reward. Only the first report decides the outcome.
void IAdService::showVideo(const std::string& page, Outcome rewarded, Outcome failed)
{
    ad::AdUtilsVideo& videos = *ad::AdUtils::shared()->getVideoUtils();
    // The new request fails at once, so the video on screen keeps its own callbacks.
    if (videos.isShowing())
        return failed();
    // The outcomes are copied in, as the reports may come after this function has returned. A
    // close with no reward before it is the first report, so it ends in `failed`.
    const vestra::Once<void(bool)> end = [=](bool isRewarded) { isRewarded ? rewarded() : failed(); };
    videos.showVideo(
        page, [end] { end(true); }, [end] { end(false); });
}

}
