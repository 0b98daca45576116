// A named place at which the game asks for an ad: whether one may be shown there now, and which one it would be.
#pragma once

#include "src/tarvik_sdk/ads/loading/ad_pool.h"

namespace ad {

// The gates of a page, from its "ctrl" object.
class AdCheckChain {
public:
    AdCheckChain(AdShowType showType, const json11::Json& ctrl);
    bool check() const;

private:
    std::optional<int> level, launchDay;
    std::optional<int> secondsSinceInterstitial, secondsSinceAnyAd; // Only interstitial pages have these two.
};

struct AdPage {
    bool isCheckChainOK() const { return gates.check(); }
    bool isReady() const { return isCheckChainOK() && getMaxPriceBiddable(); }

    // The best loaded bidder, or else the best ready waterfall unit if that reaches its bound price; otherwise empty.
    AdBiddable getMaxPriceBiddable() const;

    std::string name;
    AdCheckChain gates;
    AdPools pools;
    std::vector<AdBidder*> bidders;
};

}
