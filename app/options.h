// What the player asked for on the command line.
#pragma once

#include "app/game.h"

#include <filesystem>
#include <optional>
#include <string>

// A new folder, which goes with the object.
class ScratchFolder {
public:
    ~ScratchFolder();
    const std::filesystem::path& make();

private:
    std::filesystem::path path;
};

struct Options {
    std::filesystem::path package; // the content package
    std::filesystem::path data; // where the player's progress lies
    std::filesystem::path script; // steps to play; empty for a person
    std::optional<uint32_t> seed;
    GameStart start;
    ScratchFolder scratch; // for the progress of a script

    // Gives what is wrong in one line, or nothing.
    std::optional<std::string> read(int count, char** words);
};
