// One named step of a task chain. The chain calls its body and waits until the step is finished.
#pragma once

#include <functional>
#include <memory>
#include <string>

class Task;
class TaskList;

// The handle with which a body finishes its task. Copy it into a callback to finish later; it is safe after the task is gone.
struct TaskPtr {
    std::weak_ptr<Task> task;

    // The chain continues inside these calls, and may even end before they return.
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
    bool isWait = false; // If false, the task is finished as soon as its body returns.
    bool isSync = false;
    bool isFinishTask = false; // If true, the task runs when the chain has ended.
    Body func;
    std::weak_ptr<TaskList> parentList;
    std::string result; // The result passed to the latest finish call, even if that call was refused.
    std::function<void()> finishFunc; // If set, it is called instead of the chain's next step.
    bool isStarted = false;
    bool isFinished = false;
    TaskPtr taskPtr;

private:
    bool acceptsFinish() const;
};

void logTaskLine(const std::string& text); // Logs the text with the prefix of the task chains.
