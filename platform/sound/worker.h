// One thread that runs tasks in order: notices to the game, and the loading of banks.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace sound {

class Worker {
public:
    Worker();
    ~Worker(); // finishes the running task and drops the rest

    void post(std::function<void()> task);
    void finish(); // waits until there is nothing left to do

private:
    void run();

    std::mutex lock;
    std::condition_variable changed;
    std::deque<std::function<void()>> tasks; // the first one may be running, and is empty then
    bool ending = false;
    std::thread thread;
};

}
