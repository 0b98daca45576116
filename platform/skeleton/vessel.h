// A glass that holds liquid. However it is held, the surface stays level and the amount the same.
#pragma once

#include "platform/engine/object/geometry.h"

#include <string>
#include <vector>

namespace skeleton {

// How wide an outline is at each height, and how much of it lies below.
class Profile {
public:
    struct Chord {
        float left, right;
    };

    void measure(const std::vector<vestra::Vec2>& outline, vestra::Vec2 up); // of length 1
    float shareBelow(float height) const; // of the whole area, 0 to 1
    float heightOf(float share) const;
    Chord chordAt(float height) const; // distances to the right, seen with `up` on top
    float bottom() const { return levels.front().height; }

private:
    struct Level {
        float height, left, right, areaBelow;
    };
    std::vector<Level> levels; // one a corner, from the lowest
};

struct Vessel {
    std::string name;
    int bone = 0;
    int surface = 0; // a bone on `bone`: its y is the level in the upright glass; it rides on the middle of the surface
    int stretch = -1; // a bone on `surface`: is scaled with the surface, 1 at the widest place
    int spout = -1; // a bone on `bone`: sits on the lower lip, and is of no size until the liquid gets there
    float depth = 0; // surfaces are seen from a little above: half the height of their ellipse
    std::vector<vestra::Vec2> outline; // in the space of `bone`, from lip to lip; what is hollow from the side counts as filled
    Profile upright;
    float width = 0; // at the widest place
};

}
