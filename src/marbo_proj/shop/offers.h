// Which goods a player is shown, by the products that they have bought. Goods that can be bought only once leave when bought.
#pragma once

#include "src/marbo_proj/shop/catalogue.h"

#include <set>

namespace z5 {

using GoodsList = std::vector<GoodsInfo>;
using ProductIds = std::set<std::string>;

GoodsList allOffers(GoodsList catalogue, const ProductIds& bought);

// The short list of the shop page: the first pack of coins and the first two bundles that cost more than any purchase so far.
GoodsList firstOffers(const GoodsList& catalogue, const ProductIds& bought);

// Up to three bundles: the dearest that was bought, then dearer ones, then cheaper ones.
GoodsList bannerOffers(GoodsList bundles, const ProductIds& bought);

}
