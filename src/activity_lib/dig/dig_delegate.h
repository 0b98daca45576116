// What the dig game tells its host, and asks of it. The host outlives the board and its top effect node.
#pragma once

#include "platform/engine/object/geometry.h"

namespace vestra {
class Node;
}

namespace actlib {

struct DigTargetInfo {
    vestra::Vec2 position; // In the world.
    float scale = 1;
};

class DigDelegate {
public:
    virtual ~DigDelegate() = default;

    virtual vestra::Node* getTopEffectNode() = 0; // Collected objects fly on it.
    virtual DigTargetInfo getTargetInfo(int objectId) = 0;
    virtual void onCollected(int objectId) = 0; // Its flight has ended.

    // Ask for the count instead of using `value`: a dig first reports the new count and then the change, other calls only the
    // change.
    virtual void onPickaxesCountChanged(int value) = 0;
    virtual void onPickaxesNotEough() = 0;
    virtual void onAlreadyCleared() = 0; // The tap was beside the board, or on a grid that was empty from the start.

    // The dig game never calls these; a host learns of both from its own screen.
    virtual void onGameEnter() { }
    virtual void onGameExit() { }
};

}
