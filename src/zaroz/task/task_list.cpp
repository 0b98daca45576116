/*
 * Walks a tree of cells and runs the tasks they name. begin pins the list in runningLists and
 * enters the first cell; enter makes a cell current and executes it, and _taskCheckNext picks the
 * one after it. While a task waits or a delay runs, control goes back to the caller, until
 * finishCurrentTask or the timer resumes the walk from currentCell. Entering null leads to
 * _taskFinish, which runs the finish task, empties the list and unpins it.
 */
#include "src/zaroz/task/task_list.h"

#include "platform/base/singleton.h"
#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"

#include <functional>
#include <set>
#include <utility>

namespace {

// Keeps each list while its chain runs. A list that kept itself would never be freed when the game ends before the chain does.
std::set<std::shared_ptr<TaskList>>& runningLists() { return *os::singleton<std::set<std::shared_ptr<TaskList>>>(); }

constexpr const char* delayKey = "delay_key";

vestra::Scheduler& scheduler() { return *vestra::Director::getInstance()->getScheduler(); }

// Finds the first wanted cell, looking at each cell before its children.
TaskListCell* findCell(std::list<TaskListCell>& cells, const std::function<bool(const TaskListCell&)>& isWanted)
{
    // With chains A and C, where A holds B, the order is A, B, C. The result points into the list
    // itself, so it is good only while that cell exists.
    for (TaskListCell& cell : cells) {
        if (isWanted(cell))
            return &cell;
        if (TaskListCell* found = findCell(cell.children, isWanted))
            return found;
    }
    return nullptr;
}

}

std::shared_ptr<TaskList> TaskList::create() { return std::shared_ptr<TaskList>(new TaskList); }

// The delay timer is registered with this object's address as its target, so it must not outlive
// the list.
TaskList::~TaskList() { scheduler().unscheduleAll(this); }

TaskListCell* TaskList::createTaskListCell(const std::string& name)
{
    // A std::list keeps its elements in place, so the returned pointer stays good when more chains
    // are added. It dies when the chain ends and _clearTaskListCache empties the list.
    TaskListCell& chain = taskLists.emplace_back(TaskListCell::SUBLIST, "__TASK:LIST__" + name);
    chain.taskList = this;
    return &chain;
}

std::shared_ptr<Task> TaskList::setTask(const std::shared_ptr<Task>& task)
{
    task->parentList = weak_from_this();
    taskMap.try_emplace(task->name, task);
    // This is the argument, which is not the task that will run if the name was already in the
    // map.
    return task;
}

std::shared_ptr<Task> TaskList::_getTaskByName(const std::string& name) const
{
    const auto found = taskMap.find(name);
    return found == taskMap.end() ? nullptr : found->second;
}

TaskListCell* TaskList::_getTaskListByName(const std::string& name)
{
    // The name has to match in full, prefix included: a chain created as "开始前" is found as
    // "__TASK:LIST__开始前".
    return findCell(taskLists, [&](const auto& cell) { return cell.type != TaskListCell::TASK && cell.name == name; });
}

TaskListCell* TaskList::_getTaskListByType(TaskListCell::TaskListCellType type)
{
    return findCell(taskLists, [type](const auto& cell) { return cell.type == type; });
}

// --- Running ----------------------------------------------------------------------------------------------------------

void TaskList::taskBegin(TaskListCell* chain)
{
    logTaskLine("任务链名称" + (taskLists.empty() ? std::string() : taskLists.front().name));
    begin(chain);
}

void TaskList::taskBegin(const std::string& cellName) { begin(_getTaskListByName(cellName)); }

void TaskList::begin(TaskListCell* chain)
{
    if (isRunning)
        return;
    isRunning = true;
    runningLists().insert(shared_from_this());
    // A null or empty chain ends at once, which still runs a finish task if there is one and
    // clears the list.
    enter(chain && !chain->children.empty() ? &chain->children.front() : nullptr);
}

void TaskList::enter(TaskListCell* cell)
{
    currentCell = cell;
    if (cell)
        _taskExecute();
    else
        _taskFinish();
}

void TaskList::_taskExecute()
{
    processList.push_back(*currentCell);
    if (currentCell->type == TaskListCell::DELAY)
        _delayTime(currentCell->delayTime);
    else if (currentCell->type != TaskListCell::TASK)
        _taskCheckNext();
    else if (currentCell->isSync)
        _runSyncTask();
    else
        _runTask();
}

void TaskList::_runTask()
{
    // A cell whose task is unknown is passed over, as nothing would ever finish it.
    if (const auto task = _getTaskByName(currentCell->name))
        task->_run();
    else
        _taskCheckNext();
}

// Synchronous tasks that follow one another are all counted, and the chain is at the last of them, before the first body
// is called: that of the last one.
void TaskList::_runSyncTask()
{
    // Fetched now, because currentCell may already be a later cell when the body is called below.
    const auto task = _getTaskByName(currentCell->name);
    // For neighbours A and B, A counts 1 and moves on to B, which counts 2 and runs first. If B
    // finishes at once, the count drops to 1 and the chain stays at B. Then A runs, and its finish
    // brings 0 and moves the chain on from B.
    ++syncTaskCount;
    if (const TaskListCell* next = _checkNext(currentCell); next && next->isSync)
        _taskCheckNext();
    // A missing task must still give its count back, or the group would never reach 0.
    if (task)
        task->_run();
    else
        finishCurrentTask();
}

void TaskList::_delayTime(float seconds)
{
    const auto goOn = [self = weak_from_this()](float) {
        if (const auto list = self.lock())
            list->_taskCheckNext();
    };
    scheduler().schedule(goOn, this, seconds, 0, 0, false, delayKey);
}

void TaskList::finishCurrentTask()
{
    if (!currentCell)
        return;
    // The count is touched only for a synchronous cell, and the chain moves on when the last of
    // its group has finished.
    if (!currentCell->isSync || --syncTaskCount == 0)
        _taskCheckNext();
}

void TaskList::stopTaskTreeAtCurrentTaskEnd()
{
    // During a synchronous group currentCell is the last of its cells, so the stop takes effect
    // after the whole group.
    if (currentCell)
        currentCell->insertTaskStop();
}

// --- What comes next --------------------------------------------------------------------------------------------------

void TaskList::_taskCheckNext()
{
    logTaskLine("链上运行任务:" + currentCell->name);
    switch (currentCell->type) {
    // The timer is removed before the next cell is entered, because a delay there would use the
    // same key and lose its own timer.
    case TaskListCell::DELAY: scheduler().unschedule(delayKey, this); [[fallthrough]];
    case TaskListCell::TASK:
    case TaskListCell::FINISH: return _changeToNextTask();
    case TaskListCell::STOP: return _taskFinish();
    // Leaves the enclosing cell only: in a sublist followed by step c, the walk goes on at c.
    // Directly in a chain there is nothing to follow, so the chain ends.
    case TaskListCell::BREAK: return enter(_checkNext(currentCell->parentCell));
    case TaskListCell::CONDITION:
    case TaskListCell::SUBLIST:
        if (currentCell->children.empty() || !isTaken(*currentCell))
            return _changeToNextTask();
        return enter(&currentCell->children.front());
    }
}

void TaskList::_changeToNextTask()
{
    TaskListCell* next = _checkNext(currentCell);
    // Reaching a finish cell counts as the end. Its task is run by _taskFinish, not by the walk.
    enter(next && next->type != TaskListCell::FINISH ? next : nullptr);
}

TaskListCell* TaskList::_checkNext(TaskListCell* cell)
{
    // Climbs until some cell has a follower. In a chain of sublist S with a and b, then c, the
    // cell b has none, so S is tried and gives c. After c the climb runs out of parents and gives
    // null.
    while (cell && !cell->nextCell)
        cell = cell->parentCell;
    return cell ? cell->nextCell : nullptr;
}

bool TaskList::isTaken(const TaskListCell& branch) const
{
    if (branch.type != TaskListCell::CONDITION)
        return true;
    if (branch.conditionType != TaskListCell::ELSE) {
        const auto task = _getTaskByName(branch.conditionTaskName);
        return task && task->_compareResultToCondition(branch.condition);
    }
    bool anyTaken = false;
    // An Else is judged by the conditions right before it. After If "失败" and ElseIf "取消" on one
    // task, the result "失败" sets anyTaken at the If, the ElseIf carries it on, and the Else is not
    // taken. A new If or a cell of another type starts the count afresh. The branch is recognised
    // by address, so it must be the cell in the tree and not a copy.
    for (const TaskListCell& cell : branch.parentCell->children) {
        if (&cell == &branch)
            break;
        const bool goesOn = cell.type == TaskListCell::CONDITION && cell.conditionType == TaskListCell::ELSEIF;
        anyTaken = (goesOn && anyTaken) || (cell.type == TaskListCell::CONDITION && isTaken(cell));
    }
    return !anyTaken;
}

void TaskList::_taskFinish()
{
    const auto self = shared_from_this(); // the last task may let go of the list
    // Cleared first, so that calls to finishCurrentTask or stopTaskTreeAtCurrentTaskEnd from the
    // finish task do nothing.
    currentCell = nullptr;
    // The search covers the whole tree, so the finish task also runs when a stop ended the walk
    // before its cell. Of several, the first one found runs.
    if (const TaskListCell* cell = _getTaskListByType(TaskListCell::FINISH)) {
        if (const auto task = _getTaskByName(cell->finishTaskName))
            task->_run();
    }
    _clearTaskListCache();
    // Still true during the finish task, so a taskBegin from there is ignored instead of starting
    // on cells about to be cleared.
    isRunning = false;
    runningLists().erase(self);
}

void TaskList::_clearTaskListCache()
{
    const auto tasks = std::exchange(taskMap, {}); // what they hold may come back here when it goes
    taskLists.clear();
    processList.clear();
    syncTaskCount = 0;
}

// --- For a look at it -------------------------------------------------------------------------------------------------

std::string TaskList::describeCurrentCell() const
{
    return currentCell ? "CurrentTask: " + currentCell->name + "\n" : "无正在执行的任务链 \n";
}

std::string TaskList::logTaskList() const
{
    std::string text = "[Dorl]整条任务链: \n";
    for (const TaskListCell& chain : taskLists)
        chain.log(text, 0, true);
    return text + "[Dorl]任务链调试信息: \n" + describeCurrentCell()
        + "当前正在执行的并行任务数量:" + std::to_string(syncTaskCount) + "\n";
}

std::string TaskList::logTaskListProcess() const
{
    std::string text = "[Dorl]任务链上任务的执行状态: \n";
    // Children are left out, since those that ran have entries of their own.
    for (const TaskListCell& cell : processList)
        cell.log(text, 0, false);
    return text + describeCurrentCell();
}

std::string TaskList::logTaskInfo() const
{
    std::string text = "[Dorl]子任务详细信息: \n当前正在执行的并行任务数量:" + std::to_string(syncTaskCount) + "\n";
    for (const auto& [name, task] : taskMap)
        text += task->log();
    return text;
}
