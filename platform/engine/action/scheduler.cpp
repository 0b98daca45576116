/*
 * Runs callbacks by time and by frame, and carries functions from other threads over to the engine
 * thread. An owner, found by its address, holds timers by key and at most one per-frame update. A
 * frame advances `now`, runs the updates by priority, moves started timers into a queue sorted by
 * due time and runs those that are due. Callbacks may schedule, pause or remove anything,
 * themselves included, so the lists are put in order before a callback runs or is destroyed. Only
 * the function queue at the end has a lock; the timers have none.
 */
#include "platform/engine/action/scheduler.h"

#include "platform/engine/file/lookup_memo.h"
#include "platform/engine/scene/director.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <mutex>
#include <set>
#include <unordered_map>
#include <vector>

namespace vestra {

namespace {

constexpr double tolerance = 1e-6; // a timer is due this much early, so that rounding does not cost a frame

uint64_t currentFrame() { return Director::getInstance()->getFrameCount(); }

}

struct Scheduler::Timers {
    struct Owner;

    struct Timer {
        enum class State { Stopped, Starting, Queued };

        Owner* owner = nullptr;
        Tick tick;
        float interval = 0;
        int repeat = 0; // runs after the next one; below 0 for ever
        float span = 0; // what the next run reports as passed; 0 for the frame's time
        double wait = 0; // until the next run, while the timer is not queued
        double due = 0; // when queued
        uint64_t order = 0;
        uint64_t startedIn = 0; // starts in the frame after this one
        State state = State::Stopped;
    };

    struct Update {
        Owner* owner; // null once removed
        Tick tick;
        int priority;
        uint64_t startedIn;
    };

    struct Owner {
        const void* identity = nullptr;
        bool counted = false; // by reference
        Weak<Ref> ref;
        bool paused = false;
        std::map<std::string, std::shared_ptr<Timer>> timers;
        std::shared_ptr<Update> update;

        // `counted` remembers that there was a Ref, since an empty weak reference alone could also
        // mean a plain address. An owner known by address only is never found gone and stays until
        // it is unscheduled.
        bool isGone() const { return counted && !ref; }
    };

    struct Earlier {
        // The order number separates timers due at the same time: the one created first runs
        // first. Without it the set would take them for equal and drop the second.
        bool operator()(const std::shared_ptr<Timer>& a, const std::shared_ptr<Timer>& b) const
        {
            return a->due != b->due ? a->due < b->due : a->order < b->order;
        }
    };

    // Timers and updates point to their Owner in here. That works because an unordered_map does
    // not move its elements when it grows.
    std::unordered_map<const void*, Owner> owners;
    std::set<std::shared_ptr<Timer>, Earlier> queue;
    std::vector<std::shared_ptr<Timer>> starting;
    std::vector<std::shared_ptr<Update>> updates; // by priority
    std::vector<std::shared_ptr<Update>> newUpdates;
    double now = 0;
    uint64_t nextOrder = 0;

    Owner* find(const Target& target)
    {
        const auto found = owners.find(target.identity);
        if (found == owners.end())
            return nullptr;
        if (!found->second.isGone())
            return &found->second;
        remove(target.identity); // an object that died without a word; another may have its address now
        return nullptr;
    }

    // `paused` counts for a new owner only; an existing one keeps its state.
    Owner& findOrAdd(const Target& target, bool paused)
    {
        if (Owner* owner = find(target))
            return *owner;
        Owner& owner = owners[target.identity];
        owner.identity = target.identity;
        owner.counted = target.ref;
        owner.ref = target.ref;
        owner.paused = paused;
        return owner;
    }

    // Functions are destroyed when all is settled: what they hold may come back here.
    void remove(const void* identity)
    {
        // extract() takes the entry out of the map but keeps it alive to the end of this method,
        // so a destructor that calls the scheduler no longer finds this owner.
        const auto removed = owners.extract(identity);
        if (removed.empty())
            return;
        for (auto& [key, timer] : removed.mapped().timers)
            stop(timer);
        // The update may still be listed in `updates` or `newUpdates`. The null owner marks it to
        // be skipped, and runUpdates() drops it later.
        if (removed.mapped().update)
            removed.mapped().update->owner = nullptr;
    }

    // The reference is dead after this if the owner had nothing left, so callers must not use it
    // again.
    void removeIfIdle(Owner& owner)
    {
        if (owner.timers.empty() && !owner.update)
            remove(owner.identity);
    }

    void start(const std::shared_ptr<Timer>& timer)
    {
        timer->state = Timer::State::Starting;
        timer->startedIn = currentFrame();
        starting.push_back(timer);
    }

    // `due` is set before the insertion because the set sorts by it, and it must not change while
    // the timer is queued, or erase() would not find it.
    void enqueue(const std::shared_ptr<Timer>& timer, double due)
    {
        timer->state = Timer::State::Queued;
        timer->due = due;
        queue.insert(timer);
    }

    // Saves the time that is left, so that start() can go on from there: due at 12.5 and stopped
    // at 10 leaves a wait of 2.5. A timer that is not queued already has its wait.
    void stop(const std::shared_ptr<Timer>& timer)
    {
        if (timer->state == Timer::State::Queued) {
            timer->wait = std::max(timer->due - now, 0.0);
            queue.erase(timer);
        }
        timer->state = Timer::State::Stopped;
    }

    void runUpdates(float dt)
    {
        // Updates scheduled by a callback collect in `newUpdates` and are merged here, so the loop
        // below never sees its vector change. upper_bound() puts an update behind others of equal
        // priority: a new 0 goes between 0 and 5.
        for (auto& update : std::exchange(newUpdates, {})) {
            const auto place = std::upper_bound(updates.begin(), updates.end(), update->priority,
                [](int priority, const auto& other) { return priority < other->priority; });
            updates.insert(place, std::move(update));
        }
        for (const auto& update : updates) {
            // The owner is tested anew for each update, since a callback earlier in this loop may
            // have removed or paused it.
            if (!update->owner || update->owner->paused || update->startedIn == currentFrame())
                continue;
            // Holds the object during its callback, which may release the last other reference.
            // For a plain address this is null.
            const RefPtr<Ref> alive = update->owner->ref.get();
            if (update->owner->isGone())
                remove(update->owner->identity);
            else
                update->tick(dt);
        }
        const auto isRemoved = [](const auto& update) { return !update->owner; };
        // Copies of the pointers keep the removed functions alive until `updates` is in order
        // again; they are destroyed on return, when their destructors may call the scheduler.
        std::vector<std::shared_ptr<Update>> removed;
        std::copy_if(updates.begin(), updates.end(), std::back_inserter(removed), isRemoved);
        std::erase_if(updates, isRemoved);
    }

    // The wait counts from this frame's time, not from the call that started the timer: a wait of
    // 0.5 at 10 is due at 10.5. A wait of 0 is due at once and runs in this same frame.
    void startTimers()
    {
        for (const auto& timer : std::exchange(starting, {})) {
            // Stopped in the meantime, perhaps with its owner gone. A timer stopped and started
            // again is listed twice; the first entry queues it and the second is skipped here.
            if (timer->state != Timer::State::Starting)
                continue;
            if (timer->startedIn == currentFrame())
                starting.push_back(timer);
            else
                enqueue(timer, now + timer->wait);
        }
    }

    // Looks at the front of the queue afresh each time, since a callback may change it. A timer
    // may run several times in a frame: one due at 0.1 with interval 0.1 runs three times when
    // `now` reaches 0.35.
    void runDueTimers(float dt)
    {
        while (!queue.empty() && (*queue.begin())->due <= now + tolerance) {
            // A copy, which keeps the timer and its function alive even if the callback
            // unschedules itself.
            const std::shared_ptr<Timer> timer = *queue.begin();
            const RefPtr<Ref> alive = timer->owner->ref.get();
            if (timer->owner->isGone())
                remove(timer->owner->identity);
            else
                run(timer, dt);
        }
    }

    // The next run is settled before the call, so that the callback may change it.
    void run(const std::shared_ptr<Timer>& timer, float dt)
    {
        // Read before `span` changes below. The first run after a delay of 2 reports 2, later ones
        // the interval.
        const float passed = timer->span > 0 ? timer->span : dt;
        queue.erase(timer);
        // With repeat 2 there are three runs: the first two count down to 0 and the third ends
        // here. The key is free before the call, so the callback can schedule it again with
        // another function.
        if (timer->repeat == 0) {
            timer->state = Timer::State::Stopped;
            std::erase_if(timer->owner->timers, [&](const auto& entry) { return entry.second == timer; });
            removeIfIdle(*timer->owner);
        } else {
            if (timer->repeat > 0)
                --timer->repeat;
            timer->span = timer->interval;
            timer->wait = 0;
            // Counted from the last due time, not from `now`, so late frames do not add up to a
            // drift. Interval 0 goes through start() and so waits for the next frame; queued
            // directly, it would be due again at once and runDueTimers() would not end.
            if (timer->interval > 0)
                enqueue(timer, timer->due + timer->interval);
            else
                start(timer);
        }
        if (timer->tick)
            timer->tick(passed);
    }
};

Scheduler::Scheduler() : timers(std::make_unique<Timers>()) { }

// Defined here because unique_ptr needs the complete Timers type to destroy it.
Scheduler::~Scheduler() = default;

void Scheduler::schedule(Tick tick, Target target, float interval, int repeat, float delay, bool paused, const std::string& key)
{
    Timers::Owner& owner = timers->findOrAdd(target, paused);
    auto& timer = owner.timers[key];
    // A live key keeps its function and its order number; the `tick` just passed is dropped.
    if (timer) {
        timers->stop(timer);
    } else {
        timer = std::make_shared<Timers::Timer>();
        timer->owner = &owner;
        timer->tick = std::move(tick);
        timer->order = timers->nextOrder++;
    }
    // An interval too small to move a timer past the tolerance is treated as once a frame.
    timer->interval = interval > tolerance ? interval : 0;
    timer->repeat = repeat;
    timer->span = delay > 0 ? delay : timer->interval;
    timer->wait = timer->span;
    // Under a paused owner the timer stays stopped with its wait set, and resume() starts it.
    if (!owner.paused)
        timers->start(timer);
}

void Scheduler::schedule(Tick tick, Target target, float interval, bool paused, const std::string& key)
{
    schedule(std::move(tick), target, interval, forever, 0, paused, key);
}

bool Scheduler::isScheduled(const std::string& key, Target target) const
{
    const auto* owner = timers->find(target);
    return owner && owner->timers.contains(key);
}

void Scheduler::unschedule(const std::string& key, Target target)
{
    auto* owner = timers->find(target);
    if (!owner)
        return;
    // The extracted entry lives until the return, so the function is destroyed after the owner has
    // been dealt with.
    const auto removed = owner->timers.extract(key);
    if (removed.empty())
        return;
    timers->stop(removed.mapped());
    timers->removeIfIdle(*owner);
}

void Scheduler::schedulePerFrame(Tick update, Target target, int priority, bool paused)
{
    auto& owner = timers->findOrAdd(target, paused);
    // A second call changes neither the function nor the priority; unscheduleUpdate() has to come
    // first.
    if (owner.update)
        return;
    owner.update = std::make_shared<Timers::Update>(Timers::Update { &owner, std::move(update), priority, currentFrame() });
    timers->newUpdates.push_back(owner.update);
}

void Scheduler::unscheduleUpdate(Target target)
{
    auto* owner = timers->find(target);
    if (!owner || !owner->update)
        return;
    std::exchange(owner->update, nullptr)->owner = nullptr;
    timers->removeIfIdle(*owner);
}

void Scheduler::unscheduleAll(Target target) { timers->remove(target.identity); }

// Per-frame updates need no step here, as runUpdates() reads the flag. An owner with nothing
// scheduled has no entry, so pausing it is not remembered.
void Scheduler::pause(Target target)
{
    auto* owner = timers->find(target);
    if (!owner || owner->paused)
        return;
    owner->paused = true;
    for (auto& [key, timer] : owner->timers)
        timers->stop(timer);
}

// Timers go on with the wait that stop() saved, counted from the next frame.
void Scheduler::resume(Target target)
{
    auto* owner = timers->find(target);
    if (!owner || !owner->paused)
        return;
    owner->paused = false;
    for (auto& [key, timer] : owner->timers)
        timers->start(timer);
}

bool Scheduler::isPaused(Target target) const
{
    const auto* owner = timers->find(target);
    return owner && owner->paused;
}

// `now` moves first, so that whatever the callbacks stop or start is measured against this frame's
// time.
void Scheduler::update(float dt)
{
    timers->now += dt;
    timers->runUpdates(dt);
    timers->startTimers();
    timers->runDueTimers(dt);
}

// --- Functions for the engine thread ----------------------------------------------------------------------------------

namespace {

struct FunctionQueue {
    std::mutex mutex;
    std::vector<std::function<void()>> functions;
};

FunctionQueue& functionQueue()
{
    static auto* queue = new FunctionQueue; // other threads may queue while the program ends
    return *queue;
}

}

void runOnEngineThread(std::function<void()> function)
{
    const std::lock_guard lock(functionQueue().mutex);
    functionQueue().functions.push_back(std::move(function));
}

void runQueuedFunctions()
{
    // Taken out under the lock but run without it: a function may call runOnEngineThread(), which
    // would deadlock on the same mutex.
    std::vector<std::function<void()>> batch;
    {
        const std::lock_guard lock(functionQueue().mutex);
        batch.swap(functionQueue().functions);
    }
    for (auto& entry : batch) {
        const auto function = std::exchange(entry, nullptr); // destroyed right after its run
        const LookupMemo memo; // Each function has its own, since it may announce downloaded files.
        if (function)
            function();
    }
}

}
