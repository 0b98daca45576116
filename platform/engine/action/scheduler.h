// Timers and per-frame updates for any object, keyed by (target, text).
//
// A timer first runs after `delay` when that is above 0, else after `interval`; then every `interval`. Interval 0 means
// once a frame. `repeat` counts the runs after the first; below 0 is for ever. Scheduling a live key re-arms that timer
// and keeps its old callback.
#pragma once

#include "platform/engine/object/ref.h"

#include <functional>
#include <memory>
#include <string>
#include <type_traits>

namespace vestra {

using Tick = std::function<void(float)>;

class Scheduler {
public:
    // The owner of a timer. A Ref is retained during each callback; any other address only identifies the owner.
    class Target {
    public:
        template <typename T> Target(T* object)
        {
            if constexpr (std::is_convertible_v<T*, const Ref*>) {
                ref = const_cast<Ref*>(static_cast<const Ref*>(object));
                identity = ref;
            } else {
                identity = object;
            }
        }
        const void* identity = nullptr;
        Ref* ref = nullptr;
    };

    static constexpr int forever = -1;
    static constexpr int firstPriority = -2147483647; // the lowest one for callers

    Scheduler();
    ~Scheduler();

    void schedule(Tick tick, Target target, float interval, int repeat, float delay, bool paused, const std::string& key);
    void schedule(Tick tick, Target target, float interval, bool paused, const std::string& key);
    bool isScheduled(const std::string& key, Target target) const;
    void unschedule(const std::string& key, Target target);

    // Calls target->update(dt) once a frame, lower priorities first.
    template <typename T> void schedulePerFrame(T* target, int priority, bool paused)
    {
        schedulePerFrame([target](float dt) { target->update(dt); }, Target(target), priority, paused);
    }
    void schedulePerFrame(Tick update, Target target, int priority, bool paused);
    void unscheduleUpdate(Target target);

    void unscheduleAll(Target target);
    void pause(Target target);
    void resume(Target target);
    bool isPaused(Target target) const;

    void setTimeScale(float scale) { timeScale = scale; }
    float getTimeScale() const { return timeScale; }

    void update(float dt); // one frame: per-frame updates, then the timers that fall due

private:
    struct Timers;
    std::unique_ptr<Timers> timers;
    float timeScale = 1;
};

// Runs the function once, on the engine thread, at the start of a later frame; from any thread, first in, first out.
void runOnEngineThread(std::function<void()> function);

// Runs the functions queued so far. Those that they queue wait for the next call.
void runQueuedFunctions();

}
