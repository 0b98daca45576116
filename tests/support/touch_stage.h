// A stage with a finger to touch it, on a clock that moves with the frames only. Before each frame, other threads finish their
// work for the earlier ones, however busy the machine is. Random numbers repeat; --gtest_random_seed=N gives others.
#pragma once

#include "platform/engine/input/event_dispatcher.h"
#include "tests/support/stage.h"

#include <gmock/gmock.h>

class TouchStage : public Stage {
protected:
    using Phase = vestra::EventDispatcher::TouchPhase;

    // The scene stands already when the constructors of the tests run.
    TouchStage();
    ~TouchStage() override;
    void SetUp() override { }

    void frame(float dt) { director->runFrame(dt, vestra::Director::FrameEnd::Visited); }

    void touch(Phase phase, vestra::Vec2 point, int64_t id = 1);
    void tap(vestra::Vec2 point);
    // Moves the finger in equal steps, each taking so long.
    void drag(vestra::Vec2 from, vestra::Vec2 to, int steps = 5, float secondsAStep = 1 / 60.f);
    void letGo(vestra::Vec2 point) { touch(Phase::Ended, point); }
};
