/*
 * Turns the playing instances into stereo frames, in blocks of at most 64. For a block, the voices
 * of the instances are added up, finished instances are moved out to the caller, and the master
 * volume and `bend` are applied to the sum. Gains move through `Glide`, so that a start, stop,
 * pause or suspension becomes a ramp. Nothing here locks: the caller must keep `mix` and the other
 * methods from running at the same time.
 */
#include "platform/sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace sound {

namespace {

constexpr int softestEdge = 3; // ms: every start and stop takes at least as long
constexpr size_t blockFrames = 64; // volumes and pitches are worked out once a block

float along(const ParameterCurve& curve, float value, const std::array<float, 2>& ends)
{
    // An empty range would divide by zero, so it counts as fully along. From 0 to 100, a value of
    // 25 with ends 0 and 1 gives 0.25; values outside the range get the nearer end.
    float way = curve.to == curve.from ? 1 : std::clamp((value - curve.from) / (curve.to - curve.from), 0.f, 1.f);
    return ends[0] + (ends[1] - ends[0]) * way;
}

// Leaves quiet sound alone and bends loud sound, so that many voices together don't crackle.
float bend(float sample)
{
    constexpr float straight = 0.7f, rest = 1 - straight;
    float size = std::abs(sample);
    // A sample of 1 becomes 0.7 + 0.3 * tanh(1), about 0.93, and no result goes beyond 1 in size.
    return size <= straight ? sample : std::copysign(straight + rest * std::tanh((size - straight) / rest), sample);
}

}

void Glide::to(float newTarget, int frames)
{
    float newStep = (newTarget - value) / std::max(frames, 1);
    // `mixVoice` asks for the same target again in each block. After 64 frames of a glide from 0
    // to 1 over 480, the remaining 416/480 would be spread over another 480 frames. Taking that
    // smaller step would slow the glide down block after block.
    if (newTarget == target && std::abs(newStep) <= std::abs(step))
        return; // already on its way there, and no slower
    target = newTarget;
    step = newStep;
}

float Glide::next()
{
    if (value != target) {
        value += step;
        // The sign of the step tells which side lies past the target. Overshoot is cut to exactly
        // the target, because `isAt` compares without tolerance.
        if ((step > 0) == (value > target) || step == 0)
            value = target;
    }
    return value;
}

Voice::Voice(std::shared_ptr<const Clip> clip, const Play& play)
    : reader(std::move(clip), play.loop)
    , bus(play.bus)
    , volume(play.volume)
    , once(play.once)
    , curves(play.curves)
{
}

int Mixer::frames(int milliseconds) const
{
    // At 48000 Hz, 0 ms is raised to 3 ms and gives 144 frames. The product needs 64 bits: an int
    // would overflow for fades of about 45 seconds.
    return static_cast<int>(static_cast<int64_t>(std::max(milliseconds, softestEdge)) * sampleRate / 1000);
}

void Mixer::play(Instance instance)
{
    bool sounding = std::ranges::any_of(instances, [&](const Instance& other) {
        return other.notice.event == instance.notice.event && other.state != Instance::Stopping && !other.voices.empty();
    });
    // An instance that loses its last voice here is still added below, so that the next block ends
    // it and its notice is sent.
    if (sounding)
        std::erase_if(instance.voices, [](const auto& voice) { return voice->once; });
    // A tap may be sounded by the button and by the code behind it. Together they would only be louder, so the second is silent,
    // and ends when it should. A voice has its volumes from the first block on.
    bool startsTwice = std::ranges::any_of(instances, [&](const Instance& other) {
        return other.notice.event == instance.notice.event && other.notice.object == instance.notice.object
            && other.state == Instance::Playing && !other.voices.empty() && !other.voices.front()->left;
    });
    for (const auto& voice : instance.voices)
        voice->volume = startsTwice ? 0 : voice->volume;
    instance.fade.to(1, frames(0));
    instances.push_back(std::move(instance));
}

void Mixer::suspend(bool suspend) { master.to(suspend ? 0 : 1, frames(0)); }

Instance* Mixer::find(PlayingId playing)
{
    auto found = std::ranges::find(instances, playing, [](const Instance& instance) { return instance.notice.playing; });
    return found == instances.end() ? nullptr : &*found;
}

void Mixer::mix(std::span<Frame> out, std::vector<Instance>& ended)
{
    std::ranges::fill(out, Frame {});
    // Once the master rests at 0 no block is mixed: clips and fades hold their place, and the rest
    // of `out` stays silent.
    while (!out.empty() && !master.isAt(0)) {
        auto block = out.first(std::min(out.size(), blockFrames));
        mixBlock(block, ended);
        out = out.subspan(block.size());
    }
}

void Mixer::mixBlock(std::span<Frame> out, std::vector<Instance>& ended)
{
    for (Instance& instance : instances) {
        if (instance.state != Instance::Paused || !instance.fade.isAt(0))
            mixInstance(instance, out);
    }
    auto sounds = [](const Instance& instance) {
        return !instance.voices.empty() && !(instance.state == Instance::Stopping && instance.fade.isAt(0));
    };
    auto over = std::stable_partition(instances.begin(), instances.end(), sounds);
    std::move(over, instances.end(), std::back_inserter(ended));
    instances.erase(over, instances.end());

    for (Frame& frame : out) {
        float volume = master.next();
        frame = { bend(frame.left * volume), bend(frame.right * volume) };
    }
}

void Mixer::mixInstance(Instance& instance, std::span<Frame> out)
{
    // The voices step through copies of the fade. The instance's own moves on once per frame after
    // them; otherwise two voices would fade twice as fast.
    std::erase_if(instance.voices, [&](const auto& voice) { return !mixVoice(*voice, instance, out); });
    for (size_t i = 0; i < out.size(); ++i)
        instance.fade.next();
}

// False when the voice has come to its end.
bool Mixer::mixVoice(Voice& voice, const Instance& instance, std::span<Frame> out)
{
    static const Emitter unregistered;
    auto known = emitters.find(instance.notice.object);
    const Emitter& emitter = known == emitters.end() ? unregistered : known->second;
    float volume = emitter.heard && !muted[static_cast<int>(voice.bus)] ? voice.volume * emitter.volume : 0;
    float semitones = 0;
    for (const ParameterCurve& curve : voice.curves) {
        auto find = [&](const auto& values, float otherwise) {
            auto found = values.find(curve.parameter);
            return found == values.end() ? otherwise : found->second;
        };
        float value = find(instance.parameters, find(emitter.parameters, curve.initial));
        volume *= along(curve, value, curve.volume);
        semitones += along(curve, value, curve.semitones);
    }
    float speed = static_cast<float>(voice.reader.rate()) / sampleRate * std::exp2(semitones / 12);

    float left = volume * std::min(1.f, 1 - emitter.pan), right = volume * std::min(1.f, 1 + emitter.pan);
    if (!voice.left) {
        voice.left.emplace(left);
        voice.right.emplace(right);
    }
    voice.left->to(left, frames(10));
    voice.right->to(right, frames(10));

    Glide fade = instance.fade;
    float edge = frames(0) * speed;
    for (Frame& frame : out) {
        // `moment` starts at 2, so the first pass reads two frames and fills both `before` and
        // `after`. At speed 2, each further output frame reads two source frames.
        for (; voice.moment >= 1; voice.moment -= 1) {
            voice.before = voice.after;
            if (!voice.reader.next(voice.after))
                return false;
        }
        // The second factor fades out the clip's end. At speed 1 and 48000 Hz the edge is 144
        // source frames, so with 72 left the height is halved.
        float height = fade.next() * std::min(1.f, voice.reader.framesLeft() / edge);
        auto between = [&](float before, float after) { return before + (after - before) * voice.moment; };
        frame.left += between(voice.before.left, voice.after.left) * height * voice.left->next();
        frame.right += between(voice.before.right, voice.after.right) * height * voice.right->next();
        voice.moment += speed;
    }
    return true;
}

}
