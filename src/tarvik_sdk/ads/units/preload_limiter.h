// Hands loads and price queries to the application layer one at a time, so that they never slow a frame together.
#pragma once

#include "src/tarvik_sdk/core/timer.h"

#include <deque>

namespace ad {

class PreloadLimiter {
public:
    static PreloadLimiter* getInstance();
    void addTask(std::function<void()> task);

private:
    void processTask();

    std::deque<std::function<void()>> tasks;
    tarvik::Timer tick { "PreloadLimiterTask" };
};

}
