// Grades a board: how often somebody wins it who pours onto the same colour whenever he can, and else anywhere. He plans nothing,
// but like a real player he does not go round in circles: he never returns to a position that he has seen.
#pragma once

#include "content/tool/levels_text.h"

#include <random>

namespace content {

struct Grade {
    int wins = 0; // of a hundred
    std::vector<Move> solution; // the shortest game that was won
};

Grade playCarelessly(const Board& board, bool bags, int games, std::mt19937& random);
Grade gradeOf(const Board& board, bool bags); // from many games, and the same each time

}
