// What a monkey keeps in its folder from one launch of the game to the next: "steps.txt" for people, "memory.json" for itself.
#pragma once

#include "app/monkey/goods.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace monkey {

struct Memory {
    static Memory read(const std::filesystem::path& folder); // Empty before the first launch.
    void write(const std::filesystem::path& folder) const;

    int touches = 0; // Presses, taps and drags; those that solve or lose a level do not count.
    int launches = 0;
    double clock = 0; // The true time when the game ended.
    int phoneIsAhead = 0; // Seconds between that and what the phone showed.
    int day = 0; // Of the last launch, as the phone showed it. The game keeps that day's tasks until it is launched again.
    std::map<std::string, int> presses; // By button.
    std::set<std::string> scenes; // All that were on the screen.

    std::vector<Goods> goodsAtEnd; // The next launch must find one of these.
    std::string lastPayout; // Empty unless the game was killed shortly after one.
    std::vector<std::string> lastButtons; // The latest that were pressed, which led to that payout.
};

class Diary {
public:
    static constexpr int failed = 3; // The exit status of a launch that has found a fault.

    explicit Diary(std::filesystem::path folder);

    void note(const std::string& line); // Written at once, so that a crash leaves it.
    [[noreturn]] void fail(const std::string& fault); // Notes it with what is on the screen, and ends the process.
    void keepMemory();

    const std::filesystem::path folder;
    Memory memory;

private:
    std::ofstream steps;
};

}
