/*
 * Gives each kind of task a worker with a single thread, which keeps the order within a kind while
 * different kinds may overlap, and sends `done` back through the engine thread's queue.
 */
#include "platform/engine/action/task_pool.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/action/workers.h"

namespace vestra {

void TaskPool::enqueue(Kind kind, std::function<void()> task, std::function<void()> done)
{
    // Indexed by Kind, so a new kind needs an entry here.
    static Workers* const workers[] = { Workers::create(1), Workers::create(1), Workers::create(1) };
    workers[kind]->add([task = std::move(task), done = std::move(done)]() mutable {
        task();
        task = nullptr; // what it holds is gone before `done` runs
        if (done)
            runOnEngineThread(std::move(done));
    });
}

}
