// Judges a board: won, still open, or a dead end.
#pragma once

#include "src/tullo/model/board_item_model.h"

namespace tullo {

class ItemSolver {
public:
    enum Verdict : int { WON = 0, OPEN = 1, DEAD_END = 2 };

    // `spareTops` has an entry for each unlocked spare slot, null when it is empty. Looks for a way to finish another bottle;
    // gives up, and answers OPEN, once it has seen more than `budget` + 1 boards. With 0 it only asks whether there is a move at
    // all.
    static int evaluateState(const BoardItems& boardItems, const Items& spareTops, int fullCount, int budget);
};

}
