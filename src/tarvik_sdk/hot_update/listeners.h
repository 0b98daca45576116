// A list of callbacks that any thread may append to. They stay for the life of the list.
#pragma once

#include <functional>
#include <mutex>
#include <vector>

namespace HotUpdate {

template <typename... Arguments> class Listeners {
public:
    void append(std::function<void(const Arguments&...)> listener)
    {
        const std::lock_guard lock(mutex);
        listeners.push_back(std::move(listener));
    }

    // Calls them in their order, on this thread. One that is appended meanwhile hears the next call.
    void operator()(const Arguments&... arguments) const
    {
        std::unique_lock lock(mutex);
        const auto present = listeners;
        lock.unlock();
        for (const auto& listener : present)
            listener(arguments...);
    }

private:
    mutable std::mutex mutex;
    std::vector<std::function<void(const Arguments&...)>> listeners;
};

}
