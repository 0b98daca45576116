#include "src/tarvik_sdk/start/mediation_service.h"

#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/house/house_ad_controllers.h"
#include "src/tarvik_sdk/ads/loading/ad_preloader.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/ads/units/factories.h"

namespace ad {

namespace {

class MediationService : public tarvik::AdService {
    using Text = const std::string&;
    static AdConfig& config() { return *AdConfig::getInstance(); }
    static AdUtils& utils() { return *AdUtils::shared(); }

    void addAdSearchPathByUserGroup(int userGroup) override { rules().addAdSearchPathByUserGroup(userGroup); }
    void initAdConfig() override
    {
        config().initAdConfig();
        AdTimeCountUtils::getInstance(); // It counts from its creation.
    }
    std::string getAdConfigFileName() override { return config().getAdConfigFileName(); }
    void checkAdConfigPackageName(Text package, Text file) override { AdConfig::checkAdConfigPackageName(package, file); }
    void indexUnits(const json11::Json& configuration) override { AdUtilsReader::indexUnits(configuration); }
    void setRefreshFacebook(bool on) override { utils().getBannerAdUtils()->setRefreshFacebook(on); }
    void startBeforeConsent() override { utils().initWithGDPRSkip(true); }

    void initGDPR() override { config().initGDPR(); }
    void autoCheckPrivacyBanner(int level) override { config().autoCheckPrivacyBanner(level); }
    bool shouldShowGDPR() override { return AdConfig::shouldShowGDPR(); }
    void manualShowGDPRBanner() override { AdConfig::manualShowGDPRBanner(); }
    void updateGDPRConsentCallBack() override { config().updateGDPRConsentCallBack(); }

    bool getAdShowing() override { return utils().getAdShowing(); }
    bool getAdShowingVideo() override { return utils().getAdShowingVideo(); }
    void setMuteAd(bool mute) override { utils().setMuteAd(mute); }
    void pauseBySDK() override { AdConditionGameResume::shared()->pauseBySDK(); }
    void onPause() override { utils().onPause(); }
    void onResume() override { utils().onResume(); }
    void pauseTimeCount() override { AdTimeCountUtils::getInstance()->onAppPause(); }
    void resumeTimeCount() override { AdTimeCountUtils::getInstance()->onAppResume(); }

    AdAdapterCallbacks* getAdapter(Text adId) override { return AdAdapterFactory::getInstance()->getAdapter(adId); }
    AdBidderCallbacks* getBidder(Text adId) override { return AdBidderFactory::getInstance()->getBidder(adId); }
    void nativeOnGotQueryInfo(Text key, Text token) override
    {
        AdServerBidPreloader::getInstance()->nativeOnGotQueryInfo(key, token);
    }
    void nativeOnGotQueryInfoFailed(Text key) override { AdServerBidPreloader::getInstance()->nativeOnGotQueryInfoFailed(key); }
    std::string getFormattedAdIds() override { return AppLovinPoolConfig::getInstance()->getFormattedAdIds(); }

    void firstRequestHouseAds(Text deviceId) override
    {
        TarvikAdController::getInstance()->firstRequestAdMap(deviceId);
        TarvikIconAdController::getInstance()->firstRequestAd(deviceId);
        TarvikTableViewAdController::getInstance()->firstRequestAd(deviceId);
    }
    bool hasHouseAd(Text placement) override { return TarvikAdController::getInstance()->isHasAd(placement); }

    Setup getSetup() override { return { config()._mediation, config()._nowAdStrategyStr, config()._useSpecialBind }; }
    std::string getOtherIdx(int showType) override
    {
        const AdPreloader* preloader = AdPreloader::shared(static_cast<AdShowType>(showType));
        return preloader ? preloader->getOtherIdx() : "__" + std::to_string(floors().getSessionNum());
    }
    bool isNewSession() override { return floors().isNewSession(); }

    void clearAdShowing() override
    {
        utils().setAdShowing(false);
        utils().setAdShowingVideo(false);
    }
    void checkBannerAtLevelStart() override
    {
        if (!utils().getBannerAdUtils()->isRefreshFacebook())
            utils().getBannerAdUtils()->onLevelStartCheckIsShowOnlyInLevelReady();
    }
    void setLevelStartTime() override { AdTimeCountUtils::getInstance()->setLevelStartTime(); }
    void preloadAllAdWithPageCheckFalse() override { utils().preloadAllAdWithPageCheckFalse(); }
    void countLevelStartTime() override { AdTimeCountUtils::getInstance()->countLevelStartTime(); }
};

}

std::unique_ptr<tarvik::AdService> createMediationService() { return std::make_unique<MediationService>(); }

}
