// Where the mixed sound goes: the audio device, or nowhere, at the pace of the clock.
#pragma once

#include "platform/sound/clip.h"
#include "platform/sound/start.h"

#include <atomic>
#include <functional>
#include <span>
#include <thread>

namespace sound {

class Output {
public:
    using Mix = std::function<void(std::span<Frame>)>; // called on a thread of its own

    Output(const PlatformSettings& settings, Mix mix);
    ~Output(); // after this, no more calls

private:
    bool openDevice();
    void runSilent();

    PlatformSettings settings;
    Mix mix;
    uint32_t device = 0;
    std::atomic<bool> ending = false;
    std::thread silence;
};

}
