/*
 * Passes tasks through a locked queue to one thread, which runs them in the order of posting.
 */
#include "platform/sound/worker.h"

namespace sound {

Worker::Worker() : thread([this] { run(); }) { }

Worker::~Worker()
{
    {
        std::lock_guard guard(lock);
        ending = true;
    }
    changed.notify_all();
    thread.join();
}

void Worker::post(std::function<void()> task)
{
    {
        std::lock_guard guard(lock);
        tasks.push_back(std::move(task));
    }
    changed.notify_all();
}

void Worker::finish()
{
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return tasks.empty(); });
}

void Worker::run()
{
    std::unique_lock guard(lock);
    while (true) {
        changed.wait(guard, [this] { return ending || !tasks.empty(); });
        if (ending)
            return;
        auto task = std::move(tasks.front());
        // Tasks run without the lock, so that they can call `post` themselves.
        guard.unlock();
        task();
        task = {}; // what it holds may post when it dies
        guard.lock();
        // Removed only after it has run, since `finish` takes an empty queue to mean that nothing
        // is running.
        tasks.pop_front();
        changed.notify_all();
    }
}

}
