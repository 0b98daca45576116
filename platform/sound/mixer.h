// Mixes what sounds into stereo, and tells what has ended. Time passes only while it mixes.
#pragma once

#include "platform/sound/bank.h"

#include <memory>
#include <optional>
#include <span>
#include <unordered_map>

namespace sound {

// A value that goes to its target in a straight line: a jump would click.
class Glide {
public:
    explicit Glide(float value) : value(value), target(value) { }

    void to(float newTarget, int frames);
    float next();
    bool isAt(float wanted) const { return value == wanted && target == wanted; }

private:
    float value, target, step = 0;
};

struct Voice {
    Voice(std::shared_ptr<const Clip> clip, const Play& play);

    ClipReader reader;
    Bus bus;
    float volume;
    bool once;
    std::vector<ParameterCurve> curves;

    Frame before, after; // the source's frames around the present moment
    float moment = 2; // between them; from 1 on the next ones are needed
    std::optional<Glide> left, right; // volumes, from the first block on
};

// One posted event.
struct Instance {
    Notice notice;
    NoticeCallback callback;
    std::shared_ptr<const Bank> bank;
    std::vector<std::shared_ptr<Voice>> voices;

    std::unordered_map<Id, float> parameters; // its own; else those of its object hold
    Glide fade { 0 };
    enum { Playing, Paused, Stopping } state = Playing;
};

struct Emitter {
    bool heard = true;
    float volume = 1;
    float pan = 0; // -1 left, 1 right
    std::unordered_map<Id, float> parameters;
};

class Mixer {
public:
    explicit Mixer(int sampleRate) : sampleRate(sampleRate) { }

    void play(Instance instance);
    template <typename Which> void stop(Which which, int fadeMilliseconds);
    template <typename Which> void pause(Which which, bool pause, int fadeMilliseconds);
    void mute(Bus bus, bool mute) { muted[static_cast<int>(bus)] = mute; }
    void suspend(bool suspend);
    Emitter& emitter(ObjectId object) { return emitters[object]; }
    void forgetEmitter(ObjectId object) { emitters.erase(object); }
    Instance* find(PlayingId playing);

    // Fills the frames and appends the instances that have ended.
    void mix(std::span<Frame> out, std::vector<Instance>& ended);

private:
    void mixBlock(std::span<Frame> out, std::vector<Instance>& ended);
    void mixInstance(Instance& instance, std::span<Frame> out);
    bool mixVoice(Voice& voice, const Instance& instance, std::span<Frame> out);
    int frames(int milliseconds) const;

    int sampleRate;
    std::vector<Instance> instances;
    std::unordered_map<ObjectId, Emitter> emitters;
    std::array<bool, 2> muted {};
    Glide master { 1 };
};

template <typename Which> void Mixer::stop(Which which, int fadeMilliseconds)
{
    for (Instance& instance : instances) {
        if (which(instance)) {
            instance.state = Instance::Stopping;
            instance.fade.to(0, frames(fadeMilliseconds));
        }
    }
}

template <typename Which> void Mixer::pause(Which which, bool pause, int fadeMilliseconds)
{
    for (Instance& instance : instances) {
        if (which(instance) && instance.state != Instance::Stopping) {
            instance.state = pause ? Instance::Paused : Instance::Playing;
            instance.fade.to(pause ? 0 : 1, frames(fadeMilliseconds));
        }
    }
}

}
