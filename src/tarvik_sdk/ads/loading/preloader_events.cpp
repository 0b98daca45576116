// The analytics events of a preload pass.

#include "src/tarvik_sdk/ads/ad_config.h"
#include "src/tarvik_sdk/ads/loading/ad_preloader.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad {

// The first number is restored from the user defaults and goes on across launches, while the
// second starts at 0 with each preloader.
std::string AdPreloader::getOtherIdx() const
{
    return fmt::format("{}_{}_{}", passesEver, passesInRun, floors().getSessionNum());
}

void AdPreloader::_sendRequestStart() const
{
    constexpr size_t longestValue = 100;
    std::vector<std::string> lists;
    for (const std::string& loaded : auction.getCurrentLoadedAdInfo()) {
        // The emptiness test must come first, as back() needs an element. Entries like "300_2"
        // take six characters with their comma, so sixteen fill 96; the next would make 96 + 5 =
        // 101 and opens a new list.
        if (lists.empty() || lists.back().size() + loaded.size() > longestValue)
            lists.emplace_back();
        lists.back() += loaded + ',';
    }
    AdReports::Values values { { "other_idx", getOtherIdx() }, { "ad_format", getAdshowTypeString(showType) } };
    // Each list gets its own key, from loaded_ad_0 on; with nothing loaded there is no such key.
    for (size_t i = 0; i < lists.size(); ++i)
        values[fmt::format("loaded_ad_{}", i)] = lists[i];
    reports().customEvent("Ad_Request_Start", values);
}

void AdPreloader::sendPoolEvents() const
{
    _sendRequestEnd();
    _sendRequestTime(reports().getPoolRequestTimeInfo(showType), poolRequestStart);
    _sendCurrentPoolInfo();
}

void AdPreloader::sendBidRequestTime() const
{
    // Without bidders no price was asked for, and bidRequestStart is still 0.
    if (!bidders.empty())
        _sendRequestTime(reports().getRequestPriceRequestTimeInfo(showType), bidRequestStart);
}

void AdPreloader::_sendRequestEnd() const
{
    AdReports::Texts texts = reports().getAdRequestInfos(showType);
    texts["pos"] = getAdshowTypeString(showType);
    texts["req_idx"] = std::to_string(passesEver);
    texts["model_ver"] = std::to_string(floors().getModelCurVersion());
    texts["admob_type"] = AdConfig::getInstance()->_mediation;
    reports().onAdRequestEnd(texts);
}

// The texts are taken by value because the common fields are added to them; a field of the same
// name is overwritten.
void AdPreloader::_sendRequestTime(AdReports::Texts times, int64_t start) const
{
    times["time_req_start"] = std::to_string(start);
    times["adShowType"] = getAdshowTypeString(showType);
    times["other_idx"] = getOtherIdx();
    reports().customTextEvent("RequestTime", times);
}

void AdPreloader::_sendCurrentPoolInfo() const
{
    constexpr size_t mostUnits = 10;
    std::vector<AdBiddable> ready = AdAuction::readyUnitsOf(pools);
    // Sorted before the cut, so the dearest units are the ones reported: of twelve ready units the
    // first ten appear, as ad_info_0 to ad_info_9.
    AdAuction::sortPrice(ready);
    AdReports::Texts texts { { "pos", getAdshowTypeString(showType) } };
    for (size_t i = 0; i < std::min(ready.size(), mostUnits); ++i) {
        const AdAdapter& unit = *ready[i]._adapter;
        texts[fmt::format("ad_info_{}", i)]
            = fmt::format("{};{};{:.2f}", static_cast<int>(unit._adType), unit._adKey, ready[i].getStatisticPrice());
    }
    reports().customTextEvent("CurrentAdPoolInfo", texts);
}

void AdPreloader::sendFlowEvent(const std::string& name) const
{
    constexpr int mostEntries = 15;
    AdReports::Values values { { "other_idx", getOtherIdx() }, { "ad_format", getAdshowTypeString(showType) } };
    // Adds to the same values, so it has to run before the event is sent.
    reports().getAdFlowInfo(showType, values, mostEntries, false);
    reports().customEvent(name, values);
}

}
