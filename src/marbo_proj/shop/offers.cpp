/*
 * Chooses goods from a catalogue by what was bought, using copies so that the caller's list stays
 * unchanged. The highest price paid serves as the starting point for both short lists, and
 * allOffers() takes out the one-time goods already bought.
 */
#include "src/marbo_proj/shop/offers.h"

#include <algorithm>

namespace z5 {

namespace {

float highestPricePaid(const GoodsList& catalogue, const ProductIds& bought)
{
    float highest = 0;
    for (const GoodsInfo& goods : catalogue) {
        if (bought.contains(goods.id))
            highest = std::max(highest, goods.price());
    }
    return highest;
}

}

GoodsList allOffers(GoodsList catalogue, const ProductIds& bought)
{
    std::erase_if(catalogue, [&](const GoodsInfo& goods) { return goods.onlyOnce && bought.contains(goods.id); });
    return catalogue;
}

GoodsList firstOffers(const GoodsList& catalogue, const ProductIds& bought)
{
    // Nothing costs more than the dearest bundle, so whoever has bought it is offered the expensive ones again.
    constexpr float dearestPrice = 99, priceToRestartAt = 60;
    // Taken from the full catalogue, before one-time goods are removed, so that buying one of
    // those still raises the threshold.
    const float paid = highestPricePaid(catalogue, bought);
    const float threshold = paid > dearestPrice ? priceToRestartAt : paid;
    int placesForCoins = 1, placesForBundles = 2;
    GoodsList offers;
    for (const GoodsInfo& goods : allOffers(catalogue, bought)) {
        int& places = goods.areas.size() < 2 ? placesForCoins : placesForBundles;
        // The price is tested first, so goods that are too cheap use up no place. With three
        // bundles above the threshold, places goes 2, 1, 0 and the third is refused.
        if (goods.price() > threshold && places-- > 0)
            offers.push_back(goods);
    }
    return offers;
}

GoodsList bannerOffers(GoodsList bundles, const ProductIds& bought)
{
    constexpr size_t maxShow = 3;
    std::ranges::stable_sort(bundles, {}, &GoodsInfo::price);
    const float paid = highestPricePaid(bundles, bought);
    auto start = std::ranges::find_if(
        bundles, [&](const GoodsInfo& goods) { return bought.contains(goods.id) && goods.price() >= paid; });
    if (start == bundles.end())
        start = bundles.begin();

    // With bundles at 5, 10, 20 and 50 and the one at 20 bought, this holds 20 and 50, and the
    // reverse copy adds 10. If the one at 20 is a one-time product, 50 and 10 remain. With nothing
    // bought, the order is simply ascending.
    GoodsList order(start, bundles.end());
    if (start != bundles.begin()) // The cheapest bundle is not offered to somebody who has bought a dearer one.
        std::reverse_copy(bundles.begin() + 1, start, std::back_inserter(order));
    GoodsList offers = allOffers(std::move(order), bought);
    offers.resize(std::min(offers.size(), maxShow));
    return offers;
}

}
