/*
 * Each manager owns a thread that runs its named tasks when they fall due and sleeps until the
 * next one. Callers change the task map under taskMutex and wake the thread when a run may now
 * come sooner. runDueTasks() does the running, either for that thread or, in driven mode, for
 * stepAll(), which finds the managers through a process-wide list.
 */
#include "src/guild_sdk/notification_manager.h"

#include "platform/base/clock.h"

#include <atomic>
#include <vector>

namespace GuildSDK {

namespace {

constexpr int64_t nanosecondsPerMillisecond = 1'000'000;
// Upper bound of one wait, also used while there are no tasks. A task due in 20 seconds costs one
// idle wake-up after ten.
constexpr int64_t longestSleep = 10'000 * nanosecondsPerMillisecond;

struct AllManagers {
    std::atomic<bool> driven = false;
    std::mutex mutex;
    std::vector<NotificationManager*> list;
};

AllManagers& allManagers()
{
    // Allocated and not destroyed, so a manager with static lifetime can still leave the list
    // while the program exits.
    static auto* instance = new AllManagers;
    return *instance;
}

}

NotificationManager::NotificationManager() : worker([this] { _taskProcessor(); })
{
    const std::lock_guard lock(allManagers().mutex);
    allManagers().list.push_back(this);
}

NotificationManager::~NotificationManager() { stop(); }

void NotificationManager::addNotification(const std::string& name, int intervalMs, std::function<void()> callback)
{
    const std::lock_guard lock(taskMutex);
    const int64_t interval = intervalMs * nanosecondsPerMillisecond;
    tasks[name] = { .callback = std::move(callback), .nextRun = os::clock::steadyNanoseconds() + interval, .interval = interval };
    wakeUp.notify_one();
}

void NotificationManager::stopNotification(const std::string& name)
{
    const std::lock_guard lock(taskMutex);
    tasks.erase(name);
}

void NotificationManager::triggerNotificationNow(const std::string& name)
{
    const std::lock_guard lock(taskMutex);
    if (const auto task = tasks.find(name); task != tasks.end()) {
        task->second.callback();
        // Needs no wake-up, as the run only moves later: the worker wakes at the old time, finds
        // nothing due and sleeps again.
        task->second.nextRun = os::clock::steadyNanoseconds() + task->second.interval;
    }
}

void NotificationManager::resetNotificationTimer(const std::string& name, int intervalMs)
{
    const std::lock_guard lock(taskMutex);
    if (const auto task = tasks.find(name); task != tasks.end()) {
        task->second.interval = intervalMs * nanosecondsPerMillisecond;
        task->second.nextRun = os::clock::steadyNanoseconds() + task->second.interval;
        wakeUp.notify_one();
    }
}

void NotificationManager::stop()
{
    if (!worker.joinable())
        return;
    {
        // stepAll() holds the list lock for its whole walk, so no step is inside this manager once
        // it is off the list. Both locks are released before the join, because the worker needs
        // taskMutex to leave its wait.
        const std::scoped_lock lock(allManagers().mutex, taskMutex);
        std::erase(allManagers().list, this);
        running = false;
    }
    wakeUp.notify_one();
    worker.join();
}

void NotificationManager::setDriven(bool driven) { allManagers().driven = driven; }

void NotificationManager::stepAll()
{
    const std::lock_guard listLock(allManagers().mutex);
    for (NotificationManager* manager : allManagers().list) {
        std::unique_lock lock(manager->taskMutex);
        manager->runDueTasks(lock);
    }
}

void NotificationManager::_taskProcessor()
{
    std::unique_lock lock(taskMutex);
    while (running) {
        int64_t sleep = longestSleep;
        if (!allManagers().driven) {
            runDueTasks(lock);
            for (const auto& [name, task] : tasks)
                sleep = std::min(sleep, task.nextRun - os::clock::steadyNanoseconds());
        }
        // Checked again because stop() may have cleared the flag and sent its wake-up while a
        // callback ran unlocked. Waiting then would miss it and hold up the join.
        if (running)
            wakeUp.wait_for(lock, std::chrono::nanoseconds(sleep));
    }
}

// A callback runs without the lock and may change the tasks, so the walk finds its place again by name.
void NotificationManager::runDueTasks(std::unique_lock<std::mutex>& lock)
{
    const int64_t now = os::clock::steadyNanoseconds();
    for (auto task = tasks.begin(); task != tasks.end();) {
        const std::string name = task->first;
        if (task->second.nextRun <= now) {
            // Counts from the planned time, not from now, so delays do not add up. With a 20 s
            // interval, a run planned for 20 but made at 45 is next due at 40, so the worker runs
            // it again at once and then waits for 60.
            task->second.nextRun += task->second.interval;
            // A copy, since the task may be erased or replaced while the lock is open.
            const std::function<void()> callback = task->second.callback;
            lock.unlock();
            callback();
            lock.lock();
        }
        task = tasks.upper_bound(name);
    }
}

}
