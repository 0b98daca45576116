// Finds a way to lose a level.
#pragma once

#include "src/tullo/model/board_item_model.h"

#include <optional>
#include <vector>

struct Pour {
    int from, to; // the ids of two bottles
};

// Pours after which no move is left. The bottles stay as they are, and the same board always gives the same answer.
std::optional<std::vector<Pour>> findDeadEnd(const tullo::BoardItems& bottles);
