// Plays the launches of a script, one after the other on the same player's folder.
#pragma once

#include "app/hosted_game.h"
#include "app/script/script.h"

using LaunchPlay = std::function<std::optional<std::string>(const Script::Launch&, ScriptedPlayer&)>; // gives what went wrong

// Both give the exit status. The game can start only once in a process, so the second gives each launch a process of its own.
int hostLaunch(Options options, const Script::Launch& launch, const LaunchPlay& play);
int hostLaunches(Options options, const std::vector<Script::Launch>& launches, const LaunchPlay& play);
