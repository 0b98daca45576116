// Threads that take functions from one queue, first in, first out. They are started as they are needed.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

namespace vestra {

class Workers {
public:
    // Workers are made once and never destroyed: their threads run until the process ends.
    static Workers* create(int mostThreads) { return new Workers(mostThreads); }
    void add(std::function<void()> task); // as an os::Errand

private:
    explicit Workers(int mostThreads) : unstarted(mostThreads) { }
    ~Workers() = delete;
    void run();

    std::mutex mutex;
    std::condition_variable filled;
    std::deque<std::function<void()>> tasks;
    int unstarted;
    int idle = 0;
};

}
