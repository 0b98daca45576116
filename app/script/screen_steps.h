// The steps of a script that go by what stands on the screen. They throw a StepFailure.
#pragma once

#include <string>
#include <vector>

class ScriptedPlayer;

// The player looks at the button for so many seconds first.
void pressButton(ScriptedPlayer& player, const std::string& name, float look = 0);

// Presses the first of the ways on that can be hit, again and again, until one of the goals can be hit and stays so.
// Gives the scenes in which it has pressed.
using ButtonNames = std::vector<std::string>;
std::vector<std::string> reachButton(ScriptedPlayer& player, const ButtonNames& goals, const ButtonNames& waysOn);

void expectOnScreen(ScriptedPlayer& player, const std::string& text);

// JSON with "scenes", "texts", "buttons", "level" (0 without a board) and "inputOpen" (whether the board takes taps).
void writeScreen(const std::string& file);
std::string describeScreen(); // the same in a few lines, for a person
