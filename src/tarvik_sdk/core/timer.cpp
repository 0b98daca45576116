#include "src/tarvik_sdk/core/timer.h"

#include "platform/base/completion.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"

namespace tarvik {

namespace {

vestra::Scheduler& engineScheduler() { return *vestra::Director::getInstance()->getScheduler(); }

}

void Timer::after(float seconds, std::function<void()> function)
{
    every(seconds, [this, function = std::move(function)] {
        cancel();
        function();
    });
}

void Timer::every(float seconds, std::function<void()> function)
{
    cancel();
    pending = true;
    // The function runs from a copy, because it may set the timer again.
    engineScheduler().schedule([function](float) { os::callIfSet(function); }, this, seconds, false, key);
}

void Timer::cancel()
{
    if (std::exchange(pending, false))
        engineScheduler().unschedule(key, this);
}

void Timer::setPaused(bool paused) { paused ? engineScheduler().pause(this) : engineScheduler().resume(this); }
bool Timer::isPaused() const { return engineScheduler().isPaused(this); }

}
