/*
 * Reads the ad configuration in two ways: indexUnits tells the valuation about the units of all
 * three sections, and read builds the live pools, bidders and pages of one. In read the pages must
 * come last, because they only look up sources that are already in the result. A source left out
 * because of other music is missing from pools, bidders and pages alike, yet its units are still
 * indexed.
 */
#include "src/tarvik_sdk/ads/loading/ad_utils_reader.h"

#include "src/tarvik_sdk/ads/ad_utils.h"
#include "src/tarvik_sdk/ads/units/factories.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include <algorithm>
#include <fmt/core.h>

namespace ad {

using json11::Json;

void AdUtilsReader::indexUnits(const Json& configuration)
{
    constexpr std::pair<const char*, AdShowType> sections[]
        = { { "banners", AdShowType::Banner }, { "interstitials", AdShowType::Interstitial }, { "videos", AdShowType::Video } };
    // Units of the previous configuration must go first, or those that are no longer listed would
    // stay known.
    worth().clearUnits();
    for (const auto& [section, showType] : sections) {
        for (const auto& [pool, entry] : configuration[section]["pools"].object_items()) {
            const AdType type = AdAdapterFactory::adTypeForPlatform(showType, pool);
            // A unit's priority is its place in the list, so three keys get 0, 1 and 2. Bidders
            // below bring their number from the configuration.
            for (int position = 0; const Json& key : entry["ad_unit_list"].array_items())
                worth().insertValueToMap({ key.string_value(), showType, type, pool, position++ });
        }
        for (const auto& [network, priorities] : configuration[section]["bidders"].object_items()) {
            const AdType type = AdBidderFactory::adTypeForPlatform(showType, network);
            for (const auto& [key, priority] : priorities.object_items())
                worth().insertValueToMap({ key, showType, type, network, priority.int_value() });
        }
    }
}

AdSection AdUtilsReader::read(AdShowType showType, const Json& section)
{
    AdUtilsReader reader(showType);
    // A missing key is only reported: json11 then yields an empty object, and the loop below does
    // nothing.
    SDK_ASSERT(section.object_items().contains("pools"), "缺少配置pools", AssertLevel::Dialog);
    for (const auto& [name, entry] : section["pools"].object_items())
        reader.readPool(name, entry);
    // Pools A with three units and B with two arrive as A0 A1 A2 B0 B1 and become A2 A1 B1 A0 B0.
    // The sort must be stable to keep A before B at equal positions.
    std::ranges::stable_sort(reader.result.poolItems, std::greater(), &AdPoolItem::position);

    for (const auto& [network, priorities] : section["bidders"].object_items())
        reader.readBidders(network, priorities);

    SDK_ASSERT(section.object_items().contains("pages"), "无pages");
    for (const auto& [name, entry] : section["pages"].object_items())
        reader.readPage(name, entry);
    // `result` is a member and not a local variable, so without the explicit move it would be
    // copied.
    return std::move(reader.result);
}

// The music is asked about once, so that pools, bidders and pages of one reading agree even if it
// stops meanwhile.
AdUtilsReader::AdUtilsReader(AdShowType showType)
    : showType(showType)
    , isOtherMusicPlaying(TarvikPlatform::is3rdAppMusicPlaying())
{
}

void AdUtilsReader::readPool(const std::string& name, const Json& entry)
{
    if (isLeftOut(name))
        return;
    const std::string& strategy = entry["preload_strategy"].string_value();
    PoolDescription description { showType, name, {} };
    for (const Json& key : entry["ad_unit_list"].array_items())
        description.adKeys.push_back(key.string_value());
    // Only the first fault is reported, since it brings the others with it: an entry that is no
    // object has neither strategy nor units.
    if (!entry.is_object())
        SDK_ASSERT(false, fmt::format("池{}配置错误", name), AssertLevel::Dialog);
    else if (strategy.empty())
        SDK_ASSERT(false, fmt::format("池{}缺少预加载策略", name), AssertLevel::Dialog);
    else
        SDK_ASSERT(!description.adKeys.empty(), fmt::format("池{}缺少广告单元", name), AssertLevel::Dialog);

    // The application layer may ask for the whole list as soon as it hears of the first unit.
    if (name == "applovin_pool")
        AppLovinPoolConfig::getInstance()->addAppLovinPoolAdIds(description.adKeys);
    const AdType type = AdAdapterFactory::adTypeForPlatform(showType, name);
    std::vector<AdAdapter*> units;
    for (const std::string& key : description.adKeys) {
        // Taken before the unit is appended, so it equals the unit's index in the pool, counted
        // from 0.
        const int position = static_cast<int>(units.size());
        result.poolItems.push_back({ key, name, position });
        units.push_back(AdAdapterFactory::getInstance()->getOrCreateAdapter(type, key, name));
    }
    // The nested braces construct the preloader in place, so it is neither copied nor moved.
    result.pools[name].reset(new AdPool {
        std::move(units), { PreloadStrategy::create(strategy, description), entry["preload_timing"].string_value() } });
}

void AdUtilsReader::readBidders(const std::string& network, const Json& priorities)
{
    if (isLeftOut(network))
        return;
    const AdType type = AdBidderFactory::adTypeForPlatform(showType, network);
    // The entry is created even if no keys follow, so pages still find the network as a source.
    std::vector<AdBidder*>& bidders = result.bidders[network];
    // Only the keys matter here; the priorities reach the valuation through indexUnits.
    for (const auto& [key, priority] : priorities.object_items())
        bidders.push_back(AdBidderFactory::getInstance()->getOrCreateAdapter(type, key, network));
}

void AdUtilsReader::readPage(const std::string& name, const Json& entry)
{
    if (!entry["ctrl"].is_object())
        return SDK_ASSERT(false, "page没有ctrl信息");
    if (!entry["pools"].is_array())
        return SDK_ASSERT(false, "page没有池信息");

    AdPage page { name, AdCheckChain(showType, entry["ctrl"]), {}, {} };
    // Asked while reading, so the page keeps this answer until it is built again.
    const bool refusesHouseAds = showType == AdShowType::Interstitial && !AdUtils::shared()->isInterstitialAdActivate();
    for (const Json& item : entry["pools"].array_items()) {
        const std::string& source = item.string_value();
        if (isLeftOut(source) || (source == "tarvik" && refusesHouseAds))
            continue;
        // A name known to neither map is reported and then skipped by both tests below. One known
        // to both, such as "admob", gives the page its pool and its bidders.
        SDK_ASSERT(result.pools.contains(source) || result.bidders.contains(source), "无对应池");
        if (result.pools.contains(source))
            page.pools[source] = result.pools[source];
        if (result.bidders.contains(source))
            std::ranges::copy(result.bidders[source], std::back_inserter(page.bidders));
    }
    // A page without a level counts as 0 and pulls the minimum down to that; levels 5 and 3 give
    // 3. Pages rejected above are not counted.
    result.minPageLevel = std::min(result.minPageLevel, entry["ctrl"]["level"].int_value());
    result.pages.emplace(name, std::move(page));
}

}
