/*
 * Drives the running engine by hand, mixing exactly the frames of the time given, and hands over
 * its record of calls.
 */
#include "platform/sound/testing.h"

#include "platform/sound/engine.h"

#include <utility>

namespace sound {

void setManual(bool manual) { Engine::manualNext = manual; }

std::vector<float> advance(int milliseconds)
{
    Engine* engine = Engine::running();
    if (!engine || !engine->manual)
        return {};
    auto framesUntil = [&](int64_t time) { return time * engine->sampleRate / 1000; };
    // Both ends are rounded down from the total time, so no fraction is lost between calls: at
    // 44100 Hz nine steps of 1 ms give 44 frames each, the tenth 45.
    int64_t before = framesUntil(engine->elapsed);
    engine->elapsed += milliseconds;
    std::vector<Frame> frames(framesUntil(engine->elapsed) - before);
    engine->mix(frames);
    engine->worker.finish();

    std::vector<float> samples;
    for (const Frame& frame : frames)
        samples.insert(samples.end(), { frame.left, frame.right });
    return samples;
}

std::vector<std::string> takeHistory()
{
    Engine* engine = Engine::running();
    if (!engine)
        return {};
    std::lock_guard guard(engine->lock);
    return std::exchange(engine->history, {});
}

}
