#include "platform/engine/action/workers.h"

#include "platform/base/errand.h"

#include <thread>
#include <utility>

namespace vestra {

void Workers::add(std::function<void()> task)
{
    auto asErrand = [errand = os::Errand(), task = std::move(task)]() mutable {
        errand.adopt();
        task();
        task = nullptr; // what it holds goes before the errand ends
    };
    std::lock_guard lock(mutex);
    tasks.push_back(std::move(asErrand));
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
