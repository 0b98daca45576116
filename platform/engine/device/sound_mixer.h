// Decoded sounds and how they add up.
#pragma once

#include "platform/engine/object/data.h"

#include <memory>
#include <mutex>
#include <vector>

namespace vestra {

class SoundMixer {
public:
    static constexpr int rate = 44100;
    using Samples = std::vector<float>; // left and right in turn

    static std::shared_ptr<const Samples> decode(const Data& file); // ogg, mp3 or wav; null for anything else

    int play(std::shared_ptr<const Samples> samples, bool loop, float volume); // an id from 0 on
    void pauseAll();
    void resumeAll();
    void stopAll();
    void mix(float* output, size_t count); // from the sound thread

private:
    struct Voice {
        std::shared_ptr<const Samples> samples;
        bool loop;
        float volume;
        size_t position = 0;
        bool paused = false;
    };
    static void add(Voice& voice, float* output, size_t count);

    std::mutex mutex;
    std::vector<Voice> voices;
    int nextId = 0;
};

}
