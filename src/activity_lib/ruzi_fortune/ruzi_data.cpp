/*
 * Gathers the chances of the reels from the configuration into one SpinOdds for the draw, and
 * keeps the saved stage within its range.
 */
#include "src/activity_lib/ruzi_fortune/ruzi_data.h"

#include "src/kiv_core/text.h"

#include <algorithm>

namespace actlib {

SpinOdds RuziConf::odds() const
{
    SpinOdds odds;
    odds.floor = getFloors2BigReward();
    for (int alike = 1; alike <= 3; alike++) {
        odds.chances[alike - 1] = getPro(alike);
        // Symbols and `alike` count from 1, the lists from 0: symbol 4 of a pair is weights[1][3].
        for (int symbol = 1; symbol <= getJackPotTotalType(); symbol++)
            odds.weights[alike - 1].push_back(getPro(alike, symbol));
    }
    return odds;
}

int RuziConf::getEntryDogCoins() const { return kivcore::leadingInt(text("entryDogCoins")); }

float RuziConf::chance(Text path) const { return static_cast<float>(kivcore::leadingDouble(text("probability", path))); }

void RuziUserData::setRewardTimesStage(int chosen)
{
    if (chosen >= 1 && chosen <= highestRewardTimesStage)
        stage.set(chosen);
}

}
