// Runs chains of tasks: launch, foreground, level start and end, popups one after another.
//
//     const auto list = TaskList::create();
//     TaskListCell* chain = list->createTaskListCell("开始前");
//     chain->addTask("体力", [](TaskPtr* task) {
//         askForLife([task = *task](bool got) { task.finishCurrentTask(got ? "" : "失败"); });
//     });
//     chain->addTaskIfList("体力", "失败")->addTaskStop();
//     list->taskBegin(chain);
//
// The list keeps itself alive while a chain runs, so the caller need not hold it. Afterwards it is empty and can be reused.
#pragma once

#include "src/zaroz/task/task_list_cell.h"

#include <map>

class TaskList : public std::enable_shared_from_this<TaskList> {
public:
    static std::shared_ptr<TaskList> create();
    ~TaskList();
    TaskList(const TaskList&) = delete;

    TaskListCell* createTaskListCell(const std::string& name); // Returns a new, empty chain.
    // Only the first task added under a name is kept; every cell with that name runs it.
    std::shared_ptr<Task> setTask(const Task& task) { return setTask(Task::copy(task)); }
    std::shared_ptr<Task> setTask(const std::shared_ptr<Task>& task);
    std::shared_ptr<Task> setTask(const std::string& name, Task::Body func)
    {
        return setTask(Task::create(name, std::move(func)));
    }

    void taskBegin(TaskListCell* chain); // Does nothing while a chain is running.
    void taskBegin(const std::string& cellName);
    void finishCurrentTask(); // Finishes the task that the chain is waiting for.
    void stopTaskTreeAtCurrentTaskEnd();

    std::shared_ptr<Task> _getTaskByName(const std::string& name) const;
    TaskListCell* _getTaskListByName(const std::string& name);
    TaskListCell* _getTaskListByType(TaskListCell::TaskListCellType type);

    std::string logTaskList() const;
    std::string logTaskListProcess() const;
    std::string logTaskInfo() const;

    // --- Steps for a cell, of tasks that the list knows already. A null cell adds nothing -------------------------------
    using Cell = TaskListCell;
    using Name = std::string;
    using SharedTask = std::shared_ptr<Task>;
    void addTask(Cell* cell, const Name& name) { cell ? cell->_addTask(name, false) : void(); }
    void addTaskStop(Cell* cell) { cell ? cell->addTaskStop() : void(); }
    void insertTaskStop(Cell* cell) { cell ? cell->insertTaskStop() : void(); }
    void addTaskListBreak(Cell* cell) { cell ? cell->addTaskListBreak() : void(); }
    void addTaskDelay(Cell* cell, float seconds) { cell ? cell->addTaskDelay(seconds) : void(); }
    void addTaskFinish(Cell* cell, const Name& name) { cell ? cell->_addTaskFinish(name) : void(); }
    void addTaskFinish(Cell* cell, const SharedTask& task) { addTaskFinish(cell, task->name); }
    Cell* addTaskSubList(Cell* cell, const Name& name) { return cell ? cell->addTaskSubList(name) : nullptr; }
    Cell* addTaskListToTaskList(Cell* cell, Cell* source) { return cell ? cell->addTaskListToTaskList(source) : nullptr; }
    Cell* addTaskIfList(Cell* cell, const Name& task, const Name& result)
    {
        return cell ? cell->addTaskIfList(task, result) : nullptr;
    }
    Cell* addTaskElseIfList(Cell* cell, const Name& task, const Name& result)
    {
        return cell ? cell->addTaskElseIfList(task, result) : nullptr;
    }
    Cell* addTaskElseList(Cell* cell, const Name& task) { return cell ? cell->addTaskElseList(task) : nullptr; }
    Cell* addTaskIfList(Cell* cell, const SharedTask& task, const Name& result)
    {
        return addTaskIfList(cell, task->name, result);
    }
    Cell* addTaskElseIfList(Cell* cell, const SharedTask& task, const Name& result)
    {
        return addTaskElseIfList(cell, task->name, result);
    }
    Cell* addTaskElseList(Cell* cell, const SharedTask& task) { return addTaskElseList(cell, task->name); }

    std::map<std::string, std::shared_ptr<Task>> taskMap;
    TaskListCell* currentCell = nullptr;
    bool isRunning = false;
    int syncTaskCount = 0; // started and not finished
    std::list<TaskListCell> taskLists; // the chains
    std::list<TaskListCell> processList; // copies of the cells that were run

private:
    TaskList() = default;

    // Each of these calls the next one as its last statement, because the chain may end inside that call.
    void begin(TaskListCell* chain);
    void enter(TaskListCell* cell); // A null cell ends the chain.
    void _taskExecute();
    void _runTask();
    void _runSyncTask();
    void _delayTime(float seconds);
    void _taskCheckNext();
    void _changeToNextTask();
    void _taskFinish();

    static TaskListCell* _checkNext(TaskListCell* cell);
    bool isTaken(const TaskListCell& branch) const;
    void _clearTaskListCache();
    std::string describeCurrentCell() const;
};
