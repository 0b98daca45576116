/*
 * Decides whether and when ads may run, turns the server's JSON into settings for the banner,
 * interstitial and video parts, and passes pause and resume on to them. Callers go through
 * shared(), which picks the real object or a proxy without ads. The start needs consent, may wait
 * on a first launch, and then runs once through initAdUitls and readConfiguration. Preloading,
 * model reloads and the resume ad stay off until _isInitialized is set at the end of that path.
 */
#include "src/tarvik_sdk/ads/ad_utils.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/engine/file/user_defaults.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/ad_timing.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/bridge/ad_platform_utils.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/config/tarvik_server_config.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace ad {

using json11::Json;

namespace {

constexpr char systemEnabledKey[] = "adutils_isase_2938";
constexpr int facebookNetwork = 9;

AdUtils* realUtils() { return os::singleton<AdUtils>(); }

// Stands in while ads are off. Calls that change the switch, the consent or the configuration go
// to the real object, so ads can be turned on again with nothing lost. Start, pause and resume do
// nothing here, hence _isInitialized stays false and the non-virtual methods that test it return
// at once.
class AdUtilsDisabledProxy : public AdUtils {
public:
    AdUtilsDisabledProxy()
    {
        // The base class has already built the working parts, which these assignments destroy and
        // replace.
        _videoUtils = std::make_unique<AdUtilsVideoDisabledProxy>();
        _interstitialUtils = std::make_unique<AdUtilsInterstitialDisabledProxy>();
        _bannerUtils = std::make_unique<AdUtilsBannerDisabledProxy>();
    }

    void enableAdSystem(bool persist) override { realUtils()->enableAdSystem(persist); }
    void disableAdSystem(bool persist) override { realUtils()->disableAdSystem(persist); }
    void remoteConfigUpdateCompleted() override { realUtils()->remoteConfigUpdateCompleted(); }
    void passGDPRCheck() override { realUtils()->passGDPRCheck(); }
    void initWithGDPRSkip(bool) override { }
    void onPause() override { }
    void onResume() override { }
    void setMuteAd(bool) override { }
    float getAvgPriceOfAdShow(AdShowType, int) override { return -1; }
};

// Tests presence only: a key with a null value passes, while an `object` that is not a JSON object
// has no items and fails.
bool requireEntry(const Json& object, const char* key, const char* message)
{
    const bool isThere = object.object_items().contains(key);
    SDK_ASSERT(isThere, message, AssertLevel::Dialog);
    return isThere;
}

void _initPlatformAppId(const Json& networks)
{
    for (const Json& network : networks.array_items()) {
        if (!network["p"].is_number() || !network["aid"].is_string()) {
            SDK_ASSERT(false, "没有platform配置");
            continue;
        }
        const int number = network["p"].int_value();
        const std::string& appId = network["aid"].string_value();
        if (network["extra"].is_string())
            AdPlatformUtils::callNativePlatformAdapters(number, appId, network["extra"].string_value());
        else
            AdPlatformUtils::callNativePlatformAdapters(number, appId);
        if (number == facebookNetwork)
            AdConfig::getInstance()->_facebookAppId = appId;
    }
}

}

AdUtils* AdUtils::shared() { return realUtils()->_isAdSystemEnabled ? realUtils() : os::singleton<AdUtilsDisabledProxy>(); }

AdUtils::AdUtils() : _isAdSystemEnabled(vestra::UserDefaults::getInstance()->getBoolForKey(systemEnabledKey, true)) { }

// --- Start ------------------------------------------------------------------------------------------------------------

void AdUtils::initWithGDPRSkip(bool skip)
{
    constexpr float secondsForRemoteConfig = 15;
    // The exchange has to come last: it marks the start as used, and a call that arrives before
    // consent would otherwise block the later one.
    if (!TarvikAppConfig::getInstance()->isUseAdSdk() || !(skip || _isGDPRPassed) || std::exchange(_isInitStarted, true))
        return;
    if (TarvikFile::getInstance()->isFirstLaunchGame() && AdConfig::getInstance()->_isDynamic)
        delayedStart.after(secondsForRemoteConfig, [this] { initAdUitls(); });
    else
        initAdUitls();
}

void AdUtils::passGDPRCheck()
{
    // Recorded even while ads are off, so that enableAdSystem can start the system later.
    _isGDPRPassed = true;
    if (_isAdSystemEnabled)
        init();
}

void AdUtils::enableAdSystem(bool persist)
{
    _isAdSystemEnabled = true;
    if (persist)
        vestra::UserDefaults::getInstance()->setBoolForKey(systemEnabledKey, true);
    init();
}

void AdUtils::disableAdSystem(bool persist)
{
    _isAdSystemEnabled = false;
    if (persist)
        vestra::UserDefaults::getInstance()->setBoolForKey(systemEnabledKey, false);
}

void AdUtils::remoteConfigUpdateCompleted()
{
    if (!_isAdSystemEnabled)
        return;
    if (!_isInitialized)
        return init();
    const AdConfig& config = *AdConfig::getInstance();
    const bool usesModel = config._isDynamic && config._dyPricingAlgorithm == AdStrategyType::ReleaseCandidate;
    if (usesModel && floors().getModelCurVersion() < floors().getModelConfigVersion())
        reloadModel();
}

void AdUtils::reloadModel()
{
    if (!_isInitialized)
        return;
    for (ShowPart* part : parts())
        part->reloadModel();
    floors().updateModelCurVersion();
}

bool AdUtils::compareWithMinVersion(const std::string& version, const std::string& minimum)
{
    const auto given = kivcore::split(version, "."), least = kivcore::split(minimum, ".");
    for (size_t i = 0; !version.empty() && i < given.size(); ++i) {
        const int part = kivcore::leadingInt(given[i]), leastPart = i < least.size() ? kivcore::leadingInt(least[i]) : 0;
        if (part != leastPart)
            return part > leastPart;
    }
    return true;
}

void AdUtils::initAdUitls()
{
    AdConfig::getInstance()->reloadAdConfig();
    TarvikServerConfig::getInstance()->reloadConfig();
    worth().refreshOnAdStrategyChanged();
    const Json document = TarvikServerConfig::getInstance()->getJsonServerConfig();
    if (!document.is_object())
        return SDK_ASSERT(false, "广告配置为空", AssertLevel::Dialog);
    const Json& version = document["version"];
    // A version that is too low is reported, but no return follows as it does for a missing
    // document.
    SDK_ASSERT(version.is_string() && compareWithMinVersion(version.string_value(), "10.0.0"),
        "ad.json 配置文件version低于最低版本号", AssertLevel::Dialog);

    const bool isDynamic = AdConfig::getInstance()->_isDynamic;
    if (isDynamic)
        floors().initConfigFile();
    if (!readConfiguration(document["ad"]))
        return;
    AdServerBidPreloader::getInstance()->startRequest();
    if (isDynamic)
        floors().dropConfigCache();
    // Set last, so a failed readConfiguration leaves it false and the methods that test it stay
    // idle.
    _isInitialized = true;
}

// Stops at the first missing section, and sections read before it stay applied. The global one
// must come before the banners, whose init takes the refresh interval read there.
bool AdUtils::readConfiguration(const Json& root)
{
    if (!requireEntry(root, "platform_ids", "没有platform配置"))
        return false;
    _initPlatformAppId(root["platform_ids"]);
    if (!requireEntry(root, "global", "没有全局配置信息"))
        return false;
    _readGlobalConfig(root["global"]);
    if (!requireEntry(root, "banners", "没有Banner配置"))
        return false;
    _bannerUtils->init(root["banners"], _bannerRefreshInterval);
    if (!requireEntry(root, "interstitials", "没有插屏配置"))
        return false;
    _interstitialUtils->init(root["interstitials"]);
    if (!requireEntry(root, "videos", "没有奖励视频配置"))
        return false;
    _videoUtils->init(root["videos"]);
    return true;
}

void AdUtils::_readGlobalConfig(const Json& global)
{
    // A missing gap or interval is reported and keeps its default, 5 or 50.
    if (requireEntry(global, "showGap", "没有插屏展示间隔配置"))
        _showGap = global["showGap"].int_value();
    if (requireEntry(global, "bci", "没有banner刷新间隔配置"))
        _bannerRefreshInterval = global["bci"].int_value();
    _adAnyBlockGap = global["adAnyBlockGap"].int_value();

    // An absent entry or "parallel" leaves the Parallel default; an unknown word is reported and
    // leaves it too.
    const Json& kind = global["preload_type"];
    if (kind == "serial")
        _preloaderType = PreloaderType::Serial;
    else if (kind == "parallel_and_auction_by_admob")
        _preloaderType = PreloaderType::AuctionByAdmob;
    else
        SDK_ASSERT(kind.is_null() || kind == "parallel", "不存在的preload_type");
}

// --- Ads --------------------------------------------------------------------------------------------------------------

ShowPart* AdUtils::getPart(AdShowType showType) const
{
    // The enum values serve as positions in parts(): Video is 2, the third entry, while Unknown is
    // 999 and falls outside.
    const auto index = static_cast<size_t>(showType);
    return index < parts().size() ? parts()[index] : nullptr;
}

void AdUtils::preloadAllAdWithPageCheckFalse()
{
    if (!_isInitialized)
        return;
    for (ShowPart* part : parts())
        part->preloadAllAdWithPageCheckFalse();
}

float AdUtils::getAvgPriceOfAdShow(AdShowType showType, int count) { return worth().getAvgPriceOfAdShow(showType, count); }

float AdUtils::getCurrentMaxReadyPrice(AdShowType showType, const std::string& page) const
{
    const ShowPart* part = getPart(showType);
    // Banners ignore the `page` argument and use their one page name. -1 stands for a show type
    // without a part.
    return part ? part->getMaxReadyPrice(showType == AdShowType::Banner ? AdUtilsBanner::pageName : page) : -1;
}

void AdUtils::setMuteAd(bool mute) { AdPlatformUtils::setMuteAd(mute); }

// --- Background and foreground ----------------------------------------------------------------------------------------

void AdUtils::onPause()
{
    AdConditionGameResume::shared()->setOnPauseState(true);
    floors().onPause();
    worth().onPause();
    for (ShowPart* part : parts())
        part->onPause();
}

void AdUtils::onResume()
{
    // This comes first, so isResumeCanShow is asked before the condition object gets its own
    // onResume.
    onEnterForeground();
    AdConditionGameResume::shared()->onResume();
}

void AdUtils::onEnterForeground()
{
    _isAdShowing = _isAdShowingVideo = false;
    floors().onResume();
    AdConditionGameResume& resume = *AdConditionGameResume::shared();
    // Without a recorded pause there is nothing to resume, which keeps a repeated call from
    // offering a second ad.
    if (!resume.getOnPauseState())
        return;
    resume.setOnPauseState(false);
    worth().onResume();
    if (!_isResumeAdSuppressed && _isInitialized && resume.isResumeCanShow())
        offerResumeAd();
}

void AdUtils::offerResumeAd()
{
    constexpr float delay = 0.3F;
    constexpr int latestSecond = 4; // Later than this, the game has been paused again meanwhile.
    resumeAd.after(delay, [this, resumedAt = os::clock::wholeSeconds()] {
        // Whole seconds are compared: after a resume at 100, a callback at 104 still shows the ad
        // and one at 105 does not.
        if (os::clock::wholeSeconds() - resumedAt > latestSecond)
            return;
        // A custom handler replaces the interstitial and gets the page by reference, so what it
        // writes there is kept for later resumes.
        if (_customOnResume)
            _customOnResume(_onResumePage);
        else
            _interstitialUtils->show(_onResumePage, [] {});
    });
}

}
