// The moves that can be taken back, oldest first.
#pragma once

#include "src/tullo/model/board_records.h"

#include <vector>

namespace tullo {

class UndoModel {
public:
    void record(int fromId, int toId, int count);
    int getOperationHistorySize() const { return static_cast<int>(history.size()); }
    ItemMoveData getLastStepOperations() const; // all zero when there is none
    ItemMoveData popLastStepOperations();
    void reset() { history.clear(); }

    const ItemMoveData* _getUndoData() const { return history.data(); }
    void _setUndoData(const ItemMoveData* data, int count) { history.assign(data, data + count); }

private:
    std::vector<ItemMoveData> history;
};

}
