// A step of a task chain that waits for the player to leave a window.
#pragma once

#include "src/zaroz/task/task.h"

#include <utility>

namespace z5 {

class WaitingTask {
public:
    // A task that calls `open` when the chain reaches it, and then waits for finish().
    Task create(const std::string& name, std::function<void()> open)
    {
        return Task::create(name, [this, open = std::move(open)](TaskPtr* started) {
            handle = *started;
            open();
        });
    }

    // Only the first call counts. The chain goes on inside it and may open the next window, so close this one before.
    void finish(const std::string& result) { std::exchange(handle, {}).finishCurrentTask(result); }

private:
    TaskPtr handle;
};

}
