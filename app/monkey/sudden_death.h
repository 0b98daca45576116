// Kills the game between any two of its writes.
//
// A game that really died in the middle of a frame could not tell what that frame would have given the player. So the files are
// copied before one of the frame's writes, the frame ends, and the next launch gets the copy.
#pragma once

#include <filesystem>
#include <random>

namespace monkey {

class SuddenDeath {
public:
    SuddenDeath(std::filesystem::path gameFiles, uint32_t seed); // It sees the writes of the thread that makes it.
    ~SuddenDeath();

    void beforeWrite(int weight);
    void forgetFrame() { weights = 0, hasCopy = false; }

    [[noreturn]] void strike() const; // At the copy's moment, if this frame has made one.
    static void restoreCopy(const std::filesystem::path& gameFiles); // Before the next launch.

private:
    const std::filesystem::path gameFiles;
    std::mt19937 random;
    int weights = 0; // Of this frame's writes so far.
    bool hasCopy = false;
};

}
