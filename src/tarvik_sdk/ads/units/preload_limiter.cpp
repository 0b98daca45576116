/*
 * addTask queues work and keeps a timer of 0.6 seconds running; processTask runs one task per tick
 * and stops the timer when the queue is empty.
 */
#include "src/tarvik_sdk/ads/units/preload_limiter.h"

#include "platform/base/singleton.h"

namespace ad {

PreloadLimiter* PreloadLimiter::getInstance() { return os::singleton<PreloadLimiter>(); }

void PreloadLimiter::addTask(std::function<void()> task)
{
    constexpr float secondsBetweenTasks = 0.6F;
    tasks.push_back(std::move(task));
    if (!tick.isPending())
        tick.every(secondsBetweenTasks, [this] { processTask(); });
}

void PreloadLimiter::processTask()
{
    const auto task = std::move(tasks.front());
    tasks.pop_front();
    task();
    // Checked after the task has run, since it may have queued another.
    if (tasks.empty())
        tick.cancel();
}

}
