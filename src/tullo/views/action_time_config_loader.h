// How long the board's own movements take.
#pragma once

#include <map>

namespace tullo {

enum class ActionTimeType : int {
    ENTER = 1,
    SUCCEED,
    FAIL,
    SELECT_ITEM,
    MOVE_ITEM,
    FINISH_BOARD_ITEM,
    UNDO,
    UNLOCK,
    SWAP,
    ADD_BOARD_ITEM, // the other bottles move to their new places
    MOVE_BOARD_ITEM,
};

class ActionTimeConfigLoader {
public:
    static ActionTimeConfigLoader& getInstance(); // reads the table on first use
    float getActionTime(ActionTimeType type) const; // seconds

private:
    void _loadData();

    std::map<ActionTimeType, float> times;
};

}
