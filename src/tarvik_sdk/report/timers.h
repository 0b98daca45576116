// The timers of a plain object, by name. They run on the engine's scheduler and end with their owner.
#pragma once

#include <functional>
#include <string>

namespace tarvik {

class Timers {
public:
    Timers() = default;
    Timers(const Timers&) = delete;
    ~Timers();

    // Both replace a timer of the same name.
    void every(float seconds, const std::string& name, std::function<void()> tick);
    void once(float seconds, const std::string& name, std::function<void()> tick);

    bool isRunning(const std::string& name);
    void stop(const std::string& name);
};

}
