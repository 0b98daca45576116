// Runs tasks one after another on a thread of its own. Any thread may submit.
#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

class AsyncWorker {
public:
    ~AsyncWorker() { cancelPendingTasks(); }

    void submitTask(std::function<void()> task);
    bool isBusy() const { return busy; } // from the moment a task is submitted until the last one has returned

    // Drops the queued tasks and waits for the running one. Later tasks are dropped too.
    void cancelPendingTasks();

private:
    void run();

    std::mutex mutex;
    std::condition_variable wakeUp;
    std::deque<std::function<void()>> queue;
    bool stop = false;
    std::atomic<bool> busy = false;
    std::thread thread { [this] { run(); } };
};
