/*
 * Keeps the moves as a stack with the newest at the back; popping an empty history gives a zero
 * record, for which isMove() is false.
 */
#include "src/tullo/model/undo_model.h"

namespace tullo {

void UndoModel::record(int fromId, int toId, int count)
{
    history.push_back({ static_cast<uint16_t>(fromId), static_cast<uint16_t>(toId), static_cast<uint8_t>(count) });
}

ItemMoveData UndoModel::getLastStepOperations() const { return history.empty() ? ItemMoveData {} : history.back(); }

ItemMoveData UndoModel::popLastStepOperations()
{
    ItemMoveData last = getLastStepOperations();
    if (!history.empty())
        history.pop_back();
    return last;
}

}
