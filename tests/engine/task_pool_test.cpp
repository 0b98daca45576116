/*
 * Queues 200 tasks of one kind and checks that their work runs in order away from the calling
 * thread, and that their follow-ups run in the same order back on it.
 */
#include "platform/engine/action/task_pool.h"

#include "platform/engine/action/scheduler.h"

#include <gtest/gtest.h>
#include <numeric>
#include <thread>
#include <vector>

using namespace vestra;

namespace {

TEST(TaskPool, keepsTheOrderOfAKindAndEndsOnTheEngineThread)
{
    const auto engineThread = std::this_thread::get_id();
    std::vector<int> worked, done; // no lock: one worker a kind, and `done` follows its task
    for (int i = 0; i < 200; ++i)
        TaskPool::enqueue(
            TaskPool::Others,
            [&, i] {
                EXPECT_NE(std::this_thread::get_id(), engineThread);
                worked.push_back(i);
            },
            [&, i] {
                EXPECT_EQ(std::this_thread::get_id(), engineThread);
                done.push_back(i);
            });
    // The follow-ups run inside runQueuedFunctions, so this loop has to call it. Waiting for the
    // last one also keeps the captured locals alive long enough.
    while (done.size() < 200) {
        runQueuedFunctions();
        std::this_thread::yield();
    }
    std::vector<int> expected(200);
    std::iota(expected.begin(), expected.end(), 0);
    EXPECT_EQ(worked, expected);
    EXPECT_EQ(done, expected);
}

}
