// How liquid in a moved glass swings and settles.
#pragma once

#include "platform/engine/object/matrix.h"

namespace skeleton {

class Slosh {
public:
    void update(float dt, const vestra::Mat4& place); // of the glass in the world
    float getAngle() const; // of the surface against the level, in radians

private:
    vestra::Vec2 position, velocity;
    float turn = 0;
    float angle = 0, speed = 0;
    int seen = 0; // frames; place and speed of a glass are known after two
};

}
