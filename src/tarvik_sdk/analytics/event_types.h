// The kinds of analytics events, and their names.
#pragma once

#include "platform/base/json.h"

#include <map>
#include <string>

namespace kivAnalytics {

using Properties = json11::Json::object;
using TextProperties = std::map<std::string, std::string>;

// Only the kinds that the SDK sends by type are named here. The table of names also has those of the value events.
enum ANA_LOG_EVENT_TYPE : int {
    ANA_kRegistUser = 1,
    ANA_kUpdateCountry = 2,
    ANA_kLevelStart = 3,
    ANA_kLevelEnd = 4,
    ANA_kAdShow = 5,
    ANA_kAdClick = 6,
    ANA_kAdSourceGot = 7,
    ANA_kAdShouldShow = 8,
    ANA_kAppOnResume = 9,
    ANA_kAppOnPause = 10,
    ANA_kGotIP = 11,
    ANA_kUpdateUser = 12,
    ANA_kInternalAdConfig = 21,
    ANA_kInternalAdDownload = 22,
    ANA_kMapIconShow = 23,
    ANA_kLevelOverIconTableShow = 24,
    ANA_kInternalAdInterstitialShow = 25,
    ANA_kCustomEvent = 31,
    ANA_kAdShouldShowNetOk = 32,
    ANA_kGotUserIDFA = 39,
    ANA_kOnBannerShowOrRefresh = 79,
    ANA_kOnFacebookBannerBid = 80,
    ANA_kKivAdRequestEnd = 91,
    ANA_kGBidKivServerRequest = 92,
    ANA_kGBidKivServerResponse = 93,
    ANA_kAdWorthEvent = 94, // also every value event that its caller names
    ANA_GetRvReward = 101,
    ANA_InitPurchase = 102,
    ANA_InAppPurchase = 103,
    ANA_Consume = 104,
    ANA_PaymentAction = 105,
    ANA_kKivGeneralEvent_5Mins_Ad_Shows = 110,
    ANA_AdWorth001_kLoginDays_230601 = 125,
    ANA_kGameEvent = 140, // has no name of its own
    ANA_kAppStart = 343,
};

std::string eventName(int type); // "" for a type without one

}
