// How the host starts the library.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace vestra {
class Application;
}

// What is shown first: the game itself, or a single scene to look at.
struct GameStart {
    std::string scene;
    std::string sample; // of it; empty for its first
    std::optional<uint32_t> page; // of a contact sheet, from 1
    std::vector<std::string> functions; // run in it, in this order
    std::map<std::string, std::string> variables; // set before
    std::optional<uint32_t> group; // the test group that a new player gets
    std::optional<uint32_t> level; // to start at
};

vestra::Application& createApplication(const GameStart& start);
bool launchApplication(vestra::Application& application, const GameStart& start);
