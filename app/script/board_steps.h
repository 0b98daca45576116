// The steps of a script that play the board in the running scene, by taps. They throw a StepFailure.
#pragma once

#include "platform/engine/object/geometry.h"

#include <cstdint>

class ScriptedPlayer;
namespace tullo {
class BoardItemController;
class GameView;
}

// Makes these pours of the level's solution. After the last one it returns when the level is won, while the pour still runs.
void solveLevel(ScriptedPlayer& player, size_t from = 0, size_t to = SIZE_MAX);
void loseLevel(ScriptedPlayer& player); // returns when the dead end has been judged

tullo::GameView* findBoard(); // null when none is visible
vestra::Vec2 middleOfBottle(const tullo::BoardItemController& bottle);
int levelOnScreen(); // 0 without a board
bool isBoardOpen(); // whether a tap would reach the bottles
