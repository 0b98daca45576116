/*
 * Answers questions about groups of ad units by joining the index, filled through
 * insertValueToMap, with the totals of AdWorthDataUtils. A filter becomes a list of pointers into
 * the index; the figures of those units are then summed, or only the unit of the highest priority
 * is asked. Interstitials are also split into three levels by priority. Results are not stored, so
 * each answer reflects the current totals.
 */
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"

#include "platform/base/device.h"
#include "platform/base/singleton.h"
#include "src/tarvik_sdk/valuation/ad_worth_data_utils.h"

#include <algorithm>

namespace ad {

namespace {

// For each number of units: where the high level and the middle level end, counted from the highest priority.
constexpr std::pair<size_t, size_t> levelEnds[]
    = { { 0, 0 }, { 0, 1 }, { 0, 1 }, { 1, 2 }, { 1, 2 }, { 2, 4 }, { 2, 4 }, { 2, 4 }, { 3, 5 }, { 2, 5 }, { 2, 6 }, { 3, 7 },
          { 4, 8 }, { 4, 8 }, { 5, 9 }, { 5, 10 }, { 5, 10 }, { 5, 11 }, { 6, 12 }, { 6, 12 }, { 6, 13 } };

const std::map<std::string, int> platformCodes { { "admob", 1000 }, { "facebook", 2000 }, { "tarvik", 2000 } };
constexpr int displaysCode = 10000;
constexpr int worthCode = 20000;

const AdWorthDataUtils& totals() { return *AdWorthDataUtils::getInstance(); }

}

AdWorthStatistic* AdWorthStatistic::getInstance() { return os::singleton<AdWorthStatistic>(); }

const AdIdInfo* AdWorthStatistic::getAdIdInfo(Text adKey) const
{
    const auto unit = index.find(adKey);
    return unit == index.end() ? nullptr : &unit->second;
}

int AdWorthStatistic::getPriority(Text adKey) const
{
    const AdIdInfo* unit = getAdIdInfo(adKey);
    return unit ? unit->priority : -1;
}

AdType AdWorthStatistic::getAdTypeByAdKey(Text adKey) const
{
    const AdIdInfo* unit = getAdIdInfo(adKey);
    return unit ? unit->adType : AdType_Unknown;
}

float AdWorthStatistic::adWorth(const Filter& filter) const
{
    float sum = 0;
    for (const AdIdInfo* unit : _filte(filter))
        sum += totals().getUserTotalAdWorthForAdKey(unit->adKey);
    return sum;
}

int AdWorthStatistic::adShow_Max(const Filter& filter) const
{
    return totals().getUserTotalAdShowForKey(_maxPrioritySdkId(filter));
}

float AdWorthStatistic::adWorth_Max(const Filter& filter) const
{
    return totals().getUserTotalAdWorthForAdKey(_maxPrioritySdkId(filter));
}

AdWorthLevel AdWorthStatistic::adInterstitialAdWorthLevel(Text adKey) const
{
    // Low is not searched: it is the answer for whatever is in neither of the other levels, an
    // unknown key included.
    for (const AdWorthLevel level : { AdWorthLevel::Middle, AdWorthLevel::High }) {
        if (std::ranges::count(interstitialsOf(level), adKey, &AdIdInfo::adKey) > 0)
            return level;
    }
    return AdWorthLevel::Low;
}

std::map<int, int> AdWorthStatistic::statisticMap() const
{
    std::map<int, int> figures;
    for (const auto& [adKey, unit] : index) {
        const int showTypeCode = unit.showType == AdShowType::Unknown ? 0 : 100 * (static_cast<int>(unit.showType) + 1);
        // A unit of priority 3 on admob whose show type has the value 1 gets 3 + 1000 + 200 =
        // 1203, so its displays stand under 11203 and its worth under 21203.
        const double code = static_cast<double>(unit.priority) + tarvik::valueOr(platformCodes, unit.platform) + showTypeCode;
        figures[os::toInt(code + displaysCode)] = totals().getUserTotalAdShowForKey(adKey);
        // The factor keeps three decimals in a whole number: a worth of 1.25 is reported as 1250.
        figures[os::toInt(code + worthCode)] = os::toInt(totals().getUserTotalAdWorthForAdKey(adKey) * 1000);
    }
    return figures;
}

AdWorthStatistic::Units AdWorthStatistic::_filte(const Filter& filter) const
{
    // The pointers lead into the map, so they hold while units are added but not after clear().
    Units units;
    for (const auto& [adKey, unit] : index) {
        if ((!filter.showType || unit.showType == filter.showType) && (!filter.platform || unit.platform == filter.platform)
            && (filter.withHouseAds || unit.adType != AdType_Native_Tarvik))
            units.push_back(&unit);
    }
    return units;
}

AdWorthStatistic::Units AdWorthStatistic::interstitialsOf(AdWorthLevel level) const
{
    Units units = _filte({ .showType = AdShowType::Interstitial, .withHouseAds = false });
    // Equal priorities keep the order of their keys, so the levels come out the same at each call.
    std::ranges::stable_sort(units, std::greater(), &AdIdInfo::priority);
    // The table ends at 20 units, so those behind the first 20 are in none of the lists. Eight
    // units find the entry { 3, 5 }: three are high, two middle and three low.
    units.resize(std::min(units.size(), std::size(levelEnds) - 1));
    const auto [highEnd, middleEnd] = levelEnds[units.size()];
    switch (level) {
    case AdWorthLevel::High: return { units.begin(), units.begin() + highEnd };
    case AdWorthLevel::Middle: return { units.begin() + highEnd, units.begin() + middleEnd };
    default: return { units.begin() + middleEnd, units.end() };
    }
}

std::string AdWorthStatistic::_maxPrioritySdkId(const Filter& filter) const
{
    const Units units = _filte(filter);
    // An empty list must be caught first, as max_element would return its end; among equal
    // priorities the first key wins.
    return units.empty() ? "" : (*std::ranges::max_element(units, {}, &AdIdInfo::priority))->adKey;
}

int AdWorthStatistic::_sumAdShowFromMap(const Units& units)
{
    int sum = 0;
    for (const AdIdInfo* unit : units)
        sum += totals().getUserTotalAdShowForKey(unit->adKey);
    return sum;
}

}
