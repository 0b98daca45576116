// What the player owns, as counts by name.
//
// Timed goods count the seconds that are left at "clock". When they have run out, the count goes on below 0, since they are back
// when the phone's date is set back; 0 means that there were none. A waiting pack counts as the cards that it holds, so opening
// it leaves "cards" as it was. An entry that ends with `inUse` is 1 while the booster works in the current level.
#pragma once

#include "src/marbo_game/common/assets.h"

#include <map>
#include <string>

namespace monkey {

using Goods = std::map<std::string, int>;
inline const std::string inUse = " in use";

Goods goodsNow(); // Timed goods that have run out are 0.
Goods agedUntilNow(Goods goods); // What the passing of time alone has made of them.
Goods withRunOutTimes(Goods goods, const Goods& aged); // Those of `aged` are taken over.
Goods owned(Goods goods); // Without the times that have run out.
Goods goodsIn(z5::z5GameAssetType asset, int count); // Empty for lives and tokens, which come and go by rules of their own.

Goods sum(Goods goods, const Goods& added); // Neither result has an entry of 0.
Goods difference(Goods goods, const Goods& taken);
Goods grantable(Goods goods); // Without the level and the other entries that only tell the player's progress.
Goods withoutMarks(Goods goods); // Without those of the boosters that are in use.
std::string listed(const Goods& goods);

// The album is emptied by design when its season ends, and when it is upgraded after its reward.
struct AlbumRound {
    static AlbumRound now();
    bool isOver() const;

    double seasonEnd = 0;
    bool isRewardPaid = false;
};

}
