// Moves something while a skeleton plays an animation: the liquid of a bottle rises from one frame of it to another.
#pragma once

#include "platform/skeleton/spine4.h"
#include "src/tullo/views/bottle/water_config_loader.h"

#include <functional>
#include <string>

namespace tullo {

// An animation that has begun on a track.
struct PlayedTrack {
    vestra::Weak<skeleton::SkeletonAnimation> skeleton;
    const skeleton::TrackEntry* entry; // null when the skeleton does not have the animation

    int getFrame() const { return static_cast<int>(entry->getTrackTime() * 30); }
};

// `move` gets the share of the way: one step each thirtieth of a second between the two frames, and 1 at the second one,
// before `done` is called. The node's timer of that key does it; a new run takes it over. Without frames or an animation the
// way is done at once.
void runWithTrack(vestra::Node* node, const std::string& key, const PlayedTrack& track, Frames frames,
    std::function<void(float share)> move, std::function<void()> done = nullptr);

}
