// Says of a board as it stands whether it is won, still open, or a dead end.
#pragma once

#include "src/tullo/model/game_model.h"
#include "src/tullo/rules/item_solver.h"

namespace tullo {

using Verdict = ItemSolver::Verdict;

class Judge {
public:
    enum class Depth {
        anyMove, // is there a move at all?
        nextBottle, // can another bottle be finished?
    };

    Judge(const GameModel& model, int fullCount, int stepThreshold, bool hasBags)
        : model(model)
        , fullCount(fullCount)
        , stepThreshold(stepThreshold)
        , hasBags(hasBags)
    {
    }

    Verdict evaluate(Depth depth) const;

private:
    bool canAllLeave() const;

    const GameModel& model;
    const int fullCount;
    const int stepThreshold;
    const bool hasBags;
};

}
