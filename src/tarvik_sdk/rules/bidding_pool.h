// Some ad types have several bidding units that differ only in their price. The pool lists them, and the action
// "BiddingPool" chooses those that may be used.
#pragma once

#include "src/tarvik_sdk/rules/bound_price.h"

namespace ad {

class AdBiddingPool {
public:
    AdBiddingPool() = default;
    explicit AdBiddingPool(const json11::Json::array& entries);

    // Both answer "" when there is no such unit.
    std::string getAdId(AdType adType, float price) const; // The dearest that is not above the price.
    std::string getAdIdByLevel(AdType adType, int index) const; // The cheapest has the index 0.

private:
    std::map<AdType, std::map<float, std::string>> units;
};

class AdBiddingPoolAction {
public:
    AdBiddingPoolAction(const json11::Json& levelsByAdType, const AdBiddingPool& pool);

    void update(); // Asks the levels for their prices again, and chooses the units by them.

    bool isBanAdId(AdType adType, const std::string& adId) const;
    float getBoundPrice(AdType adType, const std::string& adId) const;

private:
    struct AdBiddingPoolLevel {
        int number = 0;
        AdBoundPriceMethod method;
        float price = 0;
        bool takesUnitFromPool = false;
        std::string adId;
    };

    static AdBiddingPoolLevel readLevel(const json11::Json& settings);
    const AdBiddingPoolLevel* levelThatSelected(AdType adType, const std::string& adId) const;

    const AdBiddingPool& pool;
    std::map<AdType, std::vector<AdBiddingPoolLevel>> levels;
};

}
