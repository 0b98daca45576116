#include "platform/engine/action/workers.h"

#include <thread>
#include <utility>

namespace vestra {

void Workers::add(std::function<void()> task)
{
    std::lock_guard lock(mutex);
    tasks.push_back(std::move(task));
    if (unstarted > 0 && std::cmp_less(idle, tasks.size())) {
        std::thread([this] { run(); }).detach();
        --unstarted;
    }
    filled.notify_one();
}

void Workers::run()
{
    std::unique_lock lock(mutex);
    for (;;) {
        ++idle;
        filled.wait(lock, [this] { return !tasks.empty(); });
        --idle;
        auto task = std::move(tasks.front());
        tasks.pop_front();
        lock.unlock();
        task();
        task = nullptr; // what it holds may take locks of its own when it goes
        lock.lock();
    }
}

}
