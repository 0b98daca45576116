/*
 * Makes sounds out of decaying sine waves and filtered noise, and encodes them in memory through
 * libsndfile. Notes and pours are mixed into one growing stereo buffer, in whatever order they are
 * called. Then one finishing call adds the echo of a room, sets the loudness and hands the sound
 * over; the ordinary finish moves the buffer out, so a synthesiser serves for one sound. Chance
 * comes from a generator seeded with the levels of the pour, so the same pour gets the same noise
 * and bubbles each time.
 */
#include "content/tool/builders/sounds_synthesiser.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstring>
#include <numbers>
#include <random>
#include <sndfile.h>
#include <stdexcept>

namespace content {

namespace {

constexpr float pi = std::numbers::pi_v<float>;
// level() aims at the first, but stays below it where the peak would pass the second.
constexpr float wantedLoudness = -20, highestPeak = -6.5f; // decibels

float fromDecibels(float decibels) { return std::pow(10.f, decibels / 20); }
// The floor keeps silence finite, at -180 decibels, so that level() can reckon with it.
float toDecibels(float level) { return 20 * std::log10(std::max(level, 1e-9f)); }
// Negative times become frame 0, as a negative float has no defined value as size_t.
size_t toFrames(float seconds) { return static_cast<size_t>(std::max(0.f, seconds) * soundRate); }

struct Partial {
    float ratio; // to the note's pitch
    float volume;
    float decay; // seconds until a third is left
};

// The volumes of the partials are multiplied by that of the instrument, and all of them share its
// attack.
struct Instrument {
    std::string_view name;
    float volume;
    float attack; // seconds
    std::vector<Partial> partials;
};

// knows() searches these names, so a new row here is at once a key that the sources may use.
const std::vector<Instrument> instruments {
    { "bell", 0.5f, 0.008f, { { 1, 1, 0.5f }, { 2.003f, 0.45f, 0.32f }, { 3.01f, 0.16f, 0.2f }, { 4.21f, 0.08f, 0.1f } } },
    { "glass", 0.4f, 0.006f, { { 1, 1, 0.22f }, { 2.32f, 0.3f, 0.12f }, { 4.25f, 0.1f, 0.05f } } },
    { "wood", 0.6f, 0.008f, { { 1, 1, 0.09f }, { 3.93f, 0.18f, 0.03f } } },
    { "kalimba", 0.42f, 0.008f, { { 1, 1, 0.6f }, { 2, 0.25f, 0.35f }, { 5.4f, 0.05f, 0.07f } } },
    { "pad", 0.13f, 0.9f, { { 0.999f, 1, 1.9f }, { 1.0015f, 0.45f, 1.9f }, { 2.001f, 0.2f, 1.3f }, { 3, 0.06f, 0.9f } } },
    { "low", 0.3f, 0.12f, { { 1, 1, 1.4f }, { 2, 0.2f, 0.8f } } },
};

// Five steps make an octave. Step 8 lies one octave and 2 steps up, so 12 + 4 semitones above the
// first, about 740 Hz. Rounding down makes it work below 1 too: step 0 is octave -1 and place 4,
// about 247 Hz.
float frequency(float step)
{
    constexpr std::array<float, 6> semitones { 0, 2, 4, 7, 9, 12 }; // D, E, F sharp, A, B, D
    constexpr float firstStep = 293.66f;
    float octave = std::floor((step - 1) / 5);
    float within = step - 1 - octave * 5;
    int below = static_cast<int>(within);
    // Steps between two notes glide from one to the next, which pour() uses. The sixth entry is
    // there for the stretch from the fifth note to the next octave.
    float semitone = std::lerp(semitones[below], semitones[below + 1], within - below);
    return firstStep * std::exp2(octave + semitone / 12);
}

// From 0 to 1 without an edge.
float rise(float way) { return 0.5f - 0.5f * std::cos(pi * std::clamp(way, 0.f, 1.f)); }

class Dice {
public:
    explicit Dice(unsigned seed) : engine(seed) { }
    // The engine gives 32 bits, and the division by 2 to the power of 32 turns them into a share
    // of the range.
    float between(float least, float most) { return least + (most - least) * static_cast<float>(engine() / 4294967296.0); }

private:
    std::mt19937 engine; // its numbers are the same everywhere, unlike those of the library's distributions
};

// A filter that rings at one frequency.
struct Resonator {
    float low = 0, band = 0;
    // Takes one frame and must be called for each in turn, as low and band carry the ringing on.
    // The less damping, the longer and purer the ring. The pitch may change from call to call.
    float next(float input, float hertz, float damping)
    {
        float speed = 2 * std::sin(pi * hertz / soundRate);
        low += speed * band;
        // Uses the low just renewed; with the old one the ringing would die away more slowly or
        // even grow.
        band += speed * (input - low - damping * band);
        return band;
    }
};

struct Echo {
    std::vector<float> line;
    size_t at = 0;
    float dull = 0;

    explicit Echo(float seconds) : line(toFrames(seconds)) { }
    // The line is a ring as long as the delay: what is heard now went in one full round ago, and
    // its place is then filled anew. Feedback has to stay below 1, or the echo would not fade.
    float next(float input, float feedback)
    {
        float& place = line[at];
        at = (at + 1) % line.size();
        float heard = place;
        dull += 0.45f * (heard - dull); // walls swallow the treble
        place = input + dull * feedback;
        return heard;
    }
};

}

bool Synthesiser::knows(std::string_view instrument)
{
    return std::ranges::find(instruments, instrument, &Instrument::name) != instruments.end();
}

// Mixes into what is there. The buffer at least doubles when it grows, so it often ends in unused
// silence, and its size doesn't tell where the sound ends.
void Synthesiser::add(size_t frame, float left, float right)
{
    if (frame >= sound.size())
        sound.resize(std::max(frame + 1, sound.size() * 2));
    sound.left[frame] += left;
    sound.right[frame] += right;
}

// Adds one note, partial by partial. The name must be one that knows() accepts, since the result
// of the search is used unchecked.
void Synthesiser::strike(std::string_view name, int step, float seconds)
{
    const Instrument& instrument = *std::ranges::find(instruments, name, &Instrument::name);
    // After 7 decays about a thousandth is left, some 61 decibels down.
    constexpr float inaudible = 7; // decays
    const float hertz = frequency(step);
    // Lies between -0.25 and 0.25. One side loses what the other gains, so the mean of both stays
    // the same.
    const float side = 0.25f * std::sin(step * 2.4f); // every note has its place
    const size_t start = toFrames(seconds);
    for (const Partial& partial : instrument.partials) {
        // At 440 Hz the decay is as listed, from 880 Hz up it is half, and below 275 Hz it is 1.6
        // times as long.
        const float decay = partial.decay * std::clamp(440 / hertz, 0.5f, 1.6f); // high notes are short
        // Multiplying by this turns the phase by one frame's angle and shrinks it by one frame's
        // decay, which saves a sine and an exponential per frame.
        const auto turn = std::polar(std::exp(-1 / (decay * soundRate)), 2 * pi * hertz * partial.ratio / soundRate);
        std::complex<float> phase = partial.volume * instrument.volume;
        const size_t frames = toFrames(decay * inaudible + instrument.attack);
        for (size_t i = 0; i < frames; ++i, phase *= turn) {
            // The last 500 frames run down to nothing, so the cut after 7 decays makes no click.
            float ends = rise(i / (instrument.attack * soundRate)) * std::min(1.f, (frames - i) / 500.f);
            float level = phase.imag() * ends;
            add(start + i, level * (1 - side), level * (1 + side));
        }
    }
}

// Lays three things over each other: noise that rings at the pitch of the rising water, single
// bubbles, and a glass note when the bottle is filled.
void Synthesiser::pour(int fromLevel, int toLevel)
{
    constexpr float falls = 0.1f, rises = 0.34f; // as on the screen: first the stream has to reach the bottle
    constexpr float length = falls + rises;
    const int units = toLevel - fromLevel;
    // From 0 to 4 the pitch climbs from step 3 to step 11. A pour from 0 to 2 ends on step 7, just
    // where one from 2 to 4 begins.
    auto pitchAt = [&](float way) { return frequency(3 + 2 * (fromLevel + units * way)); }; // the air above the water rings
    // Levels below 8 give each pair its own seed: 1 to 3 gives 11. One throw more or less changes
    // all that follow it.
    Dice dice(fromLevel * 8 + toLevel);

    Resonator air, spray;
    for (size_t i = 0; i < toFrames(length); ++i) {
        const float time = static_cast<float>(i) / soundRate;
        const float way = std::max(0.f, time - falls) / rises;
        // Swells to 0.3 while the stream falls, reaches 1 within 0.05 seconds of its arrival, and
        // fades over the last 30% of the way.
        const float flow = std::lerp(0.3f * rise(time / 0.04f), 1.f, rise((time - falls) / 0.05f)) * rise((1 - way) / 0.3f);
        float noise = dice.between(-1, 1);
        float level = flow * (0.05f * air.next(noise, pitchAt(way), 0.08f) + 0.035f * spray.next(noise, 2600, 0.9f));
        add(i, level, level);
    }
    // One level makes 30 bubbles, four make 72.
    const int bubbles = 16 + 14 * units;
    for (int bubble = 0; bubble < bubbles; ++bubble) {
        float way = dice.between(0.02f, 0.92f);
        float hertz = pitchAt(way) * std::exp2(dice.between(-0.4f, 1.3f));
        // Squaring makes quiet bubbles more common than loud ones; the volume runs from 0.0064 to
        // 0.16.
        float decay = dice.between(0.008f, 0.022f), volume = 0.16f * std::pow(dice.between(0.2f, 1), 2.f);
        float phase = 0;
        for (size_t i = 0; i < toFrames(decay * 6); ++i) {
            float time = static_cast<float>(i) / soundRate;
            // The pitch changes with time, so the phase is summed up frame by frame.
            phase += 2 * pi * hertz * (1 + 5 * time) / soundRate; // a closing bubble rises
            float level = volume * std::sin(phase) * std::exp(-time / decay) * rise(time / 0.004f);
            add(toFrames(falls + way * rises) + i, level, level);
        }
    }
    // The same step that pitchAt() has reached at the end of the way.
    strike("glass", 3 + 2 * toLevel, length);
}

void Synthesiser::addRoom(float share)
{
    constexpr float seconds = 1;
    const size_t dry = sound.size();
    // Room for the echoes to die away; it must be there before they run, since they are written
    // over the same buffer.
    sound.resize(dry + toFrames(seconds));
    auto fill = [&](std::vector<float>& channel, float width) {
        // Four uneven delays keep the repeats from falling together. The right channel's are 7%
        // longer, which sets the two sides apart.
        std::array<Echo, 4> echoes { Echo(0.0297f * width), Echo(0.0371f * width), Echo(0.0411f * width), Echo(0.0437f * width) };
        for (float& sample : channel) {
            float wet = 0;
            for (Echo& echo : echoes)
                wet += echo.next(sample, 0.8f);
            sample += wet * share;
        }
    };
    fill(sound.left, 1);
    fill(sound.right, 1.07f);
}

static void scale(Stereo& sound, float factor)
{
    for (auto* channel : { &sound.left, &sound.right }) {
        for (float& sample : *channel)
            sample *= factor;
    }
}

// Takes the smaller of two gains. At a loudness of -30 and a peak of -12, 10 decibels are wanted
// but only 5.5 are allowed, so it gets 5.5.
static void level(Stereo& sound)
{
    scale(sound, fromDecibels(std::min(wantedLoudness - loudness(sound), highestPeak - peak(sound))));
}

// The order matters: echoes add to the loudness, so the room comes before level(), and the silence
// at the end is measured against the final level.
Stereo Synthesiser::finish()
{
    addRoom(0.05f);
    level(sound);
    size_t end = sound.size();
    const float silence = fromDecibels(-60);
    while (end > 0 && std::abs(sound.left[end - 1]) < silence && std::abs(sound.right[end - 1]) < silence)
        --end;
    // Never longer than the sound itself. An empty sound skips the loop and with it the division.
    const size_t fade = std::min(end, toFrames(0.03f));
    for (size_t i = 0; i < fade; ++i) {
        sound.left[end - 1 - i] *= rise(static_cast<float>(i) / fade);
        sound.right[end - 1 - i] *= rise(static_cast<float>(i) / fade);
    }
    sound.resize(end);
    return std::move(sound);
}

// Folds whatever rings on past the end back onto the beginning: in a loop of 8 seconds, a tail at
// 8.5 lands at 0.5. So the loop joins up with no gap, and needs no trimming or fading. The time
// must cover at least one frame.
Stereo Synthesiser::finishLoop(float seconds)
{
    addRoom(0.12f);
    const size_t length = toFrames(seconds);
    Stereo loop;
    loop.resize(length);
    for (size_t i = 0; i < sound.size(); ++i) {
        loop.left[i % length] += sound.left[i];
        loop.right[i % length] += sound.right[i];
    }
    // Only now, because the folded tails add to loudness and peak.
    level(loop);
    return loop;
}

float peak(const Stereo& sound)
{
    float highest = 0;
    for (size_t i = 0; i < sound.size(); ++i)
        highest = std::max({ highest, std::abs(sound.left[i]), std::abs(sound.right[i]) });
    return toDecibels(highest);
}

// The weighting of ITU-R BS.1770: less bass, more treble.
float loudness(const Stereo& sound)
{
    struct Filter {
        float b0, b1, b2, a1, a2;
        double first = 0, second = 0;
        double next(double in)
        {
            double out = b0 * in + first;
            // Has to come before the next line, as it needs the old value of second.
            first = b1 * in - a1 * out + second;
            second = b2 * in - a2 * out;
            return out;
        }
    };
    // The loudest tenth of a second counts, so a long quiet tail doesn't make a short sound seem
    // soft.
    const size_t window = soundRate / 10;
    std::vector<double> power(sound.size() + 1); // summed up to each frame
    for (const auto* channel : { &sound.left, &sound.right }) {
        // Filter numbers like these hold for one sample rate; another soundRate needs others.
        Filter treble { 1.53512486f, -2.69169619f, 1.19839281f, -1.69065929f, 0.73248077f };
        Filter bass { 1, -2, 1, -1.99004745f, 0.99007225f };
        double sum = 0;
        for (size_t i = 0; i < channel->size(); ++i) {
            double heard = bass.next(treble.next((*channel)[i]));
            // Both channels add to the same running sums, each with half its power. The difference
            // of two entries is then the power between them.
            power[i + 1] += sum += heard * heard / 2;
        }
    }
    double loudest = 0;
    for (size_t end = 1; end < power.size(); ++end)
        loudest = std::max(loudest, power[end] - power[end > window ? end - window : 0]);
    // Divides by the full window even for shorter sounds: one that lasts half of it measures 3
    // decibels less.
    return toDecibels(static_cast<float>(std::sqrt(loudest / window)));
}

static std::string encode(const std::vector<float>& samples, int channels, int format)
{
    struct Memory {
        std::string bytes;
        size_t at = 0;
    } memory;
    SF_VIRTUAL_IO access {};
    access.get_filelen = [](void* user) -> sf_count_t { return static_cast<Memory*>(user)->bytes.size(); };
    access.tell = [](void* user) -> sf_count_t { return static_cast<Memory*>(user)->at; };
    access.read = [](void*, sf_count_t, void*) -> sf_count_t { return 0; };
    // The library goes back to complete the header of a WAV once its length is known, so the
    // position must be free to move.
    access.seek = [](sf_count_t offset, int whence, void* user) -> sf_count_t {
        auto& file = *static_cast<Memory*>(user);
        return file.at = offset + (whence == SEEK_SET ? 0 : whence == SEEK_CUR ? file.at : file.bytes.size());
    };
    access.write = [](const void* from, sf_count_t count, void* user) -> sf_count_t {
        auto& file = *static_cast<Memory*>(user);
        // Grows only when writing passes the end, so that bytes rewritten in the middle keep what
        // follows them.
        file.bytes.resize(std::max<size_t>(file.bytes.size(), file.at + count));
        std::memcpy(file.bytes.data() + file.at, from, count);
        file.at += count;
        return count;
    };

    SF_INFO info {};
    info.samplerate = soundRate;
    info.channels = channels;
    info.format = format;
    SNDFILE* file = sf_open_virtual(&access, SFM_WRITE, &info, &memory);
    // There is no handle yet, and null asks for the error of the failed opening.
    if (!file)
        throw std::runtime_error(sf_strerror(nullptr));
    double quality = 0.5;
    sf_command(file, SFC_SET_VBR_ENCODING_QUALITY, &quality, sizeof quality);
    // It must also be a multiple of the channels, as the library takes whole frames only.
    constexpr size_t atOnce = 4096; // more at once overflows the encoder's stack
    for (size_t i = 0; i < samples.size(); i += atOnce)
        sf_write_float(file, &samples[i], std::min(atOnce, samples.size() - i));
    // Closing writes out what is still held back, so the bytes are complete only after it.
    sf_close(file);
    return std::move(memory.bytes);
}

// One channel, the mean of both; the places that strike() gives to notes cancel out here.
std::string encodeWave(const Stereo& sound)
{
    std::vector<float> samples(sound.size());
    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = (sound.left[i] + sound.right[i]) / 2;
    return encode(samples, 1, SF_FORMAT_WAV | SF_FORMAT_PCM_16);
}

std::string encodeOgg(const Stereo& sound)
{
    // The library expects the channels interleaved: left, right, left, right.
    std::vector<float> samples;
    for (size_t i = 0; i < sound.size(); ++i)
        samples.insert(samples.end(), { sound.left[i], sound.right[i] });
    return encode(samples, 2, SF_FORMAT_OGG | SF_FORMAT_VORBIS);
}

}
