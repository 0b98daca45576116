/*
 * Fixes clock, thread order and both random generators before the scene is made, so that its
 * creation repeats too. Touches go straight to the dispatcher and run no frame.
 */
#include "tests/support/touch_stage.h"

#include "platform/base/errand.h"
#include "platform/base/random.h"

TouchStage::TouchStage()
{
    os::clock::freeze(1700000000);
    os::Errand::setOrdered(true);
    os::seedRandom(GTEST_FLAG_GET(random_seed));
    std::srand(GTEST_FLAG_GET(random_seed));
    Stage::SetUp();
}

TouchStage::~TouchStage() { os::Errand::setOrdered(false); }

void TouchStage::touch(Phase phase, vestra::Vec2 point, int64_t id)
{
    director->getEventDispatcher()->dispatchTouches(phase, 1, &id, &point);
}

void TouchStage::tap(vestra::Vec2 point)
{
    touch(Phase::Began, point);
    touch(Phase::Ended, point);
}

void TouchStage::drag(vestra::Vec2 from, vestra::Vec2 to, int steps, float secondsAStep)
{
    touch(Phase::Began, from);
    // From x 0 to 100 in 5 steps, the moves report 20, 40, 60, 80 and 100. The finger stays down
    // until letGo().
    for (int i = 1; i <= steps; ++i) {
        os::clock::shift(secondsAStep);
        touch(Phase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(steps)));
    }
}
