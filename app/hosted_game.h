// Gives the game a window, input, files, servers and the Java application layer, and drives its frames. Once in a process.
#pragma once

#include "app/options.h"
#include "app/script/scripted_player.h"

namespace backend {
class Backend;
class GuildServer;
}

// What a script or a monkey needs to play the game. It is handed over after the launch and before the first frame.
struct ScriptedGame {
    ScriptedPlayer& player;
    backend::Backend& servers;
    backend::GuildServer* guilds; // null unless this game runs the servers
};
using ScriptedPlay = std::function<std::optional<std::string>(const ScriptedGame&)>; // gives what went wrong, or nothing

// Gives the exit status. `play` is called only when the options name a script.
int hostGame(const Options& options, const ScriptedPlay& play);

constexpr int cannotStart = 2;
int stop(int status, const std::string& problem); // tells the problem, and gives the status back
