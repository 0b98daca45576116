// Grades a level: how often somebody wins it who pours onto the same colour whenever he can, and else anywhere.
#pragma once

#include "content/tool/levels_text.h"

#include <random>

namespace content {

struct Grade {
    int wins = 0; // of a hundred
    std::vector<Move> solution; // the shortest game that was won
};

Grade playCarelessly(const Level& level, bool bags, int games, std::mt19937& random);

}
