// A stage with a finger to touch it, on a clock that moves with the frames only.
#pragma once

#include "platform/engine/input/event_dispatcher.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

class TouchStage : public Stage {
protected:
    using Phase = vestra::EventDispatcher::TouchPhase;

    // The scene stands already when the constructors of the tests run.
    TouchStage()
    {
        os::clock::freeze(1700000000);
        Stage::SetUp();
    }
    void SetUp() override { }

    void frame(float dt) { director->runFrame(dt, vestra::Director::FrameEnd::Visited); }

    void touch(Phase phase, vestra::Vec2 point, int64_t id = 1)
    {
        director->getEventDispatcher()->dispatchTouches(phase, 1, &id, &point);
    }
    void tap(vestra::Vec2 point)
    {
        touch(Phase::Began, point);
        touch(Phase::Ended, point);
    }
    // Moves the finger in equal steps, each taking so long.
    void drag(vestra::Vec2 from, vestra::Vec2 to, int steps = 5, float secondsAStep = 1 / 60.f)
    {
        touch(Phase::Began, from);
        for (int i = 1; i <= steps; ++i) {
            os::clock::shift(secondsAStep);
            touch(Phase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(steps)));
        }
    }
    void letGo(vestra::Vec2 point) { touch(Phase::Ended, point); }
};
