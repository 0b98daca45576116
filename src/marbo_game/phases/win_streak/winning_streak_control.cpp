/*
 * Derives the capped count and the extra time from the recorded streak: five wins count as 3 and
 * give 30 seconds.
 */
#include "src/marbo_game/phases/win_streak/winning_streak_control.h"

#include <algorithm>

namespace z5 {

int WinningStreakControl::getCountForHourglass() const { return std::min(getWinningCounts(), getWinningCountsMaxForHourglass()); }

int WinningStreakControl::getAddPrelevelTime() const
{
    constexpr int secondsPerWin = 10;
    return secondsPerWin * getCountForHourglass();
}

void WinningStreakControl::setCount(int wins)
{
    if (delegate.isWinStreakOpen())
        record.setWinstrCounts(wins);
}

}
