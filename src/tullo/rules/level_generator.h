// Makes the board of a level file.
#pragma once

#include "src/tullo/model/game_model.h"

#include <string>

namespace tullo {

constexpr int unitsInABag = 4;

class GameModelFromLevelGenerator {
public:
    // False, with the model empty, for a text that makes no playable board.
    static bool generateGameModel(const std::string& levelText, GameModel& model, int fullCount, int level);
};

BoardItemModel* createPlainBottle(int fullCount); // of the configured size; it lives to the end of the frame unless it is kept
ColorCounts countUnitsOfLevel(const std::string& levelText); // by colour; empty for a text that is no level

}
