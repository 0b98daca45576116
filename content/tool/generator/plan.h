// What each level shall be: how hard, how large, and what stands on its board.
#pragma once

#include <string>

namespace content {

struct Plan {
    enum Shape { None, Heart, Gourd }; // by their numbers in the table of special shapes

    int hard = 0;
    int wins = 0; // of a careless player's hundred games
    int colors = 3;
    int seeds = 1;
    int spare = 2; // the room that is left, in bottles
    bool partlyFilled = false; // That room is spread over all bottles.
    int hidden = 0; // bottles of which only the top is seen
    std::string covers {}; // a digit for each covered bottle: how many finished ones open it
    int keyBottles = 0; // One bottle is closed until so many of one colour are finished.
    bool clay = false, plaster = false, video = false, inColumns = false;
    Shape shape = None;
};

Plan planWithBags(int number);
Plan planPlain(int number);

}
