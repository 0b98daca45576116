/*
 * Drives a movement from a timer on the node, using the animation's track time to tell when to
 * begin and when to finish.
 */
#include "src/tullo/views/bottle/track_run.h"

#include <algorithm>

namespace tullo {

void runWithTrack(vestra::Node* node, const std::string& key, const PlayedTrack& track, Frames frames,
    std::function<void(float share)> move, std::function<void()> done)
{
    node->unschedule(key);
    const int steps = frames.end - frames.start;
    auto arrive = [move, done] {
        move(1);
        if (done)
            done();
    };
    if (!track.entry || steps <= 0)
        return arrive();

    auto tick = [=, taken = 0](float) mutable {
        if (!track.skeleton || track.getFrame() >= frames.end) {
            const auto end = arrive; // this function goes with its timer
            node->unschedule(key);
            return end();
        }
        // Counts timer calls rather than frames: between frames 10 and 30 there are 20 steps, so
        // the fifth call after frame 10 gives 0.25.
        if (track.getFrame() > frames.start)
            move(static_cast<float>(std::min(++taken, steps)) / static_cast<float>(steps));
    };
    node->schedule(tick, 1 / 30.F, key);
}

}
