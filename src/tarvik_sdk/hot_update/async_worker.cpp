/*
 * Passes tasks through a locked queue to the loop in run, which takes the oldest first. Cancelling
 * ends that loop for good.
 */
#include "src/tarvik_sdk/hot_update/async_worker.h"

void AsyncWorker::submitTask(std::function<void()> task)
{
    const std::lock_guard lock(mutex);
    if (stop)
        return;
    queue.push_back(std::move(task));
    busy = true;
    wakeUp.notify_one();
}

void AsyncWorker::cancelPendingTasks()
{
    {
        const std::lock_guard lock(mutex);
        queue.clear();
        busy = false;
        stop = true;
    }
    wakeUp.notify_one();
    if (thread.joinable())
        thread.join();
}

void AsyncWorker::run()
{
    std::unique_lock lock(mutex);
    while (true) {
        wakeUp.wait(lock, [this] { return stop || !queue.empty(); });
        if (stop)
            return;
        const std::function<void()> task = std::move(queue.front());
        queue.pop_front();
        // Released while the task runs, so that other threads, and the task itself, can submit
        // without waiting for it.
        lock.unlock();
        task();
        lock.lock();
        busy = !queue.empty();
    }
}
