/*
 * Runs one task and decides whether a request to finish it counts. _run hands the body a TaskPtr,
 * and the body, or a callback that kept a copy, comes back through it to _finishCurrentTask. An
 * accepted finish passes control to finishFunc if one is set, otherwise to the parent list, which
 * moves the chain on. The links from handle to task and from task to list are weak, so neither
 * keeps the other alive.
 */
#include "src/zaroz/task/task.h"

#include "platform/engine/object/log.h"
#include "src/zaroz/task/task_list.h"

void logTaskLine(const std::string& text) { vestra::log("[KT] %s", text.c_str()); }

// --- The handle -------------------------------------------------------------------------------------------------------

void TaskPtr::finishCurrentTask(const std::string& result) const
{
    // The locked pointer keeps the task alive during the call, as the chain may end inside it and
    // clear the map that owns the task.
    if (const auto alive = task.lock())
        alive->_finishCurrentTask(result);
}

void TaskPtr::finishCurrentTaskAndStopTaskTree(const std::string& result) const
{
    if (const auto alive = task.lock())
        alive->_finishCurrentTaskAndStopTaskTree(result);
}

// --- Making tasks -----------------------------------------------------------------------------------------------------

Task Task::create(const std::string& name, Body func)
{
    Task task;
    task.name = name;
    task.func = std::move(func);
    task.isWait = true;
    return task;
}

Task Task::createSync(const std::string& name, Body func)
{
    Task task = create(name, std::move(func));
    task.isSync = true;
    return task;
}

std::shared_ptr<Task> Task::createPtr(const std::string& name, Body func) { return copy(create(name, std::move(func))); }

std::shared_ptr<Task> Task::createSyncPtr(const std::string& name, Body func) { return copy(createSync(name, std::move(func))); }

std::shared_ptr<Task> Task::copy(const Task& task)
{
    auto result = std::make_shared<Task>(task);
    // The copied handle could still point at the source task. _run fills in a new one.
    result->taskPtr = {};
    return result;
}

// --- Running and finishing --------------------------------------------------------------------------------------------

void Task::_run()
{
    const auto alive = weak_from_this().lock();
    // Set before the body is called, because a body may finish at once and acceptsFinish refuses a
    // task that has not started.
    isStarted = true;
    if (func) {
        taskPtr.task = alive;
        func(&taskPtr);
    }
    if (!isWait)
        _finishCurrentTask("__当前任务不进行阻塞");
}

void Task::_runAsFunc(std::function<void()> whenFinished)
{
    finishFunc = std::move(whenFinished);
    _run();
}

bool Task::acceptsFinish() const
{
    // The first match wins. For a started, waiting task the first finish matches nothing and gives
    // null, so it is accepted; a second one finds isFinished set and gets the last message. Finish
    // tasks are refused because the chain has already ended when they run.
    const char* refusal = !isStarted ? "当前任务还未开始,不应该调用finishCurrentTask"
        : isFinishTask               ? "执行任务链结束收尾任务"
        : isFinished && !isWait      ? "当前任务没设置等待,不应该调用finishCurrentTask"
        : isFinished                 ? "已经结束过任务了,重复调用结束任务"
                                     : nullptr;
    if (refusal)
        logTaskLine(name + refusal);
    return !refusal;
}

void Task::_finishCurrentTask(const std::string& newResult)
{
    result = newResult;
    if (!acceptsFinish())
        return;
    // Set before the chain moves on, so that a second call from inside the next steps is refused.
    isFinished = true;
    const auto list = parentList.lock();
    if (!list)
        return logTaskLine(name + "自己的父类已经被析构了,不应该再调用结束");
    // Synchronous tasks are exempt, since the chain stands at the last of them while the earlier
    // ones finish. A mismatch is logged but does not stop the finish.
    if (!isSync && list->currentCell && list->currentCell->name != name)
        logTaskLine(name + "当前finish的不是自己的任务");
    logTaskLine("调用结束任务:" + name);
    if (finishFunc)
        finishFunc();
    else
        list->finishCurrentTask();
}

void Task::_finishCurrentTaskAndStopTaskTree(const std::string& newResult)
{
    // The stop has to go in first, because finishing may move currentCell on to the next cell.
    if (const auto list = parentList.lock())
        list->stopTaskTreeAtCurrentTaskEnd();
    _finishCurrentTask(newResult);
}

// --- For a look at it -------------------------------------------------------------------------------------------------

std::string Task::log() const
{
    const char* kind = isSync ? "同步任务" : "非同步任务";
    const char* state = !isStarted ? "任务未开始" : isFinished ? "任务已结束" : "任务执行中";
    return "当前Task: " + name + ":" + kind + ":" + state + "\n";
}

std::string Task::logParentTaskList() const
{
    const auto list = parentList.lock();
    return list ? list->logTaskList() : "";
}

std::string Task::logParentTaskListProcess() const
{
    const auto list = parentList.lock();
    return list ? list->logTaskListProcess() : "";
}
