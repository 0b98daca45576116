#pragma once

#include "src/zaroz/task/task_list.h"

// Runs the task as a chain of its own. The running task is returned, for its result.
inline std::shared_ptr<Task> runAlone(const Task& task)
{
    const auto list = TaskList::create();
    TaskListCell* chain = list->createTaskListCell("test");
    chain->addTask(task);
    const auto running = list->_getTaskByName(task.name);
    list->taskBegin(chain);
    return running;
}
