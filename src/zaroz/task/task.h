// One named step of a task chain. The chain calls its body and waits until the step is finished.
#pragma once

#include <functional>
#include <memory>
#include <string>

class Task;
class TaskList;

// What a body ends its task with, now or later; copy it into the callback that will. Harmless once the task is gone.
struct TaskPtr {
    std::weak_ptr<Task> task;

    // The chain goes on, and may come to its end, inside these calls.
    void finishCurrentTask(const std::string& result) const;
    void finishCurrentTaskAndStopTaskTree(const std::string& result) const;
};

class Task : public std::enable_shared_from_this<Task> {
public:
    using Body = std::function<void(TaskPtr*)>;

    static Task create(const std::string& name, Body func);
    static Task createSync(const std::string& name, Body func); // starts together with the synchronous tasks beside it
    static std::shared_ptr<Task> createPtr(const std::string& name, Body func);
    static std::shared_ptr<Task> createSyncPtr(const std::string& name, Body func);
    static std::shared_ptr<Task> copy(const Task& task);

    // --- For the chain ------------------------------------------------------------------------------------------------
    void _run();
    void _runAsFunc(std::function<void()> finishFunc);
    void _finishCurrentTask(const std::string& result);
    void _finishCurrentTaskAndStopTaskTree(const std::string& result);
    bool _compareResultToCondition(const std::string& condition) const { return result == condition; }

    // --- For a look at it -----------------------------------------------------------------------------------------------
    std::string log() const;
    std::string logParentTaskList() const;
    std::string logParentTaskListProcess() const;

    std::string name = "Default Name";
    bool isWait = false; // without it the task is finished when its body returns
    bool isSync = false;
    bool isFinishTask = false; // runs when the chain has ended
    Body func;
    std::weak_ptr<TaskList> parentList;
    std::string result; // of the latest finish, a refused one too
    std::function<void()> finishFunc; // instead of the chain's next step
    bool isStarted = false;
    bool isFinished = false;
    TaskPtr taskPtr;

private:
    bool acceptsFinish() const;
};

void logTaskLine(const std::string& text); // with the prefix of the task chains
