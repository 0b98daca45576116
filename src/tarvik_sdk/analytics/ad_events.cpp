// The analytics front's events about ads.
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/analytics/ad_flow_log.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/services.h"

namespace kivAnalytics {

using ad::AdFlowLogHandle;

void KivGoogleAnalytics::onAdShouldShow(ANA_AD_TYPE kind, Text timing, int level)
{
    // The enum goes out as its number, so renumbering its values would change the meaning of the
    // reports.
    addOtherEventInfoAndSend(
        ANA_kAdShouldShow, { { "ad_type", static_cast<int>(kind) }, { "timing", timing }, { "level", level } });
}

void KivGoogleAnalytics::onInternetOKShouldShowAd(Text page)
{
    // The page is sent under the key "ad_id".
    addOtherEventInfoAndSend(ANA_kAdShouldShowNetOk, { { "ad_id", page } });
}

// Reports a display together with the trace of the steps that led to it. The ad type decides which
// trace is used, through its show type.
void KivGoogleAnalytics::onAdShow(Text adKey, float price, ad::AdType adType, Text platform, Text timing, Text networkInfo)
{
    Properties properties {
        { "ad_id", adKey },
        { "ecpm", tarvik::thousandths(price) },
        { "ad_type", static_cast<int>(adType) },
        { "ad_platform", platform },
        { "timing", timing },
        { "network_info", networkInfo },
        { "ad_show_days", std::to_string(ad::worth().queryAdShowDays()) },
    };
    adLogIndex.add();
    // Adds the trace as flow_0, flow_1 and so on, and must run before the properties are moved
    // away below. The final true clears the trace, so that the next display starts a new one.
    AdFlowLogHandle::share(ad::getAdShowTypeByAdType(adType))->getAdFlowInfo(properties, AdFlowLogHandle::mostTexts, true);
    addOtherEventInfoAndSend(ANA_kAdShow, std::move(properties));
}

// Reports a show that failed, with the session flag and index that the ads service holds for this
// show type.
void KivGoogleAnalytics::onAdShowFailed(ad::AdShowType showType, Text failType)
{
    Properties properties {
        { "ad_show_type", ad::getAdshowTypeString(showType) },
        { "fail_type", failType },
        { "session_changed", tarvik::services().ads->isNewSession() },
        { "other_idx", tarvik::services().ads->getOtherIdx(static_cast<int>(showType)) },
    };
    // The final false keeps the trace: the steps before a failure also appear in the next report
    // for this show type.
    AdFlowLogHandle::share(showType)->getAdFlowInfo(properties, AdFlowLogHandle::mostTexts, false);
    // Sent as a custom event under a literal name, and not through addOtherEventInfoAndSend as the
    // other events here are.
    _onKivANACustomEvent("AdShowFail", properties);
}

void KivGoogleAnalytics::onAdClicked(Text adKey) { addOtherEventInfoAndSend(ANA_kAdClick, { { "ad_id", adKey } }); }

void KivGoogleAnalytics::onBannerShowOrRefresh(Text adKey, float ecpm, int showingTime, int oldTime, int nowTime)
{
    // The ecpm is sent as it came, whereas onAdShow passes its price through tarvik::thousandths
    // first.
    addOtherEventInfoAndSend(ANA_kOnBannerShowOrRefresh,
        { { "ad_id", adKey }, { "ecpm", ecpm }, { "showing_time", showingTime }, { "showing_oldtime", oldTime },
            { "showing_nowtime", nowTime } });
}

void KivGoogleAnalytics::onFacebookBannerBid(int oldTime, int lastLevelTime)
{
    addOtherEventInfoAndSend(ANA_kOnFacebookBannerBid, { { "old_time", oldTime }, { "last_lvl_time", lastLevelTime } });
}

void KivGoogleAnalytics::onAdRequestEnd(const TextProperties& requestInfo)
{
    // Copies the texts into JSON properties, because the caller's map is const and the country
    // still has to be added.
    Properties properties(requestInfo.begin(), requestInfo.end());
    // Written after the copy, so it replaces a "country" that the request info may already hold.
    properties["country"] = ad::worth().country();
    addOtherEventInfoAndSend(ANA_kKivAdRequestEnd, std::move(properties));
}

void KivGoogleAnalytics::onGoogbigRequest(Properties properties)
{
    // The properties were taken by value, so they can be moved on without touching the caller's
    // set.
    addOtherEventInfoAndSend(ANA_kGBidKivServerRequest, std::move(properties));
}

void KivGoogleAnalytics::onGoogbigResponse(Properties properties)
{
    addOtherEventInfoAndSend(ANA_kGBidKivServerResponse, std::move(properties));
}

// --- House ads --------------------------------------------------------------------------------------------------------

void KivGoogleAnalytics::onGetInternalAdConfig(Text type, Text adId)
{
    // The type arrives as text and is sent as a number, the same way in the other house ad events
    // that have a type.
    addOtherEventInfoAndSend(ANA_kInternalAdConfig, { { "type", kivcore::leadingInt(type) }, { "ad_id", adId } });
}

void KivGoogleAnalytics::onDownloadInternalAd(Text type, Text adId)
{
    addOtherEventInfoAndSend(ANA_kInternalAdDownload, { { "type", kivcore::leadingInt(type) }, { "ad_id", adId } });
}

void KivGoogleAnalytics::onMapInternalAdShow(Text adId) { addOtherEventInfoAndSend(ANA_kMapIconShow, { { "ad_id", adId } }); }

void KivGoogleAnalytics::onLevelOverInternalAdTableShow(Text adId)
{
    addOtherEventInfoAndSend(ANA_kLevelOverIconTableShow, { { "ad_id", adId } });
}

void KivGoogleAnalytics::onInternalAdInterstitialShow(Text type, Text adId, int result)
{
    // The result is passed through as the caller gave it; no meaning is attached to its values
    // here.
    addOtherEventInfoAndSend(
        ANA_kInternalAdInterstitialShow, { { "type", kivcore::leadingInt(type) }, { "ad_id", adId }, { "result", result } });
}

}
