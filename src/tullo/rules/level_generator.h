// Makes the board of a level file.
#pragma once

#include "src/tullo/model/game_model.h"

#include <string>

namespace tullo {

class GameModelFromLevelGenerator {
public:
    // False, with the model empty, for a text that makes no playable board.
    static bool generateGameModel(const std::string& levelText, GameModel& model, int fullCount, int level);
};

}
