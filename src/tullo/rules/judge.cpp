#include "src/tullo/rules/judge.h"

#include <algorithm>

namespace tullo {

Verdict Judge::evaluate(Depth depth) const
{
    Items spareTops;
    for (const SpareSlotModel* slot : model.getSpareSlots()) {
        if (slot->isUnlocked())
            spareTops.push_back(slot->isEmpty() ? nullptr : slot->getItems().back());
    }
    const int budget = depth == Depth::anyMove ? 0 : stepThreshold;
    const Verdict verdict = ItemSolver::evaluateState(model.getBoardItems(), spareTops, fullCount, budget, stepThreshold);
    return verdict == Verdict::WON && hasBags && !canAllLeave() ? Verdict::OPEN : verdict;
}

// With bags the level ends when all bottles have left. One that is full of its colour, but closed or with a hidden unit, stays.
bool Judge::canAllLeave() const
{
    return std::ranges::none_of(model.getBoardItems(), [](const BoardItemModel* bottle) {
        const bool closed = bottle->getType() == BoardItemModelType::CURTAIN || bottle->getType() == BoardItemModelType::PLASTER;
        return bottle->isVisible() && !bottle->isEmpty() && (closed || !bottle->isFull() || !bottle->isUniformFilled());
    });
}

}
