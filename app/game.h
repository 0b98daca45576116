// The game as the host starts it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

// What is shown first: the game itself, or a single scene to look at.
struct GameStart {
    std::string scene;
    std::vector<std::string> functions; // run in it, in this order
    std::map<std::string, std::string> variables; // set before
    std::optional<uint32_t> group; // the player's test group
    std::optional<uint32_t> level; // to start at
};
extern GameStart gameStart;
