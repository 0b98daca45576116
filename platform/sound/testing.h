// What tests need of the sound engine: time in their own hands, and what was asked of it.
#pragma once

#include <string>
#include <vector>

namespace sound {

// Before the start: the engine then uses no audio device, and time moves in `advance` alone.
void setManual(bool manual);

// Gives the stereo samples of that time, after all notices that fell into it have been delivered.
std::vector<float> advance(int milliseconds);

// Since the last call: "post Bottle_full", "switch Ground Sand", "parameter Level 3", "stop 7" and so on.
std::vector<std::string> takeHistory();

// Makes a part of the start fail: "memory", "streams", "files", "engine", "music", "profiler"; "" for none.
void failStart(std::string part);

}
