// The effects of the dig game. Their scenes come from pools, so that a dig loads nothing.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/dig/dig_delegate.h"
#include "src/activity_lib/dig/dig_level.h"
#include "src/activity_lib/framework/activity_utils.h"

#include <array>

namespace actlib {

class DigEffectCache {
public:
    enum Kind { brick, pickaxe, collect, kinds };

    static DigEffectCache* getInstance();
    DigEffectCache(); // Fills the pools.

    vestra::Node* take(Kind kind, vestra::Node* parent); // A new one when the pool is empty; null without its scene file.
    void giveBack(Kind kind, vestra::Node* effect);

private:
    std::array<vestra::RefVector<vestra::Node>, kinds> pools;
};

void playPickaxe(vestra::Node* parent, vestra::Vec2 place, Done hit);
void playBrickBurst(vestra::Node* parent, vestra::Vec2 place);

// The object's sprite makes way for an effect on the delegate's node, which rises and flies to the object's target.
void playCollect(vestra::Node* sprite, const DigItem& object, DigDelegate& delegate);

}
