// One timer on the engine's scheduler. It ends with its owner, and setting it again replaces what was pending.
#pragma once

#include <functional>
#include <string>

namespace tarvik {

class Timer {
public:
    explicit Timer(std::string key = "timer") : key(std::move(key)) { }
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer() { cancel(); }

    void after(float seconds, std::function<void()> function);
    void every(float seconds, std::function<void()> function);
    void cancel();
    bool isPending() const { return pending; }

    void setPaused(bool paused);
    bool isPaused() const;

private:
    std::string key;
    bool pending = false;
};

}
