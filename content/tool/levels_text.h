// Levels as they are written in levels/: one paragraph a level, one word a bottle. The head of each file explains the signs.
#pragma once

#include "content/tool/build.h"

#include <string>
#include <vector>

namespace content {

struct Bottle {
    enum Kind { Plain, Curtain, Clay, Plaster, Shape, Booster, Video };

    Kind kind = Plain;
    std::string units; // bottom first: a letter is a colour, a capital one is hidden
    int number = 0; // of finished bottles that open a curtain, or of a special shape in its table
    char color = 0; // of the finished bottle that opens a curtain, or of what a special shape takes
};

struct Move {
    int from, to; // bottles, from 0, in the order in which they are written
};

struct Board {
    size_t line = 0; // at which it begins in its file
    int wins = 0; // of a hundred games of a careless player
    bool inColumns = false;
    std::vector<std::vector<Bottle>> groups; // rows from the top, or columns from the left
    std::vector<Move> solution;
};

struct Level {
    int hard = 0; // 0 to 2
    std::vector<Board> seeds; // Each new attempt gets the next one.
};

struct LevelList {
    std::vector<std::string> folders; // further folders of the package with the same levels
    std::string continuedBy; // the list that gives all levels after these, and all settings
    bool bags = false; // the mode in which finished bottles leave the board
    int tutorials = 0;
    int repeatFrom = 1, repeatTo = 0; // what comes again after the last level ...
    int length = 0; // ... until the list has this length
    std::vector<Level> levels;
};

LevelList readLevels(const Path& file); // throws ContentError
std::string writeLevel(const Level& level, int number);
std::string writeBoard(const Board& board);
std::string levelFile(const Board& board, bool bags); // the form that the game reads

}
