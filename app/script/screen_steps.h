// The steps of a script that go by what stands on the screen. They throw a StepFailure.
#pragma once

#include <string>

class ScriptedPlayer;

void pressButton(ScriptedPlayer& player, const std::string& name);
void expectOnScreen(ScriptedPlayer& player, const std::string& text);

// JSON with "scenes", "texts", "buttons", "level" (0 without a board) and "inputOpen" (whether the board takes taps).
void writeScreen(const std::string& file);
std::string describeScreen(); // the same in a few lines, for a person
