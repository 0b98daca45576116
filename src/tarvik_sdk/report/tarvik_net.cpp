/*
 * Gives the shared ReportClient its table of server requests, and adds a file download whose
 * progress and end reach the caller through one callback, as text.
 */
#include "src/tarvik_sdk/report/tarvik_net.h"

#include "platform/base/singleton.h"

#include <fmt/core.h>

using tarvik::Endpoint;

namespace {

// An act number counts only within its gateway: 105 occurs under both house-ads and ad-account.
// HouseAdShown and HouseAdClicked have equal paths, and so do LevelEvents and LevelReplay, so the
// path alone does not tell them apart.
constexpr Endpoint sdkEndpoints[] = {
    { NET_ACT::HouseAdList, "house_ads", "/house-ads/gateway.php?act=106&data=", Endpoint::StatusTested },
    { NET_ACT::HouseAdShown, "house_ads", "/house-ads/gateway.php?act=105&data=", Endpoint::StatusTested },
    { NET_ACT::HouseAdClicked, "house_ads", "/house-ads/gateway.php?act=105&data=", Endpoint::StatusTested },
    { NET_ACT::HouseAdTracking, "ad_tracking", "/ad-tracking/push/tracking.php?", Endpoint::StatusTested },
    { NET_ACT::UserInfo, "report", "/report/gateway.php?act=501&data=" },
    { NET_ACT::GameOut, "report", "/report/gateway.php?act=502&data=" },
    { NET_ACT::PlayLevel, "report", "/report/gateway.php?act=503&data=" },
    { NET_ACT::SdkConfig, "ad_account", "/ad-account/gateway.php?act=105&data=" },
    { NET_ACT::AdPosition, "report", "/report/testAdPos.php?" },
    { NET_ACT::AdPositionDay, "report", "/report/testAdPosDay.php?" },
    { NET_ACT::LevelEventsByGet, "level_statistics", "/level-statistics/gateway.php?act=203&data=[" },
    { NET_ACT::LevelEvents, "level_statistics", "/level-statistics/gateway.php" },
    { NET_ACT::LevelReplay, "level_statistics", "/level-statistics/gateway.php" },
    { NET_ACT::AdVipUser, "report", "/report/gateway.php?act=301&data=" },
    { NET_ACT::ServerDate, "retention", "/retention/gateway.php?act=303&data=1&test=1" },
    { NET_ACT::DailyRetention, "retention", "/retention/gateway.php?act=305&data=[" },
    { NET_ACT::RetentionByGet, "retention", "/retention/gateway.php?act=304&data=", Endpoint::StatusTested },
    { NET_ACT::Retention, "retention", "/retention/gateway.php" },
};

}

TarvikNet* TarvikNet::getInstance() { return os::singleton<TarvikNet>(); }

TarvikNet::TarvikNet() : ReportClient(sdkEndpoints) { }

bool TarvikNet::downloadFile(const std::string& url, const std::string& storagePath, Callback callback, const std::string&)
{
    // The callback is handed over twice: for the end, and inside the progress function, which
    // holds its own copy and so does not depend on the parameter's lifetime. An empty callback is
    // skipped for progress. The fixed prefix lets a listener tell progress from other texts: 7
    // becomes "DOWNLOAD_PROGRESS7.00".
    return download(url, storagePath, callback, [callback](float percent) {
        if (callback)
            callback(fmt::format("DOWNLOAD_PROGRESS{:.2f}", percent));
    });
}
