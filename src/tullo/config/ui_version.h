// What each version of the board's look can do. The player's group chooses one; views/scene_files.cpp tells their scene files.
#pragma once

namespace tullo {

struct UiVersion {
    enum class Drain { never, plainBottles, allBottles };
    enum class Sounds { water, sand, secondWater, thirdWater };

    bool hasClickAnimation = false; // a bottle that cannot be picked shakes, and the same scene lifts one that can
    Drain undoDrains = Drain::never; // which bottles give units back the way they were filled
    bool poursOverlap = false; // pours into one bottle do not wait for each other
    bool plainIceBreaks = true; // there are pictures of breaking ice in the plain mode too
    char optimisedPourLetter = 'D'; // in front of the scene files of overlapping pours
    Sounds sounds = Sounds::water;
};

constexpr UiVersion uiVersionOf(int number)
{
    using enum UiVersion::Drain;
    using enum UiVersion::Sounds;
    switch (number) {
    case 3:
    case 7: return { .hasClickAnimation = true, .undoDrains = allBottles };
    case 6: return { .plainIceBreaks = false, .sounds = sand };
    case 8: return { .hasClickAnimation = true, .undoDrains = plainBottles, .poursOverlap = true, .sounds = secondWater };
    case 9: return { .optimisedPourLetter = 'H', .sounds = thirdWater };
    default: return {};
    }
}

}
