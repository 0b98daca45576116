#include "src/tarvik_sdk/value_events/event_data.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "platform/store/batch.h"
#include "src/tarvik_sdk/core/stopwatches.h"
#include "src/tarvik_sdk/statistics/game_time_data_monitor.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"
#include "src/tarvik_sdk/valuation/stored_values.h"

#include <algorithm>

namespace ad::event {

namespace {

constexpr char purchaseValueKey[] = "AdWorthEventDataUtils_Purchase_increase_value";
constexpr char firstAverageKey[] = "adwedu_pre_20_inter_avg_ecpm";
constexpr char timeCounterKey[] = "oldInGameTotalTimeName";
constexpr int averagedInterstitials = 20;
constexpr int interstitialThatDecidesTheLevel = 19;
constexpr int dearInterstitialsForALevel = 10;

constexpr std::pair<float, std::string_view> countriesByWorth[] = { { 1.35, "JP" }, { 1.2, "US" }, { 1.05, "CH" }, { 1.02, "AU" },
    { 0.96, "CA" }, { 0.81, "DE AT" }, { 0.77, "GB" }, { 0.75, "HK" }, { 0.72, "NZ" }, { 0.67, "NO" }, { 0.63, "SG" },
    { 0.61, "DK" }, { 0.6, "KR" }, { 0.56, "SE" }, { 0.54, "FR" }, { 0.47, "BE" }, { 0.46, "TW ZA" }, { 0.43, "NL" },
    { 0.4, "IL" }, { 0.37, "FI" }, { 0.36, "ES" }, { 0.34, "CZ" }, { 0.33, "IT" }, { 0.32, "PL" }, { 0.3, "MO" },
    { 0.29, "IE LU AE" }, { 0.27, "SK" }, { 0.26, "PR" }, { 0.25, "MT PT" }, { 0.23, "MY" }, { 0.22, "KW" }, { 0.21, "GR" },
    { 0.19, "HU" }, { 0.18, "ID RU" }, { 0.17, "PA TH SA" }, { 0.16, "SI LV MX EE" }, { 0.15, "UY CY AR CL QA" }, { 0.14, "CR" },
    { 0.13, "BR RO BG" }, { 0.12, "CO PH LT OM PE" }, { 0.11, "BH" }, { 0.1, "TR NG" }, { 0.09, "PY" },
    { 0.08, "IN GT KE GH VN" }, { 0.07, "MM GE EC" }, { 0.06, "JO DO ET LK MA LB UA UZ SV MD" },
    { 0.05, "KZ AM PK BY HN BD EG BO" }, { 0.04, "DZ AZ KH VE IQ KG" }, { 0.03, "TN" } };

const AdWorthStatistic& units() { return *AdWorthStatistic::getInstance(); }

std::string maxRequestKey(AdShowType showType) { return "max_ad_request_ecpm_" + std::to_string(static_cast<int>(showType)); }

}

AdWorthEventDataUtils* AdWorthEventDataUtils::getInstance() { return os::singleton<AdWorthEventDataUtils>(); }

void AdWorthEventDataUtils::updateCommonValue()
{
    commonValues = {
        .totalPlaySeconds = totalPlaySeconds(),
        .interShowCount = units().adShowExceptTarvik(AdShowType::Interstitial),
        .videoShowCount = units().adShow({ AdShowType::Video }),
        .bannerShowCount = units().adShow({ AdShowType::Banner }),
    };
}

void AdWorthEventDataUtils::onPause()
{
    reportingWindow._saveAdShowInfoMap();
    _todayLogin.onPause();
}

void AdWorthEventDataUtils::addUserOldTotalAdWorthNum(float price)
{
    worthCounters._addUserOldTotalWorth(price);
    const int count = units().adShow({ AdShowType::Interstitial });
    if (count >= 1 && count <= averagedInterstitials)
        userDefaults().setFloatForKey(firstAverageKey, units().adWorth({ AdShowType::Interstitial }) / count);
}

void AdWorthEventDataUtils::bookPurchase(float usd)
{
    if (!(usd >= 0))
        return SDK_ASSERT(false, "purchase Value is illegal!");
    const kv::Batch allOrNothing;
    userDefaults().setFloatForKey(purchaseValueKey, userDefaults().getFloatForKey(purchaseValueKey) + usd);
    worthCounters._addUserOldTotalWorth(usd * 1000);
}

void AdWorthEventDataUtils::clearPurchaseIncreaseAfterEventSend() { userDefaults().setFloatForKey(purchaseValueKey, 0); }

float AdWorthEventDataUtils::getCountryWorth(const std::string& country)
{
    for (const auto& [cost, codes] : countriesByWorth) {
        for (size_t at = 0; at < codes.size(); at += 3) {
            if (codes.substr(at, 2) == country)
                return cost;
        }
    }
    return 0;
}

int AdWorthEventDataUtils::getLastTimeStampSec(int counter)
{
    return userDefaults().getIntegerForKey(_getRenameIntKey(timeCounterKey, counter));
}

void AdWorthEventDataUtils::updateTimeStampSec(int counter, int seconds)
{
    if (counter >= 0)
        userDefaults().setIntegerForKey(_getRenameIntKey(timeCounterKey, counter), seconds);
}

void AdWorthEventDataUtils::interShouldShow()
{
    _interShouldShowCount.add();
    if (TarvikPlatform::isNetworkAvailable())
        _interNetShouldShowCount.add();
}

float AdWorthEventDataUtils::getUserNetworkingRate()
{
    const float requests = _interShouldShowCount.get();
    return requests > 0 ? _interNetShouldShowCount.get() / requests : 0;
}

float AdWorthEventDataUtils::getInterShowRate()
{
    const float requests = _interShouldShowCount.get();
    return requests > 0 ? _interShowCount.get() / requests : -1;
}

float AdWorthEventDataUtils::getPreTwentyInterAvgEcpm() { return userDefaults().getFloatForKey(firstAverageKey); }

void AdWorthEventDataUtils::countAdshowNumForEvent()
{
    if (_userWorthLevel1.get() > 0 || units().adShowExceptTarvik(AdShowType::Interstitial) != interstitialThatDecidesTheLevel)
        return;
    _userWorthLevel1.set(1);
    const int high = units().adInterstitialShowNum(AdWorthLevel::High);
    if (high >= dearInterstitialsForALevel)
        _userWorthLevel3.set(1);
    if (high + units().adInterstitialShowNum(AdWorthLevel::Middle) >= dearInterstitialsForALevel)
        _userWorthLevel2.set(1);
}

int AdWorthEventDataUtils::getUserWorthLevel()
{
    return _userWorthLevel3.get() > 0 ? 3 : _userWorthLevel2.get() > 0 ? 2 : _userWorthLevel1.get() > 0 ? 1 : 0;
}

float AdWorthEventDataUtils::getMaxAdRequestEcpm(AdShowType showType)
{
    return userDefaults().getFloatForKey(maxRequestKey(showType));
}

void AdWorthEventDataUtils::setMaxAdRequestEcpm(AdShowType showType, float ecpm)
{
    if (ecpm > getMaxAdRequestEcpm(showType))
        userDefaults().setFloatForKey(maxRequestKey(showType), ecpm);
}

void AdWorthEventDataUtils::updatetLastStartLevelTimeStampSeconds()
{
    _lastStartLevelSeconds = os::clock::wholeSeconds() - TarvikUserData::getFirstLaunchSec();
}

int totalPlaySeconds()
{
    return TarvikUserData::getGameTotalTimeSec() + tarvik::Stopwatches::getInstance()->seconds("GameTotalTime");
}

bool reachesShareOfPlayTime(const std::map<int, float>& shareByDay, int seconds)
{
    return std::ranges::any_of(shareByDay, [&](const auto& entry) {
        return entry.second * seconds <= GameTimeDataMonitor::getInstance()->getPlayTimeInDaySec(entry.first, true);
    });
}

}
