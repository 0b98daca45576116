// A made-up touch that goes through the window like a real one, a frame later.
#pragma once

#include "platform/engine/object/geometry.h"

#include <cstdint>
#include <set>

namespace zaroz {

class ReplayedTouch {
public:
    static void tap(const vestra::Vec2& point); // whole

    void begin(const vestra::Vec2& point);
    void end(const vestra::Vec2& point); // each 0.1 s later, so that a quick tap is seen
    void cancel(const vestra::Vec2& point);
    bool isArrival(int64_t touchId) { return onTheWay.erase(touchId) > 0; } // of one that begins; true once

private:
    intptr_t id = 0; // below 0, where no finger is
    bool down = false;
    std::set<int64_t> onTheWay;
};

}
