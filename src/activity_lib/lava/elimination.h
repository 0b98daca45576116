// Who stays in the lava race, and how the few figures on its page stand for the whole crowd.
#pragma once

#include <functional>

namespace actlib {

struct LavaStage {
    int number = 1; // The stage that the player's level has led to, counted from 1.
    bool isLast = false;
    int botsBefore = 0; // Those that were still in the race.
    int seconds = 0; // That the level took.
    int playersLevel = 0;
};

// How many bots reach the stage. At the first stage it may be more than there are. `draw(n)` gives 0 to n - 1.
int botsThatAdvance(const LavaStage& stage, const std::function<int(int)>& draw);

struct LavaCrowd {
    int figures = 0; // On the page, the player's among them.
    int playersBefore = 0, playersAfter = 0;
    bool isAtStart = false, playerFalls = false;

    int figuresThatJump() const; // The others fall.
};

}
