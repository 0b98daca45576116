// What the player asked for on the command line.
#pragma once

#include "app/game_start.h"

#include <ctime>
#include <filesystem>
#include <optional>
#include <string>

std::optional<std::tm> dateIn(const std::string& text); // like "2026-10-30 12:00"

struct Options {
    std::filesystem::path package; // the content package
    std::filesystem::path data; // where the player's progress lies; empty for a run that keeps none
    std::filesystem::path backend; // the folder of the servers' stand-in; empty for the one in the data folder
    bool offline = false;
    std::filesystem::path script; // steps to play; empty for a person
    std::filesystem::path pictures; // the folder for a picture of each screen that the script passes; empty for none
    std::optional<uint32_t> seed;
    bool verbose = false;
    bool debug = false; // switches the debug overlay on
    GameStart start;

    // The phone's settings. Where one is empty, the machine's holds.
    std::string language;
    std::optional<std::tm> date; // local time
    std::optional<std::tm> phoneDate; // a wrong date that only the phone shows; not on the command line
    std::string screen; // "WIDTHxHEIGHT"

    // Gives what is wrong in one line, or nothing.
    std::optional<std::string> read(int count, char** words);
};
