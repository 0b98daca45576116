// For the benchmarks that look at single frames.
#pragma once

#include "platform/engine/file/lookup_memo.h"

#include <ctime>
#include <functional>
#include <thread>

// The processor time that the calling thread has used.
inline double threadMilliseconds()
{
    timespec now {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

// The game handles a real tap inside a frame, where each file is searched for only once.
inline void runLikeInput(const std::function<void()>& step)
{
    const vestra::LookupMemo memo;
    step();
}

// The ads and reports start some seconds after a launch. A page should not be charged with the frames in which they do.
inline constexpr float secondsUntilStartUpIsOver = 40;

// Runs frames for two real seconds, so that the pictures which other threads are loading have arrived.
inline void runInRealTime(const std::function<void()>& frame)
{
    for (int frames = 0; frames < 200; ++frames) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}
