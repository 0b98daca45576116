/*
 * Builds and copies the tree of cells that a TaskList walks. The adding methods append a child
 * through add, which passes on the owning list and renews the links. A cell holds only the name of
 * its task; the task itself goes into the list's map and is looked up when the cell runs. The walk
 * follows the raw pointers parentCell and nextCell, so linkChildren has to run after each change
 * to children.
 */
#include "src/zaroz/task/task_list_cell.h"

#include "platform/engine/object/log.h"
#include "src/zaroz/task/task_list.h"

#include <algorithm>
#include <utility>

// The links are left out on purpose, as they would lead into the source's tree. Copying the
// children repeats this at each level, and whoever stores the copy has to link it to its new
// parent.
TaskListCell::TaskListCell(const TaskListCell& other)
    : name(other.name)
    , type(other.type)
    , conditionTaskName(other.conditionTaskName)
    , condition(other.condition)
    , conditionType(other.conditionType)
    , finishTaskName(other.finishTaskName)
    , delayTime(other.delayTime)
    , isSync(other.isSync)
    , taskList(other.taskList)
    , children(other.children)
{
    linkChildren();
}

void TaskListCell::linkChildren()
{
    TaskListCell* next = nullptr;
    // Going backwards, each child receives the one handled before it: for a, b, c, first c gets
    // null, then b gets c and a gets b. Deeper levels keep their links, because list elements do
    // not move.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        child->parentCell = this;
        child->nextCell = std::exchange(next, &*child);
    }
}

TaskListCell* TaskListCell::add(TaskListCellType newType, std::string newName)
{
    TaskListCell& cell = children.emplace_back(newType, std::move(newName));
    // Without the owning list, addTask on the new cell could not register its task.
    cell.taskList = taskList;
    linkChildren();
    return &cell;
}

// --- Tasks ------------------------------------------------------------------------------------------------------------

void TaskListCell::addTask(const Task& task) { addTask(Task::copy(task)); }

void TaskListCell::addTask(const std::shared_ptr<Task>& task)
{
    taskList->setTask(task);
    // The flag is copied to the cell because the runner looks ahead at the next cell's isSync
    // without fetching its task.
    _addTask(task->name, task->isSync);
}

void TaskListCell::addTask(const std::string& taskName, Task::Body func) { addTask(Task::create(taskName, std::move(func))); }

void TaskListCell::_addTask(const std::string& taskName, bool sync) { add(TASK, taskName)->isSync = sync; }

void TaskListCell::addTaskFinish(Task task) { addTaskFinish(Task::copy(task)); }

void TaskListCell::addTaskFinish(const std::shared_ptr<Task>& task)
{
    // Makes acceptsFinish refuse finish calls from this task, since no chain is left to move on
    // when it runs.
    task->isFinishTask = true;
    taskList->setTask(task);
    _addTaskFinish(task->name);
}

void TaskListCell::addTaskFinish(const std::string& taskName, Task::Body func)
{
    addTaskFinish(Task::create(taskName, std::move(func)));
}

void TaskListCell::_addTaskFinish(const std::string& taskName)
{
    // The plain name is kept apart because the cell's own name has a prefix: "结算" gives
    // "__TASK:FINISH__结算", while the task is looked up as "结算".
    add(FINISH, "__TASK:FINISH__" + taskName)->finishTaskName = taskName;
}

// --- The way through the chain ------------------------------------------------------------------------------------------

void TaskListCell::addTaskDelay(float seconds) { add(DELAY, "__TASK:DELAY__")->delayTime = seconds; }

void TaskListCell::addTaskStop() { add(STOP, "__TASK:STOP__"); }

void TaskListCell::addTaskListBreak() { add(BREAK, "__TASK:BREAK__"); }

TaskListCell* TaskListCell::addTaskSubList(const std::string& listName) { return add(SUBLIST, "__TASK:SUBLIST__" + listName); }

TaskListCell* TaskListCell::addTaskListToTaskList(const TaskListCell* source)
{
    if (!source)
        return nullptr;
    std::list<TaskListCell> steps = source->children; // the source may be this cell
    TaskListCell* cell = add(SUBLIST, "__TASK:COPY__" + source->name);
    cell->children = std::move(steps);
    // The moved cells were copied without a parent, so they are tied to the new cell here. Their
    // own children were linked by the copy constructor.
    cell->linkChildren();
    return cell;
}

TaskListCell* TaskListCell::addCondition(
    ConditionType kind, const std::string& title, const std::string& taskName, const std::string& result)
{
    // The result is compared when the walk reaches this cell, not now, so the named task has to
    // run earlier in the chain.
    TaskListCell* cell = add(CONDITION, title);
    cell->conditionType = kind;
    cell->conditionTaskName = taskName;
    cell->condition = result;
    return cell;
}

TaskListCell* TaskListCell::addTaskIfList(const std::string& taskName, const std::string& result)
{
    return addCondition(IF, "__TASK:IF__" + taskName + "__" + result, taskName, result);
}

TaskListCell* TaskListCell::addTaskElseIfList(const std::string& taskName, const std::string& result)
{
    return addCondition(ELSEIF, "__TASK:ELSEIF__" + taskName + "__" + result, taskName, result);
}

TaskListCell* TaskListCell::addTaskElseList(const std::string& taskName)
{
    // The task name only labels the cell. An Else is decided by the conditions before it under the
    // same parent, so it has to be added directly after them.
    return addCondition(ELSE, "__TASK:ELSE__" + taskName, {}, {});
}

void TaskListCell::insertTaskStop()
{
    TaskListCell stop(STOP, "__TASK:STOP__");
    stop.taskList = taskList;
    // A branch or sublist gets the stop as its first child, so the chain ends on entering it; if
    // it is not entered, the stop has no effect.
    if (type == CONDITION || type == SUBLIST) {
        children.push_front(stop);
        linkChildren();
    } else if (parentCell) {
        auto& siblings = parentCell->children;
        // Found by address, because several cells may have the same name. In a, b a stop inserted
        // at a gives a, stop, b, and b is no longer reached from a.
        const auto self = std::find_if(siblings.begin(), siblings.end(), [this](const auto& cell) { return &cell == this; });
        siblings.insert(std::next(self), stop);
        parentCell->linkChildren();
    }
}

// --- For a look at it -------------------------------------------------------------------------------------------------

void TaskListCell::log(std::string& text, int depth, bool withChildren) const
{
    // Indexed by conditionType, so the order has to match that enum. An If on "失败" ends in " (If:
    // 失败)"; an Else has an empty condition and ends in " (Else)".
    static constexpr const char* conditions[] = { " (If: ", " (ElseIf: ", " (Else" };
    text.append(static_cast<size_t>(depth) * 4, ' ');
    switch (type) {
    case TASK: text += "Task: " + name; break;
    case FINISH: text += "Finish Task: " + name; break;
    case STOP: text += "Stop Task"; break;
    case BREAK: text += "Break Task"; break;
    case DELAY: text += vestra::format("Delay Task (%g seconds)", delayTime); break;
    case CONDITION: text += "Condition Task: " + name + conditions[conditionType] + condition + ")"; break;
    case SUBLIST: text += "SubTaskList: " + name; break;
    }
    text += '\n';
    if (!withChildren)
        return;
    for (const TaskListCell& child : children)
        child.log(text, depth + 1, true);
}
