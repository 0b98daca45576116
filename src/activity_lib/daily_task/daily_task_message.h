// How the game tells the daily tasks what the player has done.
#pragma once

#include "platform/engine/input/event.h"

class DailyTaskMessage : public vestra::CustomEvent {
public:
    static constexpr const char* eventName = "DAILY_TASK_CMD";
    enum Command { addProgress = 1, refreshEntry = 6 };

    DailyTaskMessage(int cmd, int taskId, int value) : CustomEvent(eventName), cmd(cmd), taskId(taskId), value(value) { }
    void send(); // The tasks have taken it when this returns.

    int cmd, taskId, value;
};
