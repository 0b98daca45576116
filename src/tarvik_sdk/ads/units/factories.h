// The registries own one unit, and at most one bidder, for each ad key. Nothing is ever removed from them.
#pragma once

#include "src/tarvik_sdk/ads/units/ad_bidder.h"

#include <mutex>

namespace ad {

class AdAdapterFactory {
public:
    static AdAdapterFactory* getInstance();
    static AdType adTypeForPlatform(AdShowType showType, const std::string& poolName);

    AdAdapter* getAdapter(const std::string& adKey) const;
    AdAdapter* getOrCreateAdapter(AdType type, const std::string& adKey, const std::string& platform);

private:
    std::map<std::string, std::unique_ptr<AdAdapter>> adapters;
};

class AdBidderFactory {
public:
    static AdBidderFactory* getInstance();
    static AdType adTypeForPlatform(AdShowType showType, const std::string& network);

    AdBidder* getBidder(const std::string& adKey) const;
    AdBidder* getOrCreateAdapter(AdType type, const std::string& adKey, const std::string& network);

private:
    std::map<std::string, std::unique_ptr<AdBidder>> bidders;
};

// The ad keys of the pool "applovin_pool". The application layer asks for them from any thread.
class AppLovinPoolConfig {
public:
    static AppLovinPoolConfig* getInstance();

    void addAppLovinPoolAdIds(const std::vector<std::string>& adKeys); // Empty and known keys are left out.
    std::vector<std::string> getAppLovinPoolAdIds() const;
    std::string getFormattedAdIds() const; // Joined with commas.

private:
    mutable std::mutex mutex;
    std::vector<std::string> ids;
};

}
