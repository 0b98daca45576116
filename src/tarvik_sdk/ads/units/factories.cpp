/*
 * Creates units and bidders on first use and finds them again by ad key. A bidder is built around
 * the unit of the same key, so AdBidderFactory first gets that unit from AdAdapterFactory. Network
 * names from the configuration become ad types through configuredType, which reports names that do
 * not fit.
 */
#include "src/tarvik_sdk/ads/units/factories.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/ads/server_bids/server_bid_preloader.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/config_file.h"

#include <algorithm>
#include <fmt/format.h>

namespace ad {

namespace {

template <typename Unit> Unit* findUnit(const std::map<std::string, std::unique_ptr<Unit>>& units, const std::string& adKey)
{
    const auto found = units.find(adKey);
    // The map keeps ownership; the caller only borrows the pointer, and gets null for an unknown
    // key.
    return found == units.end() ? nullptr : found->second.get();
}

// Looks up the type for a show type and name. On a miss it raises an assertion, and if that lets
// control go on, the caller receives AdType_Unknown.
AdType configuredType(AdShowType showType, NetworkKind kind, const std::string& name)
{
    const AdType type = findAdType(showType, kind, name);
    if (type != AdType_Unknown)
        return type;
    // Tells two configuration mistakes apart: a network that exists but lacks this show type, and
    // a name that fits no show type at all.
    const bool isKnownNetwork = std::ranges::any_of(
        kAdShowTypeStringMap, [&](const auto& other) { return findAdType(other.first, kind, name) != AdType_Unknown; });
    const bool isLowerCase = showType == AdShowType::Banner || name == "admob_open";
    const std::string format = isLowerCase ? getAdshowTypeString(showType) : tarvik::valueOr(kAdShowTypeStringMap, showType);
    if (isKnownNetwork)
        SDK_ASSERT(false, fmt::format("{} 没有{}, 请检查配置文件", name, format));
    else
        SDK_ASSERT(false, kind == NetworkKind::Pool ? "找不到对应的平台!" : fmt::format("找不到平台: {}", name));
    return type;
}

}

AdAdapterFactory* AdAdapterFactory::getInstance() { return os::singleton<AdAdapterFactory>(); }

AdType AdAdapterFactory::adTypeForPlatform(AdShowType showType, const std::string& poolName)
{
    // The name "tarvik" bypasses the lookup and is meant for interstitials only. With an unknown
    // show type it goes through the lookup like other names.
    if (poolName != "tarvik" || showType == AdShowType::Unknown)
        return configuredType(showType, NetworkKind::Pool, poolName);
    SDK_ASSERT(showType == AdShowType::Interstitial, "内推没有这个玩意儿");
    return AdType_Native_Tarvik;
}

AdAdapter* AdAdapterFactory::getAdapter(const std::string& adKey) const { return findUnit(adapters, adKey); }

AdAdapter* AdAdapterFactory::getOrCreateAdapter(AdType type, const std::string& adKey, const std::string& platform)
{
    // For a known key the existing unit is returned, and the type and platform passed in have no
    // effect.
    if (!adapters.contains(adKey))
        adapters.emplace(adKey, AdAdapter::create(type, adKey, platform));
    return getAdapter(adKey);
}

AdBidderFactory* AdBidderFactory::getInstance() { return os::singleton<AdBidderFactory>(); }

AdType AdBidderFactory::adTypeForPlatform(AdShowType showType, const std::string& network)
{
    return configuredType(showType, NetworkKind::Bidder, network);
}

AdBidder* AdBidderFactory::getBidder(const std::string& adKey) const { return findUnit(bidders, adKey); }

AdBidder* AdBidderFactory::getOrCreateAdapter(AdType type, const std::string& adKey, const std::string& network)
{
    if (AdBidder* known = getBidder(adKey))
        return known;
    // The bidder stores this as a reference, which stays valid because the registry never drops a
    // unit.
    AdAdapter& unit = *AdAdapterFactory::getInstance()->getOrCreateAdapter(type, adKey, network);
    if (auto serverBidder = AdServerBidder::create(network, unit)) {
        // The preloader gets a plain pointer while the map takes ownership. Moving the unique_ptr
        // does not move the object, so the pointer remains good.
        AdServerBidPreloader::getInstance()->addAdServerBidder(serverBidder.get());
        bidders[adKey] = std::move(serverBidder);
    } else {
        bidders[adKey] = std::make_unique<AdBidder>(unit);
    }
    return getBidder(adKey);
}

AppLovinPoolConfig* AppLovinPoolConfig::getInstance() { return os::singleton<AppLovinPoolConfig>(); }

void AppLovinPoolConfig::addAppLovinPoolAdIds(const std::vector<std::string>& adKeys)
{
    const std::lock_guard lock(mutex);
    for (const std::string& key : adKeys) {
        // A linear search keeps the keys in the order of arrival: "a", "", "a", "b" leaves "a",
        // "b".
        if (!key.empty() && std::ranges::find(ids, key) == ids.end())
            ids.push_back(key);
    }
}

std::vector<std::string> AppLovinPoolConfig::getAppLovinPoolAdIds() const
{
    const std::lock_guard lock(mutex);
    return ids;
}

// Works on a copy and takes no lock itself, because the getter locks the mutex and a std::mutex
// cannot be locked twice by one thread.
std::string AppLovinPoolConfig::getFormattedAdIds() const { return fmt::to_string(fmt::join(getAppLovinPoolAdIds(), ",")); }

}
