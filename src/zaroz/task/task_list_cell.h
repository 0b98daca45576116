// The steps of a task chain as a tree: tasks, waits, branches, lists within lists.
#pragma once

#include "src/zaroz/task/task.h"

#include <list>

class TaskListCell {
public:
    enum TaskListCellType { TASK, FINISH, STOP, BREAK, DELAY, CONDITION, SUBLIST };
    enum ConditionType { IF, ELSEIF, ELSE };

    TaskListCell(TaskListCellType type, std::string name) : name(std::move(name)), type(type) { }
    TaskListCell(const TaskListCell& other); // with copies of all cells below it
    TaskListCell& operator=(const TaskListCell&) = delete;

    // --- Steps, in their order. What is returned stands until the chain ends -------------------------------------------
    void addTask(const Task& task);
    void addTask(const std::shared_ptr<Task>& task);
    void addTask(const std::string& taskName, Task::Body func);
    void _addTask(const std::string& taskName, bool sync); // Adds a step for a task that the list already has.
    void addTaskDelay(float seconds);
    void addTaskStop(); // ends the chain
    void addTaskListBreak(); // Adds a step that leaves this list.
    TaskListCell* addTaskSubList(const std::string& listName);
    TaskListCell* addTaskListToTaskList(const TaskListCell* source); // Appends a copy of the source's steps.

    // Adds a branch that is taken if the named task ended with this result. Each branch is tested on its own; an else branch
    // is taken if none of the branches directly before it was.
    TaskListCell* addTaskIfList(const std::string& taskName, const std::string& result);
    TaskListCell* addTaskElseIfList(const std::string& taskName, const std::string& result);
    TaskListCell* addTaskElseList(const std::string& taskName);
    TaskListCell* addTaskIfList(const Task& task, const std::string& result) { return addTaskIfList(task.name, result); }
    TaskListCell* addTaskElseIfList(const Task& task, const std::string& result) { return addTaskElseIfList(task.name, result); }
    TaskListCell* addTaskElseList(const Task& task) { return addTaskElseList(task.name); }
    TaskListCell* addTaskIfList(const std::shared_ptr<Task>& task, const std::string& result)
    {
        return addTaskIfList(*task, result);
    }
    TaskListCell* addTaskElseIfList(const std::shared_ptr<Task>& task, const std::string& result)
    {
        return addTaskElseIfList(*task, result);
    }
    TaskListCell* addTaskElseList(const std::shared_ptr<Task>& task) { return addTaskElseList(*task); }

    // Adds a task that ends the chain. The first such task in the list also runs if the chain ends in any other way.
    void addTaskFinish(Task task);
    void addTaskFinish(const std::shared_ptr<Task>& task);
    void addTaskFinish(const std::string& taskName, Task::Body func);
    void _addTaskFinish(const std::string& taskName);

    void insertTaskStop(); // the chain ends after this cell

    void log(std::string& text, int depth, bool withChildren) const;

    std::string name; // of a TASK: the task's
    TaskListCellType type;
    std::string conditionTaskName, condition;
    ConditionType conditionType = IF;
    std::string finishTaskName;
    float delayTime = 0;
    bool isSync = false;
    TaskList* taskList = nullptr;
    TaskListCell* parentCell = nullptr; // null for a chain
    TaskListCell* nextCell = nullptr; // within the parent
    std::list<TaskListCell> children;

private:
    TaskListCell* add(TaskListCellType newType, std::string newName);
    TaskListCell* addCondition(
        ConditionType kind, const std::string& title, const std::string& taskName, const std::string& result);
    void linkChildren();
};
