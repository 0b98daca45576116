// One potion, in the pool or on a shelf. It shows itself and reports taps; what a tap does is up to its owner.
#pragma once

#include "src/activity_lib/cauldron/magic_data.h"
#include "src/activity_lib/pages/activity_page.h"

namespace actlib {

class MagicBottleCtl : public vestra::Node {
public:
    enum class Move { entry, placement, back, show, flight };

    static MagicBottleCtl* create(const MagicConf& conf, int colour);

    int getColor() const { return colour; }
    bool getHasSettle() const { return isSettled; }
    bool settleBottle(int correctColour, bool animate, float delay); // Shows whether it stands right, and tells so.

    // The points are in the world. The bottle takes no taps until it has arrived.
    void bottleAnimation(Move move, vestra::Vec2 from, vestra::Vec2 to, Done arrived, float delay = 0);
    void resize(float from, float to, float seconds, float delay = 0);
    void standOn(Node* place); // At its origin, and at rest.
    void playAnimDumping(bool tiltLeft); // It leaves when it is empty.
    void safeRelease(); // Also from its own callbacks.

    Done onTapped, onMarkTapped; // The mark takes the bottle's place when it has stood wrong.

private:
    void arrive();

    int colour = 1;
    bool isSettled = false, isMoving = false;
    Done onArrived;
    ScriptScene scene;
    vestra::Weak<Node> skeletonHolder, movedNode;
};

}
