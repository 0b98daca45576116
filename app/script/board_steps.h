// The steps of a script that play the board in the running scene, by taps. They throw a StepFailure.
#pragma once

class ScriptedPlayer;

void solveLevel(ScriptedPlayer& player); // returns when the level is won, while the last pour still runs
void loseLevel(ScriptedPlayer& player); // returns when the dead end has been judged

int levelOnScreen(); // 0 without a board
bool isBoardOpen(); // whether a tap would reach the bottles
