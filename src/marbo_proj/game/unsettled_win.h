// A win raises the level at once, but its coins, its chest and what the activities collect come only when the player leaves
// the success page. In between it is kept in the user defaults, so that the launch after a kill can still settle it.
#pragma once

#include "src/marbo_proj/features/game_play_data.h"

namespace z5::unsettledWin {

// Call each of these in the same batch as the change that it records, so that a kill keeps both or neither.
void remember(const z5GamePlayData& win);
void noteChestTaken();
void forget();

void settle(); // As if the player had taken the chest and the fewest coins. Does nothing without such a win.

}
