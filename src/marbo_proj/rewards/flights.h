// Rewards that fly to where the player keeps them. Flights only show: what they carry has been granted before.
#pragma once

#include "platform/engine/scene/node.h"

#include <functional>
#include <vector>

namespace z5 {

// The target of a reward whose counter is not on the screen. Nothing flies there, but every callback still comes.
inline const vestra::Vec2 nowhere { -1, -1 };

vestra::Vec2 flightTargetOf(const vestra::Node* counter); // Its centre in the world; nowhere for null.

// Ten to twenty coins burst out and fly one after another, while the amount rises from their start.
struct CoinFlight {
    vestra::Vec2 from, to; // In the world.
    int amount = 0;
    std::function<void()> landed;

    void start(vestra::Node* parent) const;
};

// A picture swings to its target, with a tail of sparks and a streak of light, and fades there.
struct PropFlight {
    static constexpr float usualSpeed = 100, speedOfLives = 500;

    vestra::Node* picture = nullptr;
    std::vector<vestra::Node*> leftBehind; // Its glow and labels, which fade when it sets off. Any may be null.
    vestra::Vec2 to; // In the world.
    float delay = 0;
    float speed = usualSpeed;
    std::function<void()> arrived;

    void start() const;
};

}
