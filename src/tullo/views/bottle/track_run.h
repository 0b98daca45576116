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

// Between the two frames, `move` is called each thirtieth of a second with the share of the way that is done. At the second
// frame it gets 1, and `done` follows. A new run with the same node and key replaces the old one. Without frames or an
// animation the run ends at once.
void runWithTrack(vestra::Node* node, const std::string& key, const PlayedTrack& track, Frames frames,
    std::function<void(float share)> move, std::function<void()> done = nullptr);

}
