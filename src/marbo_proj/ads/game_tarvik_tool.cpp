/*
 * Checks the game's ad requests against the `adsEnabled` switch, logs them and passes them to the
 * registered IAdService. setUp() takes the switches, connects the music, starts the SDK and loads
 * the counters. A video request runs from showVideoForPlayer() through tryShowVideoAD() to
 * showVideoAD(), and each layer wraps the reward callback with its own bookkeeping. If no video is
 * ready, a notice opens instead.
 */
#include "src/marbo_proj/ads/game_tarvik_tool.h"

#include "platform/base/singleton.h"
#include "src/audio/kiv_wise.h"
#include "src/debug/lib_debug.h"
#include "src/marbo_proj/ads/sdk_services.h"
#include "src/marbo_proj/features/features.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"
#include "src/tarvik_sdk/core/kiv_music.h"
#include "src/tarvik_sdk/core/tarvik_sdk.h"

#include <limits>

namespace z5 {

namespace {

void logAd(const std::string& event, const std::map<std::string, std::string>& details)
{
    zaroz::LibDebug::getInstance()->visualLog("Tarvik广告", event, details);
}

// Logs the outcome before the game reacts to it. The result is a callable even when `next` is
// empty, which IAdService::Outcome demands.
Done loggedOutcome(const char* event, const char* outcome, const std::string& page, Done next)
{
    return [=] {
        logAd(event, { { outcome, page } });
        callIfSet(next);
    };
}

}

// Mutes the music while an ad is shown. The game has no use for the SDK's other notices.
struct z5TarvikTool::SdkDelegates : TarvikDelegate, tarvik::KivMusicDelegate {
    void tarvikInterstitialAdCallback(std::string) override { }
    void tarvikInterstitialAdOpen() override { }
    void tarvikInterstitialAdClose() override { }

    void pauseGameMusic() override { KivWise::getInstance()->postEvent("muteBGM", true); }
    void resumeGameMusic() override { KivWise::getInstance()->postEvent("unmuteBGM", true); }
    // Only the background music setting counts here, not other sounds.
    bool isGameMuted() override { return !KivWise::getInstance()->isBGMEnable(); }
};

z5TarvikTool* z5TarvikTool::getInstance() { return os::singleton<z5TarvikTool>(); }

z5TarvikTool::z5TarvikTool() : delegates(std::make_unique<SdkDelegates>()) { }

// Defined here because the unique_ptr can delete SdkDelegates only where that type is complete.
z5TarvikTool::~z5TarvikTool() = default;

void z5TarvikTool::setUp(const z5TarvikParams& given)
{
    params = given;
    tarvik::KivMusic* music = tarvik::KivMusic::getInstance();
    // The music and the SDK get a plain pointer, while the tool stays the owner and must outlive
    // their use of it.
    music->delegate = delegates.get();
    TarvikSdk* sdk = TarvikSdk::getInstance();
    sdk->setLogMode(params.debugLog);
    feature<IAdService>().setOnResumePage("OnResume");
    sdk->init(delegates.get(), params.group, params.group);
    sdk->requestDeviceId();
    TarvikPlatform::setMultipleTouchEnabled(false);
    music->playWithOtherAppMusic = true;
    data.readData();
}

void z5TarvikTool::showBannerAD(bool noAds)
{
    if (!params.adsEnabled)
        return;
    logAd("Banner广告", { noAds ? std::pair("免广告状态", "不展示") : std::pair("非免广告状态", "展示") });
    // With `noAds` this hides a banner that may already be up, rather than just leaving it
    // unopened.
    feature<IAdService>().setBannerVisible(!noAds);
}

void z5TarvikTool::hideBannerAD()
{
    if (params.adsEnabled)
        feature<IAdService>().setBannerVisible(false);
}

void z5TarvikTool::showInterAD(const std::string& page, Done shown, Done notShown)
{
    if (!params.adsEnabled)
        return;
    feature<IAdService>().showInterstitial(
        page, loggedOutcome("插屏广告", "展示成功", page, shown), loggedOutcome("插屏广告", "展示失败", page, notShown));
}

bool z5TarvikTool::isHaveVideoAD(const std::string& page)
{
    if (!params.adsEnabled)
        return false;
    const bool isReady = feature<IAdService>().hasVideo(page);
    logAd("判断视频广告", { { isReady ? "有" : "无", page } });
    return isReady;
}

void z5TarvikTool::showVideoAD(const std::string& page, Done rewarded, Done failed)
{
    if (!params.adsEnabled)
        return;
    // Only the reward path touches the tool's counters, so only it is tied to the tool's lifetime.
    const auto countAndReward = lifetime.guard([this, page, rewarded] {
        // The video is counted before the caller's reward runs. With 4 videos stored, the total
        // becomes 5, is saved, and then goes to the log and to counter 21.
        const int total = data.triggerVideoADCount();
        logAd("视频广告", { { "展示成功", page }, { "customInt21", std::to_string(total) } });
        feature<IStatisticsService>().customInt(CustomInt::videosWatched, total);
        callIfSet(rewarded);
    });
    feature<IAdService>().showVideo(page, countAndReward, loggedOutcome("视频广告", "展示失败", page, failed));
}

void z5TarvikTool::tryShowVideoAD(const std::string& page, Done rewarded, Done failed, Done noVideo)
{
    if (!params.adsEnabled)
        return;
    if (isHaveVideoAD(page))
        return showVideoAD(page, std::move(rewarded), std::move(failed));
    // Here `noVideo` takes the place of `failed`, and it runs before the notice opens.
    callIfSet(noVideo);
    showNoADBanner();
}

void z5TarvikTool::showNoADBanner()
{
    // The script closes its own notice through this callback.
    hint = kivutils::ScriptScene::openOnce(
        hintParent.get(), "Z5P_广告模块_无广告提示.quendo", { { "移除广告加载提示", [this] { destoryNoADBanner(); } } });
    if (hint) // A level's windows have the same parent, and must not cover the notice.
        hint.node()->setLocalZOrder(std::numeric_limits<int>::max());
    hint.run("广告未加载提示");
}

void showVideoForPlayer(const std::string& page, Done rewarded, Done failed, Done noVideo)
{
    // The tool has already counted and reported the video when this runs. A failed or missing
    // video adds nothing to the daily tasks.
    const auto countAndReward = [rewarded] {
        feature<IActvityFeature>().sendEventForDailyTask(z5GameTaskEventID::videoWatched, 1);
        callIfSet(rewarded);
    };
    z5TarvikTool::getInstance()->tryShowVideoAD(page, countAndReward, std::move(failed), std::move(noVideo));
}

}
