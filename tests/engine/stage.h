// A running scene without a window, and a finger to touch it with.
#pragma once

#include "platform/base/clock.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/scene.h"

#include <gmock/gmock.h>

// Base for tests that need a director with a running scene. The director is shared by the process,
// so it is reset both before and after a test.
class Stage : public testing::Test {
protected:
    using Phase = vestra::EventDispatcher::TouchPhase;

    Stage()
    {
        // Time stands still unless a test shifts it, so speeds come out the same in each run.
        os::clock::freeze(1700000000);
        director.reset();
        scene = vestra::Scene::create();
        director.runScene(scene);
        frame(0);
    }
    ~Stage() override
    {
        // Dropped first, so that the fixture does not hold the scene beyond the director's reset.
        scene = nullptr;
        director.reset();
        os::clock::reset();
    }

    void frame(float dt) { director.runFrame(dt, vestra::Director::FrameEnd::Visited); }

    void touch(Phase phase, vestra::Vec2 point, int64_t id = 1)
    {
        director.getEventDispatcher()->dispatchTouches(phase, 1, &id, &point);
    }
    void tap(vestra::Vec2 point)
    {
        touch(Phase::Began, point);
        touch(Phase::Ended, point);
    }
    // Moves the finger in equal steps, each taking so long.
    void drag(vestra::Vec2 from, vestra::Vec2 to, int steps = 5, float secondsAStep = 1 / 60.f)
    {
        // The finger stays down until letGo(). The clock moves before each step, so that a speed
        // can be measured, but no frame is run.
        touch(Phase::Began, from);
        for (int i = 1; i <= steps; ++i) {
            os::clock::shift(secondsAStep);
            touch(Phase::Moved, from.lerp(to, static_cast<float>(i) / static_cast<float>(steps)));
        }
    }
    void letGo(vestra::Vec2 point) { touch(Phase::Ended, point); }

    vestra::Director& director = *vestra::Director::getInstance();
    vestra::RefPtr<vestra::Scene> scene;
};
