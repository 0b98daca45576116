/*
 * Runs the caller's tasks between two of its own: one that raises the navigator's touch shield and
 * a finish task that lowers it and then reports the end.
 */
#include "src/marbo_proj/features/shielded_chain.h"

#include "src/zaroz/task/task_list.h"

namespace z5 {

void ShieldedChain::run(const Tasks& tasks, Done ended) const
{
    const auto list = TaskList::create();
    TaskListCell* chain = list->createTaskListCell(name);
    chain->addTask(instantTask(shieldTask, [] { feature<INavigatorFeature>().openTouchShield(); }));
    for (const Task& task : tasks)
        chain->addTask(task);
    chain->addTaskFinish(instantTask(finishTask, [ended = std::move(ended)] {
        // Lowered before ended runs, so that a chain started from there can raise the shield again
        // without this one taking it away.
        feature<INavigatorFeature>().closeTouchShield();
        callIfSet(ended);
    }));
    list->taskBegin(chain);
}

Task instantTask(const std::string& name, Done body)
{
    return Task::create(name, [body = std::move(body)](TaskPtr* task) {
        // Copied before the body runs, so that finishing does not go through the task pointer
        // afterwards.
        const TaskPtr running = *task;
        body();
        running.finishCurrentTask("");
    });
}

}
