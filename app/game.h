// The game as the host starts it.
#pragma once

#include <map>
#include <string>
#include <vector>

// What is shown first: the game itself, or a single scene to look at.
struct GameStart {
    std::string scene;
    std::vector<std::string> functions; // run in it, in this order
    std::map<std::string, std::string> variables; // set before
};
extern GameStart gameStart;
