/*
 * Works out by stage, pace and chance how many bots go on in the race, and then how many of the
 * page's figures jump to stand for them.
 */
#include "src/activity_lib/lava/elimination.h"

#include <algorithm>

namespace actlib {

namespace {

using LavaDraw = std::function<int(int)>;

constexpr int firstLevelOfSoleWinners = 300;

// The faster the first level is played, the fewer bots keep up.
int botsAtFirstStage(int seconds, const LavaDraw& draw)
{
    constexpr struct {
        int fromSeconds, least, spread;
    } paces[] { { 300, 60, 20 }, { 120, 50, 20 }, { 80, 20, 15 } };
    // The first match wins, so the slowest pace comes first: 150 seconds give 50 to 69 bots, and
    // less than 80 give 15 to 18.
    for (const auto& pace : paces) {
        if (seconds >= pace.fromSeconds)
            return pace.least + draw(pace.spread);
    }
    return 15 + draw(4);
}

int botsAtEarlyStage(int bots, int seconds, const LavaDraw& draw)
{
    if (seconds < 120)
        return bots > 10 ? bots / 2 : bots - draw(2);
    if (seconds < 300)
        return bots > 10 ? static_cast<int>(bots * 0.7) : bots;
    return static_cast<int>(bots * 0.8);
}

int botsAtLateStage(int bots, const LavaDraw& draw)
{
    if (bots > 10)
        return bots / 2;
    return draw(bots <= 5 ? 4 : 3) == 0 ? bots - 1 : bots;
}

}

int botsThatAdvance(const LavaStage& stage, const LavaDraw& draw)
{
    if (stage.number == 1)
        return botsAtFirstStage(stage.seconds, draw);
    const int bots = stage.botsBefore;
    const bool isEarly = stage.number <= 4;
    const int thinned = isEarly ? botsAtEarlyStage(bots, stage.seconds, draw) : botsAtLateStage(bots, draw);
    // A cut that leaves fewer than 8, or 4 from stage 5 on, is dropped: 12 bots halved to 6 at
    // stage 3 stay 12.
    const int advancing = thinned >= (isEarly ? 8 : 4) ? thinned : bots;
    if (!stage.isLast)
        return advancing;
    if (draw(100) <= 4 && stage.playersLevel >= firstLevelOfSoleWinners)
        return 0;
    // If nobody has dropped out before the end, one bot still may.
    return advancing == bots ? std::max(0, bots - draw(2)) : advancing;
}

int LavaCrowd::figuresThatJump() const
{
    const int gone = playersBefore - playersAfter;
    const int falling = gone <= 0 ? 0 : isAtStart ? 3 : gone <= 5 ? 1 : 2;
    const int jumping = figures - falling;
    // Ten figures for 50 players before and 30 after: 2 fall and 8 jump. Six figures with 2
    // players left would have 4 jump, so it becomes 2.
    const int wanted = jumping > playersAfter || jumping <= 0 ? playersAfter : jumping;
    return std::max(0, std::min(wanted, figures - (playerFalls ? 1 : 0)));
}

}
