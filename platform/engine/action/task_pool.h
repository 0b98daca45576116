// Runs tasks on worker threads. The tasks of one kind run one at a time, in the order in which they were queued.
#pragma once

#include <functional>

namespace vestra {

class TaskPool {
public:
    enum Kind { Files, Network, Others };

    // `done` runs on the engine thread afterwards and sees all that the task wrote.
    static void enqueue(Kind kind, std::function<void()> task, std::function<void()> done = {});
};

}
