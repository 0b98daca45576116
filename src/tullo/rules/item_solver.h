// Judges a board: won, still open, or a dead end.
#pragma once

#include "src/tullo/model/board_item_model.h"

namespace tullo {

class ItemSolver {
public:
    enum Verdict : int { WON = 0, OPEN = 1, DEAD_END = 2 };

    // `spareTops` has an entry for each unlocked spare slot, null when it is empty.
    //
    // Looks for a way to finish another bottle by pours that keep a run of colour together. It gives up, and answers OPEN, once
    // it has seen more than `budget` + 1 boards; with 0 it only asks whether there is such a pour at all. Where there is no way,
    // pours that split a run still save the board if they finish a bottle within `splitBudget` + 1 boards.
    static Verdict evaluateState(
        const BoardItems& boardItems, const Items& spareTops, int fullCount, int budget, int splitBudget = 1000);
};

}
