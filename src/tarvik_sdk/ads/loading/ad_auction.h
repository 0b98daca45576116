// Ranks the loaded waterfall units and the bidders' prices of one show type. Only the top entry decides: a bidder there
// wins at the second price and loads its ad, unless it is below its bound price. All other bidders are told that they lost.
#pragma once

#include "src/tarvik_sdk/ads/loading/ad_pool.h"

namespace ad {

class AdAuction : private AdPreloadListener {
public:
    struct BestPrice {
        float price = 0;
        std::string platform;
    };

    static AdAuction* shared(AdShowType showType); // Null before the ad system has started.
    AdAuction(AdShowType showType, const AdPools& pools, const AdBidders& bidders);

    void doAuction(); // Does nothing while a winner is loading.
    void onAdPoolPreloadFinish() const;

    BestPrice getCurrentMaxLoadedAdPrice() const; // Of the ready units and the bidders that have quoted a price.
    std::vector<std::string> getCurrentLoadedAdInfo() const; // "300_2": ad type and priority of all that can be shown.

    static std::vector<AdBiddable> readyUnitsOf(const AdPools& pools);
    static void sortPrice(std::vector<AdBiddable>& entries); // The highest first; equal prices keep their order.
    static float getStatisticPrice(float price); // The nearest step of a fixed ladder.

private:
    std::vector<AdBiddable> getBeReadyBiddableVector() const;
    void onAdBidderPreloadFinish() override;
    void finish(bool hasAd);

    const AdShowType showType;
    std::map<std::string, AdBiddable> biddables; // By ad key.
    AdBidder* winner = nullptr; // While it is loading.
};

}
