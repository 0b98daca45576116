/*
 * Finds the booster that an asset belongs to by searching the booster table in order.
 */
#include "src/marbo_game/common/booster_table.h"

namespace z5 {

ItemType costType(z5GameAssetType asset)
{
    for (const Booster& booster : boosterTable) {
        // Timed forms are compared only for boosters that have one. Clock's is none, so without
        // the check the asset none would count as Clock.
        if (booster.asset == asset || (booster.isPreLevel() && timedFormOf(booster.asset) == asset))
            return booster.type;
    }
    return ItemType::PreDoubleStar;
}

}
