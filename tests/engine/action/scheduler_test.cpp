/*
 * Drives the scheduler with frames of chosen lengths and records which callbacks ran and what time
 * span each was told. Timers are known by a target and a key, per-frame updates by their target
 * alone, and both can be paused per target. Several tests let a callback remove or replace the
 * very thing that is running. The last one covers functions queued from another thread, which run
 * in the next frame.
 */
#include "platform/engine/action/scheduler.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

#include <gmock/gmock.h>

#include <thread>

using namespace vestra;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;

namespace {

class SchedulerTest : public testing::Test {
protected:
    SchedulerTest()
    {
        director.reset();
        frame(0); // the very first one never has a length
    }
    ~SchedulerTest() override { director.reset(); }

    void frame(float dt) { director.runFrame(dt, Director::FrameEnd::Visited); }
    Scheduler& scheduler() { return *director.getScheduler(); }
    void start() { frame(0); } // what was scheduled before takes its start here

    // Keeps the name for tests about order and the span for tests about time; both lists grow by
    // one entry a run.
    Tick note(const std::string& name)
    {
        return [this, name](float dt) {
            runs.push_back(name);
            spans.push_back(dt);
        };
    }

    Director& director = *Director::getInstance();
    std::vector<std::string> runs;
    std::vector<float> spans;
    // Only its address matters: it tells the scheduler whose timers these are.
    int target = 0;
};

struct TimerCase {
    const char* what;
    float interval;
    // Runs after the first one, so 0 means once and 3 means four times; -1 never ends.
    int repeat;
    // If not 0, it takes the place of the first interval: with 0.5 and a delay of 2 the runs are
    // told 2 and then 0.5.
    float delay;
    std::vector<float> frames;
    // A timer with an interval is told that interval, not the length of the frame it ran in.
    std::vector<float> expectedSpans;
};

class TimerCases : public SchedulerTest, public testing::WithParamInterface<TimerCase> { };

TEST_P(TimerCases, runAsScheduled)
{
    const TimerCase& timer = GetParam();
    scheduler().schedule(note(""), &target, timer.interval, timer.repeat, timer.delay, false, "key");
    for (const float dt : timer.frames)
        frame(dt);
    EXPECT_EQ(spans, timer.expectedSpans) << timer.what;
}

// In "remainder carries over" the frame of 0.5 runs once and keeps 0.2; 0.1 more makes 0.3 and
// runs again; the last 0.4 runs once and keeps 0.1. Dropping the remainder would lose the second
// run. Timers with interval and delay 0 differ from the rest in that they already run in the first
// frame.
INSTANTIATE_TEST_SUITE_P(, TimerCases,
    testing::Values( //
        TimerCase { "first frame's time does not count", 1, -1, 0, { 5, 0.5f, 0.5f }, { 1 } },
        TimerCase { "once after a delay", 0, 0, 1, { 0, 0.9f, 0.1f, 5 }, { 1 } },
        TimerCase { "once after an interval", 1, 0, 0, { 0, 0.9f, 0.1f, 5 }, { 1 } },
        TimerCase { "delay 0 is the next frame", 0, 0, 0, { 0.1f, 0.1f }, { 0.1f } },
        TimerCase { "every frame", 0, 2, 0, { 0.1f, 0.2f, 0.3f, 0.4f }, { 0.1f, 0.2f, 0.3f } },
        TimerCase { "delay, then interval", 0.5f, 1, 2, { 0, 1.9f, 0.1f, 0.5f, 0.5f }, { 2, 0.5f } },
        TimerCase { "delay, then every frame", 0, -1, 1, { 0, 1, 0.1f, 0.2f }, { 1, 0.1f, 0.2f } },
        TimerCase { "remainder carries over", 0.3f, -1, 0, { 0, 0.5f, 0.1f, 0.4f }, { 0.3f, 0.3f, 0.3f } },
        TimerCase { "several in one frame", 0.1f, 3, 0, { 0, 1 }, { 0.1f, 0.1f, 0.1f, 0.1f } }));

TEST_F(SchedulerTest, averageRateHoldsAtAnyFrameRate)
{
    scheduler().schedule(note(""), &target, 0.05f, false, "key");
    director.advance(10, 1 / 60.f);
    EXPECT_EQ(runs.size(), 200u);
    // A frame is now longer than the interval of 0.05, so some frames have to run the timer twice
    // to reach another 200.
    director.advance(10, 0.07f);
    EXPECT_EQ(runs.size(), 400u);
}

TEST_F(SchedulerTest, dueTimeThenSchedulingDecidesTheOrder)
{
    scheduler().schedule(note("late"), &target, 0, 0, 0.3f, false, "1");
    scheduler().schedule(note("early"), &target, 0, 0, 0.1f, false, "2");
    // The keys of the tied pair are in reverse order, which shows that the order of the calls
    // decides and not the key.
    scheduler().schedule(note("tie a"), &target, 0, 0, 0.2f, false, "4");
    scheduler().schedule(note("tie b"), &target, 0, 0, 0.2f, false, "3");
    start();
    frame(1);
    EXPECT_THAT(runs, ElementsAre("early", "tie a", "tie b", "late"));
}

TEST_F(SchedulerTest, schedulingALiveKeyRearmsTheOldCallback)
{
    scheduler().schedule(note("old"), &target, 1, false, "key");
    start();
    frame(0.9f);
    // A live key keeps its callback and takes over only the new times: the 0.9 already waited is
    // forgotten, and "old" runs once after 2 seconds. "new" is never called.
    scheduler().schedule(note("new"), &target, 2, 0, 0, false, "key");
    start();
    frame(1.9f);
    EXPECT_THAT(runs, IsEmpty());
    frame(0.1f);
    EXPECT_THAT(runs, ElementsAre("old"));
    EXPECT_FALSE(scheduler().isScheduled("key", &target));
}

TEST_F(SchedulerTest, lastRunMayScheduleItsOwnKeyAnew)
{
    scheduler().schedule(
        [&](float) {
            // The key is free before the last run begins. Otherwise the call below would only
            // rearm the timer that is just ending, and "second" would never be heard.
            EXPECT_FALSE(scheduler().isScheduled("key", &target));
            scheduler().schedule(note("second"), &target, 0, 0, 0, false, "key");
        },
        &target, 0, 0, 0, false, "key");
    frame(0.1f);
    EXPECT_THAT(runs, IsEmpty()) << "a delay of 0 means the next frame";
    frame(0.1f);
    EXPECT_THAT(runs, ElementsAre("second"));
}

TEST_F(SchedulerTest, callbackOutlivesWhatItRemoves)
{
    const auto held = std::make_shared<int>(7);
    const std::weak_ptr<int> watch = held;
    scheduler().schedule(
        [this, held = held](float) {
            // Removes the timer whose callback is running. What the callback captured has to last
            // until it returns, and be freed after that.
            scheduler().unscheduleAll(&target);
            EXPECT_EQ(*held, 7);
        },
        &target, 0.1f, false, "key");
    const_cast<std::shared_ptr<int>&>(held).reset();
    start();
    frame(1);
    EXPECT_TRUE(watch.expired());
}

TEST_F(SchedulerTest, timerMayDestroyItsNodeAndOthers)
{
    auto node = makeRef<Node>();
    auto other = makeRef<Node>();
    node->onEnter();
    other->onEnter();
    node->schedule(
        [&](float) {
            runs.push_back("run");
            // Destroys the node whose timer is running, and then one whose timer is due in the
            // same frame. Neither may be called again, although the frame of 1 second has room for
            // ten runs each.
            node = nullptr;
            other = nullptr;
        },
        0.1f, "key");
    other->schedule(note("other"), 0.1f, "key");
    node->scheduleUpdate();
    start();
    frame(1);
    EXPECT_THAT(runs, ElementsAre("run"));
}

TEST_F(SchedulerTest, targetThatDiedWithoutAWordGetsNothing)
{
    auto object = makeRef<Ref>();
    scheduler().schedule(note("dead"), object.get(), 0.1f, false, "key");
    start();
    // Nobody unscheduled the timer, so the scheduler itself has to notice that its target is gone.
    object = nullptr;
    frame(1);
    EXPECT_THAT(runs, IsEmpty());
}

TEST_F(SchedulerTest, timeOfAPausedTargetStandsStill)
{
    // The first timer brings its target in as paused, and that holds for the whole target.
    scheduler().schedule(note("a"), &target, 0, 0, 1, true, "a");
    scheduler().schedule(note("b"), &target, 0, 0, 2, false, "b"); // the target is paused, whatever this call says
    start();
    frame(5);
    EXPECT_TRUE(scheduler().isPaused(&target));
    EXPECT_THAT(runs, IsEmpty());
    scheduler().resume(&target);
    start();
    // Only the time between resume and pause adds up: 0.5 here and 0.5 after the second pause make
    // the 1 second of "a"; one more makes the 2 of "b".
    frame(0.5f);
    scheduler().pause(&target);
    frame(5);
    scheduler().resume(&target);
    start();
    frame(0.5f);
    EXPECT_THAT(runs, ElementsAre("a"));
    frame(1);
    EXPECT_THAT(runs, ElementsAre("a", "b"));
}

TEST_F(SchedulerTest, updatesRunByPriorityBeforeTimers)
{
    int targets[4] = {};
    // Scheduled first and due in every frame, yet it comes last: all updates go before the timers.
    scheduler().schedule(note("timer"), &targets[0], 0, false, "key");
    scheduler().schedulePerFrame(note("last"), &targets[0], 2147483647, false);
    scheduler().schedulePerFrame(note("middle"), &targets[1], 0, false);
    scheduler().schedulePerFrame(note("first"), &targets[2], Scheduler::firstPriority, false);
    scheduler().schedulePerFrame(note("middle too"), &targets[3], 0, false);
    // A target has one update at most, and the first one stays.
    scheduler().schedulePerFrame(note("ignored"), &targets[3], 0, false);
    frame(0.1f);
    EXPECT_THAT(runs, ElementsAre("first", "middle", "middle too", "last", "timer"));
}

TEST_F(SchedulerTest, nodeTimersRunOnlyWhileItRuns)
{
    auto node = makeRef<Node>();
    node->schedule(note("run"), 0, "key");
    frame(0.1f);
    EXPECT_THAT(runs, IsEmpty());
    node->onEnter();
    frame(0.1f);
    EXPECT_EQ(runs.size(), 1u);
    node->onExit();
    frame(0.1f);
    EXPECT_EQ(runs.size(), 1u);
    // Leaving the stage only pauses the node's timers, so the run goes on here; cleanup() below
    // removes them, and the node is still running then.
    node->onEnter();
    frame(0.1f);
    EXPECT_EQ(runs.size(), 2u);
    node->cleanup();
    frame(0.1f);
    EXPECT_EQ(runs.size(), 2u);
    node->onExit();
}

TEST_F(SchedulerTest, queuedFunctionsRunInOrderAndNeverInsideTheCall)
{
    std::vector<int> order;
    // Joined at once, so all 100 functions are in the queue, in order, before the engine's thread
    // goes on.
    std::thread([&] {
        for (int i = 0; i < 100; ++i)
            runOnEngineThread([&order, i] { order.push_back(i); });
    }).join();
    // The inner function is queued while the frame works through the queue and must wait for the
    // next one, which is why the size is still 100 after the first frame.
    runOnEngineThread([&] { runOnEngineThread([&] { order.push_back(-1); }); });
    EXPECT_THAT(order, IsEmpty());
    frame(0);
    EXPECT_EQ(order.size(), 100u);
    EXPECT_TRUE(std::is_sorted(order.begin(), order.end()));
    frame(0);
    EXPECT_EQ(order.back(), -1);
}

}
